/**
 * `npm start`: installs what is missing, builds the client when it is older than its sources, and starts the backend,
 * which serves both. Runs before anything is installed, so it needs Node alone.
 */
import { once } from 'node:events';
import { utimesSync } from 'node:fs';
import { createServer } from 'node:net';
import { buildWhenOld, changedAt, run } from './built.mjs';

const INSTALLED = 'node_modules/.package-lock.json';

/** A browser tries both addresses of this machine, and stays with whoever answers first. */
async function requireFreePort(port) {
  for (const host of ['::1', '127.0.0.1']) {
    const server = createServer();
    try {
      await once(server.listen(port, host), 'listening');
    } catch ({ code }) {
      // The backend itself tells of any other trouble; a machine may lack one of the addresses.
      if (code !== 'EADDRINUSE') continue;
      console.error(`Port ${port} is taken. End the program that uses it, or take another: PORT=${port + 1} npm start`);
      process.exit(1);
    }
    server.close();
  }
}

await requireFreePort(Number(process.env.PORT ?? 4200));
if (changedAt(INSTALLED) < changedAt('package-lock.json')) {
  run('Installing packages …', 'npm install --no-save');
  utimesSync(INSTALLED, new Date(), new Date());
}
buildWhenOld();

const { register } = await import('tsx/esm/api');
register();
await import('../backend/main.ts');
