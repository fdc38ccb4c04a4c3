/**
 * Runs the specs of some files or folders: `npm run spec -- src/core/platform backend/query`.
 * Only the named specs and what they import are compiled, so unfinished work elsewhere does not get in the way.
 */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { relative } from 'node:path';
import { findChrome } from './chrome.mjs';

const paths = process.argv.slice(2).map((path) => relative('.', path).replaceAll('\\', '/'));
const missing = paths.filter((path) => !existsSync(path));
if (!paths.length || missing.length) {
  console.error(missing.length ? `Not found: ${missing.join(', ')}` : 'Usage: npm run spec -- <folder or spec file> …');
  process.exit(2);
}

const run = (command, args) =>
  spawnSync(command, args, { stdio: 'inherit', env: { ...process.env, CHROME_BIN: findChrome(), NG_CLI_ANALYTICS: 'false' } })
    .status ?? 1;

const client = paths.filter((path) => path.startsWith('src'));
const server = paths.filter((path) => !path.startsWith('src'));
let status = 0;

if (client.length) {
  if (!existsSync('.generated/theme.css')) run('node', ['tools/generate.mjs']);
  const specs = client.map((path) => (statSync(path).isDirectory() ? `${path}/**/*.spec.ts` : path));
  const name = `.generated/spec-${createHash('md5').update(specs.join()).digest('hex').slice(0, 8)}`;
  const config = `${name}.json`;
  mkdirSync('.generated', { recursive: true });
  writeFileSync(
    config,
    JSON.stringify({ extends: '../tsconfig.spec.json', include: ['../src/**/*.d.ts', ...specs.map((spec) => `../${spec}`)] }),
  );
  // Runs at the same time would take each other's prepared packages away.
  const runner = `${name}.vitest.mjs`;
  writeFileSync(runner, `export default { plugins: [{ name: 'own-cache', config: () => ({ cacheDir: '${name}.cache' }) }] };`);
  const include = specs.flatMap((spec) => ['--include', spec]);
  const options = ['--watch=false', '--browsers=ChromiumHeadless', '--ts-config', config, '--runner-config', runner];
  status ||= run('npx', ['ng', 'test', ...options, ...include]);
}
if (server.length) status ||= run('npx', ['vitest', 'run', '--config', 'vitest.config.ts', ...server]);
process.exit(status);
