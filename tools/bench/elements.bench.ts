/** What the elements that stand on every screen take: drawing, a change of the theme, and their size. */
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { gzipSync } from 'node:zlib';
import { build } from 'esbuild';
import { chromium } from 'playwright';
import { findChrome } from '../chrome.mjs';
import { findFiles } from '../files.mjs';
import type { Compare } from './compare';

const FOLDERS = ['src/design-system/foundation/components', 'src/design-system/widgets'];
/** The elements of this measurement: those directly in the two folders. */
const elements = FOLDERS.flatMap((folder) => findFiles(folder, /^[\w/-]+\/zux-[\w-]+\.ts$/)).filter((path) =>
  FOLDERS.includes(path.slice(0, path.lastIndexOf('/'))),
);

const PAGE = `
  import { html, render } from 'lit';
  import { setDarkTheme } from '@design-system/foundation/helpers/colors';
  import '@design-system/foundation/components/zux-button';
  import '@design-system/foundation/components/zux-icon';

  const rows = Array.from({ length: 500 });
  const drawn = {
    elements: () => rows.map((_, row) => html\`
      <zux-button color="app-color">Row \${row}</zux-button><zux-icon name="store" color="danger"></zux-icon>\`),
    plain: () => rows.map((_, row) => html\`
      <button style="color:red"><span><span>Row \${row}</span></span></button><svg viewBox="0 0 32 32"><path d="M0 0h9"></path></svg>\`),
  };
  const root = document.body.appendChild(document.createElement('app-root'));
  root.className = 'web';
  let dark = false;
  window.timed = async (name) => {
    if (name in drawn) root.replaceChildren(document.createElement('main'));
    const start = performance.now();
    if (name in drawn) render(drawn[name](), root.firstChild);
    else setDarkTheme((dark = !dark));
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - start;
  };
`;

/** The code and what it imports from the start; not what loads later. */
const bundle = async (contents: string, minify = false): Promise<string> => {
  const { outputFiles, metafile } = await build({
    stdin: { contents, resolveDir: '.', loader: 'ts' },
    bundle: true,
    splitting: minify,
    format: minify ? 'esm' : 'iife',
    outdir: '.',
    write: false,
    metafile: true,
    minify,
    conditions: ['production'],
    tsconfig: 'tsconfig.json',
  });
  const needed = new Set(['stdin.js']);
  for (const name of needed) {
    for (const { path, kind } of metafile.outputs[name]?.imports ?? []) if (kind === 'import-statement') needed.add(path);
  }
  return outputFiles.flatMap(({ path, text }) => (needed.has(basename(path)) ? text : [])).join('\n');
};

export default async function (compare: Compare): Promise<void> {
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const tab = await browser.newPage();
  await tab.route('http://localhost/', (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
  await tab.goto('http://localhost/');
  await tab.addStyleTag({ content: readFileSync('.generated/theme.css', 'utf8') });
  await tab.addScriptTag({ content: await bundle(PAGE) });
  const timed = (work: string) => () => tab.evaluate<number>(`timed('${work}')`);

  await compare('1,000 icons and buttons, against plain ones', timed('elements'), timed('plain'), { atMost: 8 });
  await compare('1,000 icons and buttons, of 300 ms', timed('elements'), () => 300);
  await compare('Another theme with 1,000 elements, against drawing them', timed('theme'), timed('elements'), { atMost: 1 });
  await compare('Another theme with 1,000 elements, of 100 ms', timed('theme'), () => 100);
  await browser.close();

  const code = await bundle(elements.map((path) => `import './${path}';`).join('\n'), true);
  await compare(
    'The elements with all that they need, of 60 kB',
    () => gzipSync(code).length,
    () => 60_000,
    { atMost: 1, rounds: 1 },
  );
}
