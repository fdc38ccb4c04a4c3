/**
 * Generates the client's icons from the outline icons of Tabler Icons. `icon-names.json` maps the names in code and stored
 * data to Tabler's names. The icons of the login are part of the start; all others are in one file that loads on first use.
 * `assets/icon/collection.json` lists the names for people who choose an icon.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { findFiles, writeIfChanged } from './files.mjs';

const COMMON = 'check close cross error eye eye-off hide info key language show warning'.split(' ');

const names = JSON.parse(readFileSync(new URL('icon-names.json', import.meta.url), 'utf8'));
const outlines = createRequire(import.meta.url)('@tabler/icons/tabler-nodes-outline.json');

const missing = Object.entries(names).filter(([, outline]) => !outlines[outline]);
const unnamed = COMMON.filter((name) => !names[name]);
if (missing.length || unnamed.length) {
  console.error(
    `Icons without an outline: ${[...missing.map(([name, outline]) => `${name} (${outline})`), ...unnamed].join(', ')}`,
  );
  process.exit(1);
}

/** Reports icons in the code that the map does not name: nothing would be shown in their place. */
for (const path of findFiles('src', /(?<!\.spec)\.(ts|html)$/)) {
  for (const [, name] of readFileSync(path, 'utf8').matchAll(/(?:<zux-icon\b[^>]*?\sname="|\bicon(?:="|: '))([a-z\d-]+)["']/g)) {
    if (names[name]) continue;
    console.error(`There is no icon "${name}" for ${path}: tools/icon-names.json has their names`);
    process.exitCode = 1;
  }
}

const draw = (name) => outlines[names[name]].map(([, { d }]) => d.replace(/^m/, 'M')).join('');
const write = (file, constant, chosen) =>
  writeIfChanged(
    `.generated/${file}.ts`,
    `export const ${constant}: Record<string, string> = ${JSON.stringify(Object.fromEntries(chosen.map((name) => [name, draw(name)])), null, 1)};\n`,
  );

const all = Object.keys(names).sort();
write('common-icons', 'commonIcons', COMMON);
write(
  'icons',
  'icons',
  all.filter((name) => !COMMON.includes(name)),
);
writeIfChanged('src/assets/icon/collection.json', JSON.stringify(all));
