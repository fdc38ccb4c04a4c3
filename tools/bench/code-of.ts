/** Measures how large the code of a part of the client is. */
import { basename } from 'node:path';
import { readFile } from 'node:fs/promises';
import { type Plugin, build } from 'esbuild';
import { smallerStyles } from '../smaller-styles.mjs';
import { bundleOptions } from './page';

const withSmallerStyles: Plugin = {
  name: 'smaller-styles',
  setup: ({ onLoad }) =>
    onLoad({ filter: /\.ts$/ }, async ({ path }) => ({ contents: smallerStyles(await readFile(path, 'utf8')), loader: 'ts' })),
};

/** The minified code of these files and of everything that they import statically, without what loads later. */
export async function codeOf(paths: string[]): Promise<string> {
  const { outputFiles, metafile } = await build({
    ...bundleOptions,
    stdin: { contents: paths.map((path) => `import './${path}';`).join('\n'), resolveDir: '.' },
    splitting: true,
    format: 'esm',
    outdir: '.',
    write: false,
    metafile: true,
    minify: true,
    plugins: [withSmallerStyles],
  });
  const needed = new Set(['stdin.js']);
  for (const name of needed) {
    for (const { path, kind } of metafile.outputs[name]?.imports ?? []) if (kind === 'import-statement') needed.add(path);
  }
  return outputFiles.flatMap(({ path, text }) => (needed.has(basename(path)) ? text : [])).join('\n');
}
