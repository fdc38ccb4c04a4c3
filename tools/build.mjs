/** Builds the client into `dist/client` (`npm run build`). */
import { spawnSync } from 'node:child_process';
import { renameSync, rmSync } from 'node:fs';

/**
 * The folder of the build until it is complete. Only then does it replace `dist/client`, so a build that fails leaves the
 * former client in place.
 */
const NEXT = 'dist/next';
const FOLDER = 'dist/client';

// Makes the builder write the start into one file instead of some fifty that wait for each other.
process.env.NG_BUILD_OPTIMIZE_CHUNKS = 'true';

const run = (...args) => spawnSync(process.execPath, args, { stdio: 'inherit' }).status ?? 1;

process.exitCode =
  run('tools/generate.mjs') ||
  run('--require', './tools/native-spread.cjs', 'node_modules/@angular/cli/bin/ng.js', 'build', '--stats-json') ||
  run('tools/join-frame.mjs', NEXT) ||
  run('tools/offline-code.mjs', NEXT) ||
  run('tools/budgets.mjs', NEXT) ||
  run('tools/update-worker.mjs', NEXT) ||
  run('tools/compress.mjs', NEXT);

if (!process.exitCode) {
  rmSync(FOLDER, { recursive: true, force: true });
  renameSync(NEXT, FOLDER);
}
