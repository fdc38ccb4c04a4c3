/** Rows of records: how long drawing them takes, and the size of their code. */
import { gzipSync } from 'node:zlib';
import { build } from 'esbuild';
import type { Compare } from './compare';
import { bundleOptions, openPage } from './page';

const FOLDER = 'src/design-system/cards';

/** The compressed size of the rows' own code. The elements within them are on every screen anyway, and other cards load later. */
async function sizeOfRows(): Promise<number> {
  const { outputFiles } = await build({
    ...bundleOptions,
    entryPoints: [`${FOLDER}/zux-entity.ts`],
    format: 'esm',
    minify: true,
    write: false,
    plugins: [
      {
        name: 'rows-only',
        setup({ onResolve }) {
          onResolve({ filter: /./ }, ({ path, resolveDir, kind }) => {
            const isRow =
              kind === 'entry-point' ||
              (path.startsWith('.') && new URL(path, `file://${resolveDir}/`).pathname.includes(FOLDER));
            return isRow && kind !== 'dynamic-import' ? undefined : { path, external: true };
          });
        },
      },
    ],
  });
  return gzipSync(outputFiles[0]?.contents ?? '').length;
}

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('cards', true);
  await compare('200 rows, against plain markup', timed('rows'), timed('plain'), { atMost: 15 });
  // More than half of the time is the browser's own drawing, which takes 50 ms on one machine and 60 ms on the next.
  await compare('A screen of 20 rows, of 75 ms', timed('rows', 20), () => 75, { atMost: 1 });
  await close();
  await compare('The code of rows, of 25 kB', sizeOfRows, () => 25_000, { atMost: 1, rounds: 1 });
}
