/** Builds the client into `dist/client` (`npm run build`). */
import { spawnSync } from 'node:child_process';
import { cpSync, existsSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { BUILT, hashOfSources } from './install-and-build.mjs';

/**
 * The folder of the build until it is complete. Only then does it replace `dist/client`, so a build that fails leaves the
 * former client in place.
 */
const NEXT = 'dist/next';
const FOLDER = 'dist/client';

// Makes the builder write the start into one file instead of some fifty that wait for each other.
process.env.NG_BUILD_OPTIMIZE_CHUNKS = 'true';

const run = (...args) => spawnSync(process.execPath, args, { stdio: 'inherit' }).status ?? 1;

const failure = run('tools/generate.mjs');
const sources = hashOfSources();
process.exitCode =
  failure ||
  run('tools/builder.mjs', 'build', '--stats-json') ||
  run('tools/join-parts.mjs', NEXT) ||
  run('tools/offline-code.mjs', NEXT) ||
  run('tools/budgets.mjs', NEXT) ||
  run('tools/service-worker.mjs', NEXT) ||
  run('tools/compress.mjs', NEXT);

/** Pages that are open now stay with the former build until they are loaded anew: they still need the parts that they open first. */
function keepFormerParts() {
  const stats = `${FOLDER}/stats.json`;
  const parts = existsSync(stats) ? Object.keys(JSON.parse(readFileSync(stats, 'utf8')).outputs) : [];
  for (const file of parts.flatMap((part) => [part, `${part}.br`]))
    if (existsSync(`${FOLDER}/${file}`) && !existsSync(`${NEXT}/${file}`)) cpSync(`${FOLDER}/${file}`, `${NEXT}/${file}`);
}

if (!process.exitCode) {
  keepFormerParts();
  rmSync(FOLDER, { recursive: true, force: true });
  renameSync(NEXT, FOLDER);
  writeFileSync(BUILT, sources);
}
