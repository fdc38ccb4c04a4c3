/** Builds the client into `dist/client`: `npm run build`. */
import { spawnSync } from 'node:child_process';

// The start as one file, instead of some fifty that wait for each other.
process.env.NG_BUILD_OPTIMIZE_CHUNKS = 'true';

const run = (...args) => spawnSync(process.execPath, args, { stdio: 'inherit' }).status ?? 1;

process.exitCode =
  run('tools/generate.mjs') ||
  run('--require', './tools/native-spread.cjs', 'node_modules/@angular/cli/bin/ng.js', 'build', '--stats-json') ||
  run('tools/join-frame.mjs') ||
  run('tools/offline-code.mjs') ||
  run('tools/budgets.mjs') ||
  run('tools/update-worker.mjs') ||
  run('tools/compress.mjs');
