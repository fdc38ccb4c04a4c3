/** Installs packages and builds the client when they are missing or older than their sources. Runs with Node alone. */
import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, rmSync, statSync, utimesSync } from 'node:fs';
import { homedir } from 'node:os';
import { findFiles } from './files.mjs';

const INSTALLED = 'node_modules/.package-lock.json';
/** Somebody may have installed without what building needs. */
const BUILDER = 'node_modules/@angular/cli';
/** Where npm keeps what it downloads for users without a home, such as those of services. */
const CACHE = 'node_modules/.cache/npm';

const changedAt = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;

function mayWrite(folder) {
  try {
    accessSync(folder, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

function run(title, command, environment = {}) {
  console.log(title);
  if (!mayWrite('.')) {
    console.error(`This user may not write in ${process.cwd()}. Let one who may run "npm start -- --build-only" first.`);
    process.exit(1);
  }
  const { status } = spawnSync(command, { shell: true, stdio: 'inherit', env: { ...process.env, ...environment } });
  if (status !== 0) process.exit(status ?? 1);
}

export function installWhenOld() {
  if (existsSync(BUILDER) && changedAt(INSTALLED) >= changedAt('package-lock.json')) return;
  // A server's NODE_ENV would leave out what building needs.
  run('Installing packages …', 'npm install --no-save --include=dev', mayWrite(homedir()) ? {} : { npm_config_cache: CACHE });
  rmSync(CACHE, { recursive: true, force: true });
  utimesSync(INSTALLED, new Date(), new Date());
}

export function buildWhenOld() {
  const sources = ['angular.json', 'tsconfig.json', 'package-lock.json', ...findFiles('src', /\.\w+$/)];
  const isOld = changedAt('dist/client/index.html') < Math.max(...sources.map(changedAt));
  if (isOld) run('Building the client …', 'npm run --silent build');
}
