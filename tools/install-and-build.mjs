/**
 * Installs packages and builds the client when they are missing or belong to other sources. Dates would not tell: the files of
 * an earlier version are older than the build that it has to replace. Runs with Node alone.
 */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { accessSync, constants, existsSync, readFileSync, rmSync } from 'node:fs';
import { homedir } from 'node:os';
import { findFiles } from './files.mjs';

/** Where a build notes the sources that it was made of. */
export const BUILT = 'dist/built-sources';
/** Where npm keeps what it downloads for users without a home, such as those of services. */
const CACHE = 'node_modules/.cache/npm';

const readIfThere = (path) => (existsSync(path) ? readFileSync(path, 'utf8') : undefined);

/** Packages for other machines are optional, and missing here. */
function isInstalled() {
  const installed = JSON.parse(readIfThere('node_modules/.package-lock.json') ?? '{}').packages ?? {};
  const needed = Object.entries(JSON.parse(readFileSync('package-lock.json', 'utf8')).packages);
  return needed.every(
    ([path, { version, optional }]) => !path || (installed[path]?.version ?? (optional && version)) === version,
  );
}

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
  if (isInstalled()) return;
  // A server's NODE_ENV would leave out what building needs.
  run('Installing packages …', 'npm install --no-save --include=dev', mayWrite(homedir()) ? {} : { npm_config_cache: CACHE });
  rmSync(CACHE, { recursive: true, force: true });
}

/** A hash of all that the client is built of, and of the scripts that build it. */
export function hashOfSources() {
  const hash = createHash('sha256');
  const sources = ['src', 'tools'].flatMap((folder) => findFiles(folder, /\.\w+$/));
  for (const path of ['angular.json', 'tsconfig.json', 'package-lock.json', ...sources])
    hash.update(`\n${path}\n`).update(readFileSync(path));
  return hash.digest('hex');
}

export function buildWhenOld() {
  const isBuilt = existsSync('dist/client/index.html') && readIfThere(BUILT) === hashOfSources();
  if (!isBuilt) run('Building the client …', 'npm run --silent build');
}
