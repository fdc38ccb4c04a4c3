/**
 * Starts client and backend, and reloads them when their code changes (`npm run dev`). The backend runs on the port after
 * the client's; the client passes requests on to it.
 */
import { spawn } from 'node:child_process';
import { generateAndWatch } from './watch.mjs';

const port = Number(process.env.PORT ?? 4200);
const env = { ...process.env, CLIENT_PORT: String(port), BACKEND_PORT: String(port + 1), PORT: String(port + 1) };

generateAndWatch();
const servers = [
  ['node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', 'backend/main.ts'],
  ['node_modules/@angular/cli/bin/ng.js', 'serve', '--port', String(port), '--proxy-config', 'tools/proxy.mjs'],
].map((args) => spawn(process.execPath, args, { stdio: 'inherit', env }));

// When one of them ends, the other one ends, too.
process.on('exit', () => servers.forEach((server) => server.kill()));
for (const server of servers) server.on('exit', () => process.exit());
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit());
