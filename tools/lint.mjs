/**
 * Checks the rules for code and for imports, and finds unused files (`npm run lint`). All three checks run, even if one of
 * them fails.
 */
import { spawnSync } from 'node:child_process';

const run = (command) => spawnSync(command, { shell: true, stdio: 'inherit' }).status;

const codes = ['npx eslint .', 'npm run --silent imports', 'npm run --silent unused'].map(run);
process.exitCode = codes.some(Boolean) ? 1 : 0;
