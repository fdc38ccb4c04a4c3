/** What the elements that stand on every screen take: drawing, a change of the theme, and their size. */
import { gzipSync } from 'node:zlib';
import { findFiles } from '../files.mjs';
import { codeOf } from './code-of';
import type { Compare } from './compare';
import { openPage } from './page';

const FOLDERS = ['src/design-system/foundation/components', 'src/design-system/widgets'];
/** The elements of this measurement: those directly in the two folders. */
export const elements = FOLDERS.flatMap((folder) => findFiles(folder, new RegExp(`^${folder}/zux-[\\w-]+\\.ts$`)));

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('elements');
  await compare('1,000 icons and buttons, against plain ones', timed('elements'), timed('plain'), { atMost: 8 });
  await compare('1,000 icons and buttons, of 300 ms', timed('elements'), () => 300);
  await compare('Another theme with 1,000 elements, against drawing them', timed('theme'), timed('elements'), { atMost: 1 });
  await compare('Another theme with 1,000 elements, of 100 ms', timed('theme'), () => 100);
  await close();

  const code = await codeOf(elements);
  // Of 60 kB at first; tiles and the choice of a colour came later.
  await compare(
    'The elements with all that they need, of 62 kB',
    () => gzipSync(code).length,
    () => 62_000,
    { atMost: 1, rounds: 1 },
  );
}
