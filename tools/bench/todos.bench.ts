/** Long lists of tasks and of other rows, and the size of the phone field, which knows the numbers of all countries. */
import { gzipSync } from 'node:zlib';
import { codeOf } from './code-of';
import type { Compare } from './compare';
import { openPage } from './page';

const SHARED = [
  'src/design-system/foundation/fields/composite-field.ts',
  'src/design-system/foundation/fields/zux-form-input.ts',
];

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('todos');
  await compare('200 tasks of a list, of 150 ms', timed('tasks'), () => 150, { atMost: 1 });
  await compare('5,000 tasks on their lists, of 50 ms', timed('groups'), () => 50, { atMost: 1 });
  await compare('From the key to the report in 100 rows, of 16 ms', timed('typing'), () => 16, { atMost: 1 });
  await close();

  const weigh = async (paths: string[]): Promise<number> => gzipSync(await codeOf(paths)).length;
  const shared = await weigh(SHARED);
  await compare(
    'The phone field beside other fields, of 50 kB',
    async () => (await weigh([...SHARED, 'src/forms/phones/zux-form-phone-input.ts'])) - shared,
    () => 50_000,
    { atMost: 1, rounds: 1 },
  );
}
