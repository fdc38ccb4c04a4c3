/**
 * Runs the specs of some files or folders: `npm run spec -- src/core/platform backend/query`. It compiles only these specs
 * and what they import, so unfinished work elsewhere does not matter. Journeys run with the built client (from `npm run
 * build`, or from the folder that CLIENT_DIR names).
 */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { relative } from 'node:path';
import { findChrome } from './chrome.mjs';
import { findFiles } from './files.mjs';

const paths = process.argv.slice(2).map((path) => relative('.', path).replaceAll('\\', '/'));
const missing = paths.filter((path) => !existsSync(path));
if (!paths.length || missing.length) {
  console.error(missing.length ? `Not found: ${missing.join(', ')}` : 'Usage: npm run spec -- <folder or spec file> …');
  process.exit(2);
}
const empty = paths.filter((path) => statSync(path).isDirectory() && !findFiles(path, /\.(spec|journey)\.ts$/).length);
if (empty.length) {
  console.error(`No specs in ${empty.join(', ')}`);
  process.exit(2);
}

const env = { ...process.env, CHROME_BIN: findChrome(), NG_CLI_ANALYTICS: 'false' };
const run = (command, ...args) => spawnSync(`node_modules/.bin/${command}`, args, { stdio: 'inherit', env }).status ?? 1;

const client = paths.filter((path) => path.startsWith('src'));
const journeys = paths.filter((path) => path.startsWith('e2e'));
const server = paths.filter((path) => !client.includes(path) && !journeys.includes(path));
let status = 0;

if (client.length) {
  spawnSync(process.execPath, ['tools/generate.mjs'], { stdio: 'inherit' });
  const specs = client.map((path) => (statSync(path).isDirectory() ? `${path}/**/*.spec.ts` : path));
  const name = `.generated/spec-${createHash('md5').update(specs.join()).digest('hex').slice(0, 8)}`;
  const config = { extends: '../tsconfig.spec.json', include: ['src/**/*.d.ts', ...specs].map((path) => `../${path}`) };
  mkdirSync('.generated', { recursive: true });
  writeFileSync(`${name}.json`, JSON.stringify(config));
  env.SPEC_CACHE = `${name}.cache`;
  const include = specs.flatMap((spec) => ['--include', spec]);
  status ||= run('ng', 'test', '--watch=false', '--browsers=ChromiumHeadless', '--ts-config', `${name}.json`, ...include);
}
if (server.length) status ||= run('vitest', 'run', ...server);
if (journeys.length) status ||= run('playwright', 'test', '--config', 'e2e', ...journeys);
process.exit(status);
