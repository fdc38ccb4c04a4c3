/**
 * Fails when the built client has grown too heavy: when the start has more than 132 kB of compressed script, when a part
 * that loads later has more than 200 kB (libraries excepted), or when a page of the augmented-reality view needs more than
 * 40 kB. Sizes are compressed as today's browsers load the files. What a page really fetches is measured in
 * `e2e/speed.journey.ts`.
 */
import { readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import { findFiles } from './files.mjs';

const START = 132_000;
const PART = 200_000;
const folder = process.argv[2] ?? 'dist/client';

const { outputs } = JSON.parse(readFileSync(`${folder}/stats.json`, 'utf8'));
const sizeOf = (file) => brotliCompressSync(readFileSync(`${folder}/${file}`)).length;
const kB = (size) => `${Math.round(size / 1000)} kB`;

const start = new Set(Object.keys(outputs).filter((file) => outputs[file].entryPoint === 'src/main.ts'));
// `start` grows during the loop, which then visits the new files, too.
for (const file of start) {
  for (const { path, kind } of outputs[file].imports) if (kind === 'import-statement' && outputs[path]) start.add(path);
}

/** Whether most of a file comes from packages. */
function isLibrary({ inputs, bytes }) {
  const foreign = Object.entries(inputs).filter(([path]) => path.includes('node_modules/'));
  return foreign.reduce((sum, [, { bytesInOutput }]) => sum + bytesInOutput, 0) > bytes / 2;
}

/** The packages and folders with the most code in these files, with their sizes before compression. */
function heaviest(files) {
  const weights = {};
  for (const [path, { bytesInOutput }] of files.flatMap((file) => Object.entries(outputs[file].inputs))) {
    const part = /node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(path)?.[1] ?? dirname(path);
    weights[part] = (weights[part] ?? 0) + bytesInOutput;
  }
  const sorted = Object.entries(weights).sort(([, a], [, b]) => b - a);
  return sorted
    .slice(0, 12)
    .map(([part, bytes]) => `\n  ${kB(bytes)} ${part}`)
    .join('');
}

const startSize = [...start].reduce((sum, file) => sum + sizeOf(file), 0);
const problems =
  startSize > START ? [`The start weighs ${kB(startSize)}, more than ${kB(START)}. Uncompressed:${heaviest([...start])}`] : [];
for (const [file, output] of Object.entries(outputs)) {
  // A file that is small enough uncompressed needs no compressing to know that.
  if (!file.endsWith('.js') || start.has(file) || output.bytes < PART || isLibrary(output)) continue;
  const size = sizeOf(file);
  if (size > PART)
    problems.push(`${output.entryPoint ?? Object.keys(output.inputs)[0]} weighs ${kB(size)}, more than ${kB(PART)}`);
}

/** The most bytes that a page of the augmented-reality view may load before it can be used. */
const AR_PAGE = 40_000;
for (const page of findFiles(`${folder}/assets/ar`, /\/index\.html$/)) {
  const asked = [...readFileSync(page, 'utf8').matchAll(/(?:modulepreload" href|script type="module" src)="([^"]+)"/g)];
  const files = [page, ...asked.map(([, address]) => join(dirname(page), address))].map((file) => relative(folder, file));
  const size = files.reduce((sum, file) => sum + sizeOf(file), 0);
  if (size > AR_PAGE) problems.push(`${page} needs ${kB(size)}, more than ${kB(AR_PAGE)}`);
}
for (const problem of problems) console.error(problem);
process.exitCode = problems.length ? 1 : 0;
