/**
 * The models: registering them at the start, reading and exporting records as every list does, and ranking the participants
 * of challenges.
 */
import { Script } from 'node:vm';
import { build } from 'esbuild';
import type { Compare } from './compare';

type Models = typeof import('../../src/models/index');
type Incentives = typeof import('../../src/helpers/incentives');
const INCENTIVES = 'src/helpers/incentives.ts';

/** The average milliseconds of one run. */
function timeOf(run: () => unknown, times = 200): number {
  const start = performance.now();
  for (let index = 0; index < times; index++) run();
  return (performance.now() - start) / times;
}

export default async function (compare: Compare): Promise<void> {
  const options = {
    bundle: true,
    minify: true,
    write: false,
    format: 'iife',
    globalName: 'models',
    tsconfig: 'tsconfig.json',
  } as const;
  // The client derives its settings from the address of the page, which Node does not have.
  Object.assign(globalThis, { location: new URL('http://localhost/') });
  const { outputFiles } = await build({ entryPoints: ['src/models/index.ts'], ...options });
  let copies = 0;
  /**
   * Registers all models anew, and answers the milliseconds. A different text each time keeps Node from reusing the compiled
   * program.
   */
  const register = (): number => {
    const program = new Script(`${outputFiles[0].text}//${copies++}`);
    const start = performance.now();
    program.runInThisContext();
    return performance.now() - start;
  };

  register();
  const { ModelRegistry } = (globalThis as unknown as { models: Models }).models;
  const fields = [...ModelRegistry._models.values()].flatMap(({ formFields }) => formFields);
  const model = ModelRegistry.createOrGetModel('Bench');
  model.formFields = fields.slice(0, 60);
  const conditions = Array.from({ length: 200 }, (_, index) =>
    index % 2
      ? { field: `a${index}`, operator: { _id: 'inq' }, value: [{ _id: 'x' }, { _id: 'y' }] }
      : { field: `a${index}`, operator: { _id: 'eq' }, value: '#sessionUserId#' },
  );
  const session = { userId: 'u' };

  await compare('All models registered, of 20 ms', register, () => 20, { atMost: 1 });
  await compare(
    '60 form fields copied, of 0.2 ms',
    () => timeOf(() => model.formFields),
    () => 0.2,
    { atMost: 1 },
  );
  await compare(
    '200 conditions exported, of 1 ms',
    () => timeOf(() => ModelRegistry.exportWhere('missions', [structuredClone(conditions)], null, session)),
    () => 1,
    { atMost: 1 },
  );

  const ranking = await build({ ...options, entryPoints: [INCENTIVES], globalName: 'incentives' });
  new Script(ranking.outputFiles[0].text).runInThisContext();
  const { incentiveResults } = (globalThis as unknown as { incentives: Incentives }).incentives;
  const participants = Array.from({ length: 10_000 }, (_, index) => ({
    participantRef: `p${index}`,
    sum: (index * 7919) % 5000,
    target: `t${index % 5}`,
  }));
  const targets = Array.from({ length: 5 }, (_, index) => ({ id: `t${index}`, milestones: [{ value: 100 + index }] }));
  for (const type of ['competition', 'milestones']) {
    await compare(
      `10,000 participants ranked in ${type}, of 50 ms`,
      () => timeOf(() => incentiveResults({ type, participants, targets, winners: 10, unit: 'pairs' }), 10),
      () => 50,
      { atMost: 1 },
    );
  }
}
