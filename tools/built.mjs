/** Builds the client when it is older than its sources, for whoever opens it. Needs Node alone. */
import { spawnSync } from 'node:child_process';
import { statSync } from 'node:fs';
import { findFiles } from './files.mjs';

export const changedAt = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;

export function run(title, command) {
  console.log(title);
  const { status } = spawnSync(command, { shell: true, stdio: 'inherit' });
  if (status !== 0) process.exit(status ?? 1);
}

export function buildWhenOld() {
  const sources = ['angular.json', 'tsconfig.json', 'package-lock.json', ...findFiles('src', /\.\w+$/)];
  const isOld = changedAt('dist/client/index.html') < Math.max(...sources.map(changedAt));
  if (isOld) run('Building the client …', 'npm run --silent build');
}
