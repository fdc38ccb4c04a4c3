/**
 * Generates the client's icons from the outline icons of Tabler Icons. `icon-names.json` maps the names in code and stored
 * data to Tabler's names. The icons of the login are part of the start; all others are in one file that loads on first use.
 * `assets/icon/collection.json` lists the names for people who choose an icon.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { findFiles, writeIfChanged } from './files.mjs';

const COMMON = 'check close cross error eye eye-off hide info key language show warning'.split(' ');
const SCALE = 32 / 24;
const ARGUMENTS = { a: 7, c: 6, h: 1, l: 2, m: 2, q: 4, s: 4, t: 2, v: 1, z: 0 };

/**
 * Scales a path from a box of 24 pixels to one of 32. Of an arc, the rotation and the two flags stay as they are, because
 * they are no lengths.
 */
function scalePath(path) {
  return path.replace(/([a-z])([^a-z]*)/gi, (_, command, rest) => {
    const size = ARGUMENTS[command.toLowerCase()];
    const isArc = size === 7;
    const numbers = isArc ? readArcs(rest) : (rest.match(/-?(?:\d+\.?\d*|\.\d+)(?:e-?\d+)?/gi) ?? []);
    const scaled = numbers.map((number, index) =>
      isArc && [2, 3, 4].includes(index % 7) ? number : String(Math.round(number * SCALE * 100) / 100),
    );
    return command + scaled.join(' ').replace(/ -/g, '-');
  });
}

/** Reads the numbers of arcs. Their flags may stand without a gap, as in "0 01-2 2". */
function readArcs(text) {
  const number = String.raw`\s*,?\s*(-?(?:\d+\.?\d*|\.\d+))`;
  const flag = String.raw`\s*,?\s*([01])`;
  return [...text.matchAll(new RegExp(number.repeat(3) + flag.repeat(2) + number.repeat(2), 'g'))].flatMap((arc) => arc.slice(1));
}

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

const draw = (name) => outlines[names[name]].map(([, { d }]) => scalePath(d.replace(/^m/, 'M'))).join('');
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
