/**
 * The fields for planning and sharing: how soon a full week is drawn, how smoothly a long list of people scrolls, and the
 * size of their code.
 */
import { gzipSync } from 'node:zlib';
import { findFiles } from '../files.mjs';
import { codeOf } from './code-of';
import type { Compare } from './compare';
import { openPage } from './page';

/** Fields that most other fields use; their code counts once for all. */
const SHARED = ['zux-form-autocomplete', 'zux-form-date-time', 'zux-form-number-picker', 'zux-form-choice'];
const FOLDERS = ['dates', 'goods', 'picking', 'records', 'small', 'choosing'].map((folder) => `src/forms/${folder}`);

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('planning');
  await compare('A week with five periods a day, against a closed one', timed('open'), timed('closed'), {
    atMost: 2,
    rounds: 25,
  });
  await compare('The longest frame while 5,000 people scroll, of 50 ms', timed('people'), () => 50, { atMost: 1, rounds: 3 });
  await close();

  const fields = FOLDERS.flatMap((folder) => findFiles(folder, /zux-form-[\w-]+(?<!\.examples|\.styles|\.spec)\.ts$/));
  const shared = fields.filter((path) => SHARED.some((name) => path.endsWith(`${name}.ts`)));
  const weigh = async (paths: string[]): Promise<number> => gzipSync(await codeOf(paths)).length;
  // Rows of people are loaded anyway, as many lists show them.
  shared.push('src/design-system/cards/zux-entity.ts', 'src/design-system/widgets/lists/zux-virtual-scroll.ts');
  const base = await weigh(shared);
  const weights = await Promise.all(fields.map(async (path) => (await weigh([...shared, path])) - base));
  const heaviest = Math.max(...weights);
  const name = fields[weights.indexOf(heaviest)]?.replace(/.*\/|\.ts/g, '');
  await compare(
    `The heaviest field, ${name}, of 20 kB`,
    () => heaviest,
    () => 20_000,
    { atMost: 1, rounds: 1 },
  );
}
