/** Photos on a simple phone: how soon a new one appears in the form, and how much memory thirty of them take. */
import { readFileSync } from 'node:fs';
import { brotliCompressSync } from 'node:zlib';
import { build } from 'esbuild';
import type { Page } from 'playwright';
import type { Compare } from './compare';
import { bundleOptions, openPage, slowDown } from './page';

const MEGABYTE = 2 ** 20;
const FIELD = 'src/media/capture/zux-form-capture.ts';

/**
 * The compressed size of the photo question's own files. Everything else that they use is loaded already, or comes with the
 * dialogs.
 */
async function codeSize(): Promise<number> {
  const { outputFiles } = await build({
    ...bundleOptions,
    entryPoints: [FIELD],
    format: 'esm',
    minify: true,
    write: false,
    plugins: [
      {
        name: 'own-code',
        setup: (bundle) =>
          bundle.onResolve({ filter: /^[^.]/ }, ({ kind }) => (kind === 'entry-point' ? null : { external: true })),
      },
    ],
  });
  return brotliCompressSync(outputFiles[0]?.contents ?? '').length;
}

/** The memory of the browser process that draws the page, including decoded pictures. */
async function memoryOf(tab: Page): Promise<number> {
  const devtools = await tab.context().browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await devtools?.send('SystemInfo.getProcessInfo')) ?? {};
  const sizes = processInfo
    .filter(({ type }) => type === 'renderer')
    .map(({ id }) => Number(/RssAnon:\s+(\d+)/.exec(readFileSync(`/proc/${id}/status`, 'utf8'))?.[1]) * 1024);
  return Math.max(...sizes);
}

export default async function (compare: Compare): Promise<void> {
  await compare('The code of photo questions, of 45 kB', codeSize, () => 45_000, { atMost: 1, rounds: 1 });
  const { tab, timed, close } = await openPage('capture');
  await timed('fill', 30)();
  await slowDown(tab);
  await compare('A frame while 30 photos are scrolled, of 20 ms', timed('scroll'), () => 20, { atMost: 1, rounds: 5 });
  await compare(
    'Memory with 30 photos of 12 megapixels, of 250 MB',
    () => memoryOf(tab),
    () => 250 * MEGABYTE,
    { atMost: 1, rounds: 1 },
  );
  await compare('From the shutter to the tile, of 700 ms', timed('shoot'), () => 700, { atMost: 1, rounds: 3 });
  await close();
}
