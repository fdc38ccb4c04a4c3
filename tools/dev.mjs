/** `npm run dev`: client and backend with reload on change. The backend stands on the next port, behind the client's. */
import { spawn } from 'node:child_process';
import { generateAndWatch } from './watch.mjs';

const port = Number(process.env.PORT ?? 4200);
const backendPort = port + 1;

generateAndWatch();
const start = (args, environment) =>
  spawn(process.execPath, args, { stdio: 'inherit', env: { ...process.env, ...environment } }).on('exit', () => process.exit());

start(['node_modules/tsx/dist/cli.mjs', 'watch', 'backend/main.ts', ...process.argv.slice(2)], { PORT: String(backendPort) });
start(['node_modules/@angular/cli/bin/ng.js', 'serve', '--port', String(port), '--proxy-config', 'tools/proxy.mjs'], {
  BACKEND_PORT: String(backendPort),
});
