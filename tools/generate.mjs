/** Generates everything that is made from the sources: texts, tables of elements, icons and style sheets (`npm run generate`). */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';

const FIRST = [
  ...['texts', 'elements', 'icons', 'empty-states', 'map-base', 'library-styles'].map((name) => `tools/${name}.mjs`),
  'tools/theme.ts',
  'tools/shelf-model.ts',
];
/** These build parts of the client, with what the others have made. */
const THEN = ['tools/ar-pages.ts', 'tools/sheet-columns.ts'];

const run = (script) =>
  new Promise((resolve) => {
    const loader = script.endsWith('.ts') ? ['--import', 'tsx'] : [];
    spawn(process.execPath, [...loader, script], { stdio: 'inherit' }).on('close', resolve);
  });

for (const scripts of [FIRST, THEN]) {
  const codes = await Promise.all(scripts.filter(existsSync).map(run));
  if (codes.some(Boolean)) process.exitCode = 1;
}
