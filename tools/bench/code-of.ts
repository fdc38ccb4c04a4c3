/** Measures how large the code of a part of the client is. */
import { basename } from 'node:path';
import { build } from 'esbuild';
import { smallerStyles } from '../smaller-styles.mjs';
import { bundleOptions } from './page';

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
  });
  const needed = new Set(['stdin.js']);
  for (const name of needed) {
    for (const { path, kind } of metafile.outputs[name]?.imports ?? []) if (kind === 'import-statement') needed.add(path);
  }
  return smallerStyles(outputFiles.flatMap(({ path, text }) => (needed.has(basename(path)) ? text : [])).join('\n'));
}
