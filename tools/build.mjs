/** Builds the client into `dist/client`: `npm run build`. */
import { spawnSync } from 'node:child_process';
import { renameSync, rmSync } from 'node:fs';

/** It takes its place when it is whole: a build that was broken off leaves the client of before. */
const NEXT = 'dist/next';
const FOLDER = 'dist/client';

// The start as one file, instead of some fifty that wait for each other.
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
