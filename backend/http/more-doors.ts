/**
 * Node takes one new connection in each of its rounds, and a round of a busy backend takes some milliseconds: when a whole office opens the
 * client, or a proxy connects for each request, most of them would wait outside. So the backend waits at its door with several handles. Only
 * another process can double one, by sending it back.
 */
import type { FastifyInstance } from 'fastify';
import { spawn } from 'node:child_process';
import { createServer, type Server, type Socket } from 'node:net';

const MORE = 8;
/** A whole office opens the client at nine: so many connections may come before they are looked at. The last handle that is opened decides. */
export const MOST_WAITING = 4096;
const SEND_BACK = `process.once('message', (_, handle) => {
  for (let left = ${MORE}; left > 0; left--) process.send('', handle, () => --sent || process.disconnect());
}); let sent = ${MORE};`;

export function openMoreDoors(app: FastifyInstance): void {
  const doors: Server[] = [];
  let isOver = false;
  app.addHook('onListen', (done) => {
    done();
    const { _handle: handle } = app.server as unknown as { _handle?: Server };
    if (!handle) return;
    const other = spawn(process.execPath, ['-e', SEND_BACK], { stdio: ['ignore', 'ignore', 'ignore', 'ipc'] });
    // Without it, the backend works as well, but for its slower entrance.
    other.on('error', (error) => {
      app.log.error(error);
    });
    other.on('message', (_, door) => {
      if (isOver) return void (door as unknown as Server).close();
      const server = createServer({ noDelay: true }, (socket: Socket) => app.server.emit('connection', socket));
      doors.push(server.listen(door, MOST_WAITING));
    });
    other.send('', handle);
  });
  app.addHook('preClose', (done) => {
    isOver = true;
    for (const door of doors) door.close();
    done();
  });
}
