/** Installs packages and builds the client when they are missing or older than their sources. Runs with Node alone. */
import { spawnSync } from 'node:child_process';
import { statSync, utimesSync } from 'node:fs';
import { findFiles } from './files.mjs';

const INSTALLED = 'node_modules/.package-lock.json';

/**
 * A missing file counts as 0, older than anything, and so leads to an install or a build.
 */
const changedAt = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;

function run(title, command) {
  console.log(title);
  const { status } = spawnSync(command, { shell: true, stdio: 'inherit' });
  // The status is null when a signal ended the command, which counts as a failure, too.
  if (status !== 0) process.exit(status ?? 1);
}

export function installWhenOld() {
  if (changedAt(INSTALLED) >= changedAt('package-lock.json')) return;
  run('Installing packages …', 'npm install --no-save');
  // Marks the install as newer than `package-lock.json`, even if npm left this file untouched.
  // Otherwise every run might install again.
  utimesSync(INSTALLED, new Date(), new Date());
}

export function buildWhenOld() {
  const sources = ['angular.json', 'tsconfig.json', 'package-lock.json', ...findFiles('src', /\.\w+$/)];
  const isOld = changedAt('dist/client/index.html') < Math.max(...sources.map(changedAt));
  if (isOld) run('Building the client …', 'npm run --silent build');
}
