/** Generates everything that is made from the sources: texts, tables of elements, icons and style sheets (`npm run generate`). */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';

const GENERATORS = [
  ...['texts', 'elements', 'icons', 'empty-states', 'map-base', 'library-styles'].map((name) => `tools/${name}.mjs`),
  'tools/theme.ts',
  'tools/shelf-model.ts',
  'tools/ar-pages.ts',
  'tools/sheet-columns.ts',
];

const run = (script) =>
  new Promise((resolve) => {
    const loader = script.endsWith('.ts') ? ['--import', 'tsx'] : [];
    spawn(process.execPath, [...loader, script], { stdio: 'inherit' }).on('close', resolve);
  });

const codes = await Promise.all(GENERATORS.filter(existsSync).map(run));
process.exitCode = codes.some(Boolean) ? 1 : 0;
