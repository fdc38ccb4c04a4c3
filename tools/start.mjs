/**
 * Installs missing packages, builds the client when it is older than its sources, and starts the backend, which also serves
 * the client (`npm start`); with `--build-only` it starts nothing. It has to run before any package is installed, so it needs
 * Node alone.
 */
import { once } from 'node:events';
import { createServer } from 'node:net';
import { buildWhenOld, installWhenOld } from './install-and-build.mjs';

/**
 * Ends the program when the port is taken on either address of this machine. A browser tries both, and could reach another
 * program on one of them.
 */
async function requireFreePort(port) {
  for (const host of ['::1', '127.0.0.1']) {
    const server = createServer();
    try {
      await once(server.listen(port, host), 'listening');
    } catch ({ code }) {
      // Ignore other errors: a machine may lack one of the addresses, and the backend reports the rest itself.
      if (code !== 'EADDRINUSE') continue;
      console.error(`Port ${port} is taken. End the program that uses it, or take another: PORT=${port + 1} npm start`);
      process.exit(1);
    }
    server.close();
  }
}

// npm keeps the signal that ends it to itself. The backend ends with it, and would otherwise hold the port and the data.
if (process.env.npm_lifecycle_event) {
  const npm = process.ppid;
  setInterval(() => process.ppid !== npm && process.emit('SIGTERM'), 500).unref();
}

const isAsked = (option) => process.argv.includes(option);
if (!isAsked('--build-only') && !isAsked('--operator-link')) await requireFreePort(Number(process.env.PORT ?? 4200));
installWhenOld();
if (!isAsked('--operator-link')) buildWhenOld();
if (isAsked('--build-only')) process.exit();

const { register } = await import('tsx/esm/api');
register();
await import('../backend/main.ts');
