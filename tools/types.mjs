/**
 * Checks the types of some files or folders, and how their templates use elements: `npm run types -- src/core/data backend`.
 * Without arguments it checks everything.
 */
import { spawn } from 'node:child_process';
import { mkdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { relative } from 'node:path';
import { stripVTControlCharacters } from 'node:util';

/** Advice for errors about new names that first have to be added to a list. The compiler's message does not say so. */
const ADVICE = [
  [/property 'collectionName' which/, 'A new kind of record joins src/contract/collections.ts.'],
  [/property 'path' which.*Item'/, 'A new path joins RoutePath in src/helpers/route-paths.ts.'],
  [/type 'ProcedureTable'/, 'What a procedure takes joins a src/contract/<feature>.procedures.ts.'],
];

const given = process.argv.slice(2).map((path) => relative('.', path).replaceAll('\\', '/'));
const paths = given.length ? given : ['src', 'backend', 'e2e', 'tools'];
const client = paths.filter((path) => path.startsWith('src'));
const server = paths.filter((path) => !path.startsWith('src'));

const run = (script, ...args) =>
  new Promise((resolve) => {
    let output = '';
    const child = spawn(process.execPath, [script, ...args]);
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (data) => (output += data));
    child.on('close', () => resolve(stripVTControlCharacters(output)));
  });

async function compile([compiler, ...args], base, included, types) {
  const include = ['src/**/*.d.ts', ...included.map((path) => (statSync(path).isDirectory() ? `${path}/**/*.ts` : path))];
  const config = `.generated/types-${base}-${process.pid}.json`;
  mkdirSync('.generated', { recursive: true });
  writeFileSync(
    config,
    JSON.stringify({
      extends: `../${base}.json`,
      compilerOptions: { noEmit: true, types, typeRoots: ['../node_modules', '../node_modules/@types'] },
      include: include.map((path) => `../${path}`),
      exclude: [],
    }),
  );
  const output = await run(compiler, ...args, config);
  rmSync(config);
  // Remove the lines that quote the source.
  return output.replace(/^(\s*\d+ .*|[\s~]*|\.\.\. )\n/gm, '').replace(/^\.\.\//gm, '');
}

// Writes the tables of elements and icons that the checks need, and reports problems with texts.
const checks = [run('tools/generate.mjs')];
await checks[0];
if (client.length) {
  // The features are included because they declare which flows can be called.
  const included = [...client, 'src/app.providers.ts', '.generated/element-types.d.ts'];
  checks.push(compile(['tools/check-templates.mjs'], 'tsconfig', included, ['vitest/globals', 'node']));
  checks.push(run('tools/check-elements.mjs', ...client));
}
if (server.length)
  checks.push(compile(['node_modules/typescript/bin/tsc', '-p'], 'tsconfig.node', server, ['node', 'vitest/globals']));

/** The problems, each with its indented further lines. */
const problems = (await Promise.all(checks))
  .join('\n')
  .split(/\n(?=\S)/)
  .filter((problem) => problem.trim());
// The compiler also reports problems in files that the named files import. These are only counted.
const elsewhere = problems.filter(
  (problem) => given.length && /^\w+\/\S*[(:]\d/.test(problem) && !paths.some((path) => problem.startsWith(path)),
);
const own = problems.filter((problem) => !elsewhere.includes(problem));
for (const problem of own) {
  console.log(problem.trimEnd());
  for (const [pattern, advice] of ADVICE) if (pattern.test(problem)) console.log(`  ${advice}`);
}
if (elsewhere.length) console.log(`(${elsewhere.length} more in files that these import)`);
process.exitCode = own.length ? 1 : 0;
