/** The elements that are on every screen: how long drawing them and changing the theme take, and the size of their code. */
import { gzipSync } from 'node:zlib';
import { findFiles } from '../files.mjs';
import { codeOf } from './code-of';
import type { Compare } from './compare';
import { openPage } from './page';

const FOLDERS = ['src/design-system/foundation/components', 'src/design-system/widgets'];
/** The elements whose files lie directly in the two folders. */
export const elements = FOLDERS.flatMap((folder) => findFiles(folder, new RegExp(`^${folder}/zux-[\\w-]+\\.ts$`)));

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('elements');
  await compare('1,000 icons and buttons, against plain ones', timed('elements'), timed('plain'), { atMost: 8 });
  await compare('1,000 icons and buttons, of 300 ms', timed('elements'), () => 300);
  await compare('Another theme with 1,000 elements, against drawing them', timed('theme'), timed('elements'), { atMost: 1 });
  await compare('Another theme with 1,000 elements, of 100 ms', timed('theme'), () => 100);
  await close();

  const code = await codeOf(elements);
  // The first limit was 60 kB; the tiles and the colour picker were added later.
  await compare(
    'The elements with all that they need, of 62 kB',
    () => gzipSync(code).length,
    () => 62_000,
    { atMost: 1, rounds: 1 },
  );
}
