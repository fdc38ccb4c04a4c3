/** Writes tables into `.generated/`: of the design system's elements (tag and `import()`), and of the examples in the workshop. */
import { readFileSync } from 'node:fs';
import { findFiles, writeIfChanged } from './files.mjs';

const importOf = (path) => `() => import('../${path.replace(/\.ts$/, '')}')`;
const table = (name, rows) =>
  `export const ${name} = {\n${rows
    .sort()
    .map(([key, path]) => `  '${key}': ${importOf(path)},\n`)
    .join('')}};\n`;

const elements = findFiles('src', /\/zux-[\w-]+(?<!\.spec|\.examples)\.ts$/).flatMap((path) =>
  [...readFileSync(path, 'utf8').matchAll(/^@customElement\('([\w-]+)'\)/gm)].map(([, tag]) => [tag, path]),
);
const examples = findFiles('src', /\.examples\.ts$/).map((path) => [path.match(/([\w-]+)\.examples\.ts$/)[1], path]);

writeIfChanged('.generated/elements.ts', table('elements', elements));
// Lists choose their cards by name, and need to know at once which cards exist.
const cards = elements.map(([tag]) => tag).filter((tag) => tag.startsWith('zux-card-'));
writeIfChanged('.generated/cards.ts', `export const cards: readonly string[] = ${JSON.stringify(cards)};\n`);
writeIfChanged('.generated/examples.ts', table('examples', examples));

// The type of each element by its tag. Files that declare the type themselves are imported instead.
const imported = [];
const typed = elements.flatMap(([tag, path]) => {
  const code = readFileSync(path, 'utf8');
  const [, name] = new RegExp(`^@customElement\\('${tag}'\\)\\s+export class (\\w+)`, 'm').exec(code) ?? [];
  const file = `../${path.replace(/\.ts$/, '')}`;
  if (code.includes(`'${tag}': `)) imported.push(`import '${file}';\n`);
  else if (name) return `    '${tag}': import('${file}').${name};\n`;
  return [];
});
const types = `${imported.join('')}export {};\ndeclare global {\n  interface HTMLElementTagNameMap {\n${typed.join('')}  }\n}\n`;
writeIfChanged('.generated/element-types.d.ts', types);

const paths = new Map();
for (const [tag, path] of elements) {
  if (paths.has(tag)) {
    console.error(`${tag} is defined in ${paths.get(tag)} and in ${path}`);
    process.exitCode = 1;
  }
  paths.set(tag, path);
}
