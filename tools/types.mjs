/**
 * Checks the types of some files or folders, Angular's templates included: `npm run types -- src/core/data backend`.
 * Without arguments it checks everything.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, statSync, writeFileSync } from 'node:fs';
import { relative } from 'node:path';

const given = process.argv.slice(2).map((path) => relative('.', path).replaceAll('\\', '/'));
const paths = given.length ? given : ['src', 'backend', 'e2e', 'tools'];
const pattern = (path) => `../${statSync(path).isDirectory() ? `${path}/**/*.ts` : path}`;

function check(name, base, folder, command) {
  const include = paths.filter((path) => path.startsWith('src') === folder).map(pattern);
  if (!include.length) return 0;
  mkdirSync('.generated', { recursive: true });
  const config = `.generated/types-${name}-${process.pid}.json`;
  const compilerOptions = {
    noEmit: true,
    types: folder ? ['vitest/globals', 'node'] : ['node', 'vitest/globals'],
    typeRoots: ['../node_modules', '../node_modules/@types'],
  };
  writeFileSync(
    config,
    JSON.stringify({ extends: `../${base}`, compilerOptions, include: ['../src/**/*.d.ts', ...include], exclude: [] }),
  );
  return spawnSync('npx', [command, '-p', config], { stdio: 'inherit' }).status ?? 1;
}

const status = check('client', 'tsconfig.json', true, 'ngc') + check('node', 'tsconfig.node.json', false, 'tsc');
process.exit(status ? 1 : 0);
