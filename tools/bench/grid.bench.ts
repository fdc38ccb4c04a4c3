/** A list of 10,000 records on a phone. */
import { brotliCompressSync } from 'node:zlib';
import { codeOf } from './code-of';
import type { Compare } from './compare';
import { elements } from './elements.bench';
import { openPage } from './page';

/** The code that login, menu and frame have loaded before the first list is shown. */
const FRAME = [
  ...elements,
  'src/design-system/foundation/fields/zux-form-input.ts',
  ...['menus/zux-side-menu.ts', 'menus/zux-mobile-tabbar.ts', 'overlays/zux-empty-state.ts', 'overlays/zux-modal.ts'].map(
    (path) => `src/design-system/widgets/${path}`,
  ),
];

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('grid', true);
  await compare('First rows of 10,000 records, of 300 ms', timed('first'), () => 300, { atMost: 1 });
  await compare('First rows of 10,000 records, against 30 bare cards', timed('first'), timed('bare'), { atMost: 2 });
  await compare('10,000 records in another order, of 300 ms', timed('sort'), () => 300, { atMost: 1 });
  await compare('The longest frame of 40 steps down, of 50 ms', timed('longestFrame'), () => 50, { atMost: 1 });
  await compare('Pages loaded to choose all of 10,000', timed('chosen'), () => 1, { atMost: 0, rounds: 1 });
  await close();

  const sizeOf = async (paths: string[]): Promise<number> => brotliCompressSync(await codeOf(paths)).length;
  const frame = await sizeOf(FRAME);
  // The first limit was 60 kB; the list's messages and its work without a network were added later.
  await compare(
    'The list beside what the frame has loaded, of 62 kB',
    async () => (await sizeOf([...FRAME, 'src/grid/zux-grid.ts'])) - frame,
    () => 62_000,
    { atMost: 1, rounds: 1 },
  );
}
