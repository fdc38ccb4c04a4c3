/**
 * `npm start`: installs what is missing, builds the client when it is older than its sources, and starts the backend,
 * which serves both. Runs before anything is installed, so it needs Node alone.
 */
import { once } from 'node:events';
import { createServer } from 'node:net';
import { buildWhenOld, installWhenOld } from './built.mjs';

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
installWhenOld();
buildWhenOld();

const { register } = await import('tsx/esm/api');
register();
await import('../backend/main.ts');
