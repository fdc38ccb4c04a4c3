/** `npm run lint`: the rules of the code, of imports and of files that nobody uses, each also when another complains. */
import { spawnSync } from 'node:child_process';

const run = (command) => spawnSync(command, { shell: true, stdio: 'inherit' }).status;

const codes = ['npx eslint .', 'npm run --silent imports', 'npm run --silent unused'].map(run);
process.exitCode = codes.some(Boolean) ? 1 : 0;
