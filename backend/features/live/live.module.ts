/** Live videos: the socket that brings those who film and those who watch together, and the page that films on a desktop. */
import { type LiveRequest, liveRoutes } from '@contract/live';
import { once } from '@helpers/async';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { WebSocket } from '@fastify/websocket';
import type { Backend, BackendModule } from '../../backend';
import { every, forEach } from '../../work/clocks';
import { Refusal } from '../../http/errors';
import { hostOf, ownAddress } from '../../media/addresses';
import { isObject } from '../../query/paths';
import { entranceOf, usageAt } from '../../sockets/socket-entrance';
import { bySocket, Connections } from '../../sockets/connections';
import { MessageQueue } from '../../sockets/message-queue';
import { type LiveVideo, videoById } from './live-videos';
import { type Member, Streams } from './streams';

const SESSION_ENDED = 4401;
const PAGE = join(import.meta.dirname, 'broadcaster.html');
/**
 * Read from the source tree when the script is built, so this path has to exist where the backend
 * runs.
 */
const SCRIPT = join(import.meta.dirname, '../../../src/core/services/live/broadcaster-page.ts');

/**
 * Lets the exported functions reach the streams that `start` creates, separately for each backend
 * in the process.
 */
const started = new WeakMap<Backend, Streams>();

export const stopVideo = async (backend: Backend, id: string): Promise<void> => started.get(backend)?.end(id);

/** The address of what was filmed, once the recording is complete; nothing while it is filmed, or without a recording. */
export async function recordedFilm(backend: Backend, { _id }: LiveVideo): Promise<string | undefined> {
  // The video is read again after the wait, because type and recording may have changed since the
  // caller got his copy; only the id of that copy is used.
  await started.get(backend)?.whenEnded(_id);
  const { type, address, recordingRef = '' } = videoById(backend.database, _id) ?? {};
  if (address || type !== 'archived') return address;
  const recording = backend.database.collection('recordings').get(recordingRef);
  // A recording r1 with the ending mp4 leads to `recordings/r1.mp4`.
  return recording?.['isComplete'] === true ? ownAddress(`recordings/${recordingRef}.${String(recording['ending'])}`) : undefined;
}

export const liveModule: BackendModule = {
  name: 'live',
  start(backend) {
    const { app, accounts, serve } = backend;
    const streams = new Streams(backend);
    started.set(backend, streams);
    const connections = new Connections();
    const members = new Map<WebSocket, { member: Member; token: string }>();
    // A token is tried as that of a session first, then as a video token; the regular check of
    // rights uses the same order.
    const callerOf = async (token: string) => (await accounts.callerOfToken(token)) ?? (await accounts.callerOfVideoToken(token));
    /** Ends the connection when the session is over, and the watching when somebody has left the group that may watch. */
    const checkRights = async ([socket, { member, token }]: [WebSocket, { member: Member; token: string }]): Promise<void> => {
      const caller = await callerOf(token);
      if (caller) streams.checkAgain(member, caller);
      else socket.close(SESSION_ENDED, 'LOGOUT');
    };

    app.get(`/${liveRoutes.socket.path}`, { websocket: true }, async (socket, request) => {
      const { token } = await entranceOf(socket, request);
      const caller = await callerOf(token);
      // The socket may have closed during the two waits above. Its close event would then be over,
      // and a member added now would never be removed.
      if (socket.readyState !== socket.OPEN) return;
      if (!caller || caller.link) {
        socket.close(SESSION_ENDED, 'LOGOUT');
        return;
      }
      const [connection, usage] = [bySocket(socket), usageAt(request, caller)];
      const send = connections.add(connection, usage);
      // This one object stands for the connection in the streams: hearing, taking and leaving all
      // refer to it, so it must not be replaced by a copy.
      const member: Member = {
        caller,
        send: (news) => {
          send(JSON.stringify(news));
        },
      };
      const received = new MessageQueue(backend, connection, usage, async (said: string | Buffer): Promise<void> => {
        streams.hear(member);
        try {
          // Text carries requests as JSON, binary data a piece of the film. The `await` matters:
          // without it, a rejected piece would get past the catch below.
          if (typeof said !== 'string') return await streams.takePiece(member, said);
          const request: unknown = JSON.parse(said);
          if (isObject(request)) await streams.take(member, request as LiveRequest);
        } catch (error) {
          // The text of a refusal is meant for the client. Other errors go to the log, and the
          // client gets a general sentence; the connection stays open in both cases.
          if (!(error instanceof Refusal)) app.log.error(error);
          member.send({ refused: error instanceof Refusal ? error.message : 'This did not work' });
        }
      });
      members.set(socket, { member, token });
      socket.on('message', (data: Buffer, isBinary: boolean) => {
        // Text arrives as a buffer too, so only the flag tells the two apart. Turning it into a
        // string here is what the type check in the queue's handler relies on.
        received.add(isBinary ? data : data.toString());
      });
      socket.on('pong', () => {
        streams.hear(member);
      });
      // Undoes everything that was set up for the socket; whatever else is registered per
      // connection has to be released here too.
      socket.on('close', () => {
        members.delete(socket);
        received.forget();
        connections.remove(connection, usage);
        streams.leave(member);
      });
      // Sent last, when the listeners are in place, so a client that waits for it can start
      // talking.
      member.send({ ready: true });
    });

    serve(liveRoutes.page, (_, { request, reply }) => {
      // Only the first match is replaced, which turns http into ws and https into wss. The policy
      // below needs this address for the page's socket.
      const host = hostOf(request).replace('http', 'ws');
      const allowed = `default-src 'none'; script-src 'self'; style-src 'unsafe-inline'; connect-src 'self' ${host}; frame-ancestors 'self'`;
      return reply
        .headers({ 'cache-control': 'no-store', 'content-security-policy': allowed })
        .type('text/html; charset=utf-8')
        .send(readFileSync(PAGE, 'utf8'));
    });
    const script = once(bundle);
    serve(liveRoutes.script, async (_, { reply }) => {
      return reply.type('text/javascript; charset=utf-8').send(await script());
    });

    every(backend, 'liveVideos', () => streams.look());
    // The pong that answers each ping counts as a sign of life, so somebody who only watches and
    // sends nothing is still heard.
    every(backend, 'signsOfViewers', () => forEach(backend, members.keys(), (socket) => socket.ping()));
    // Works on a copy of the entries, so connections that open while the checks wait are left for
    // the next round.
    every(backend, 'rights', () => forEach(backend, [...members], checkRights));
  },
};

/** The script of the page that films, made of the same source that runs on the phone. */
async function bundle(): Promise<string> {
  const { build } = await import('esbuild');
  // With `write` off, esbuild returns the result in memory; the single entry point gives the one
  // output file that is read below.
  const options = { bundle: true, minify: true, write: false, format: 'esm', target: 'es2022' } as const;
  const { outputFiles } = await build({ ...options, entryPoints: [SCRIPT] });
  return outputFiles[0]!.text;
}
