/**
 * Each connection asks for one thing at a time, as browsers and proxies do. Whoever sends thousands of requests in one piece would otherwise
 * have all of them begun before anybody else is answered: a connection that does not wait for its answer is closed. When one network has
 * thousands that ask for nothing, or have not said all that they ask, the one that has been silent for longest is closed, too: browsers open
 * another by themselves.
 */
import type { FastifyInstance } from 'fastify';
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import { type IncomingHttpHeaders, type IncomingMessage, Server } from 'node:http';
import type { Socket } from 'node:net';
import { shareOf } from '../work/shares';
import { rest } from '../work/turns';
import { networkOf } from './network-of';
import { NOBODY } from './serve';

/** In bytes: what arrives is read in such pieces, so that few requests are read before the connection is closed. */
const PIECE = 128;
/** Some don't say how long they are. Of what is long already, more is read in one go: this part of it, up to so many bytes. */
const [PART, LONGEST_PIECE] = [1 / 8, 4096];
const MOST_SILENT = 4_000;
/** A client may know the whole answer, and ask for the next thing, a moment before the end of the first is noted here. */
const MOST_UNANSWERED = 3;
/** So many parts of a body may have fewer bytes than this. */
const [MOST_CRUMBS, CRUMB] = [1_000, 16];

interface Connection {
  network: string;
  /** How many of its requests are not answered yet. */
  unanswered: number;
  /** It has asked for more without waiting for answers. */
  isOver?: boolean;
  /** So many of the next bytes belong to the same request for sure: they are read in one go. */
  bodyLeft: number;
  /** So many of its bytes are read. */
  read: number;
}
interface Exchange {
  request: IncomingMessage;
}

const connections = new WeakMap<Socket, Connection>();
/** Those of each network from which something is awaited; the first one has been silent for longest. */
const silent = new Map<string, Set<Socket>>();

/** The server listens at several addresses. These channels tell of what comes to each of them. */
const CHANNELS = {
  'net.server.socket': (message: unknown) => {
    const { socket } = message as { socket: Socket & { server?: unknown } };
    if (!(socket.server instanceof Server) || connections.has(socket)) return;
    connections.set(socket, { network: networkOf(socket.remoteAddress ?? ''), unanswered: 0, bodyLeft: 0, read: 0 });
    readInPieces(socket);
    fallSilent(socket);
    socket.once('close', () => {
      wake(socket);
    });
  },
  'http.server.request.start': (message: unknown) => {
    const { request } = message as Exchange;
    const { socket, headers } = request;
    const connection = connections.get(socket);
    if (!connection) return;
    if (headers['transfer-encoding']) refuseCrumbs(request);
    if (hasBody(headers)) request.once('end', () => connection.unanswered && wake(socket));
    else wake(socket);
    if (++connection.unanswered > MOST_UNANSWERED && !connection.isOver) {
      connection.isOver = true;
      // Many of them are closed one after the other, and others are answered in between.
      const turn = shareOf(NOBODY, connection.network).run(rest);
      void turn.then(() => socket.destroy());
    }
    connection.read = 0;
    connection.bodyLeft = Math.max(0, Number(headers['content-length'] ?? 0) - PIECE);
  },
  'http.server.response.finish': (message: unknown) => {
    const { socket } = (message as Exchange).request;
    const connection = connections.get(socket);
    if (connection && --connection.unanswered === 0) fallSilent(socket);
  },
};

function readInPieces(socket: Socket): void {
  const connection = connections.get(socket)!;
  // What arrives takes a shorter way past the stream until somebody listens to it.
  const listen = (): void => undefined;
  socket.on('data', listen).off('data', listen);
  const push = socket.push.bind(socket);
  socket.push = (chunk: Buffer | null) => {
    if (!chunk) return push(chunk);
    if (silent.get(connection.network)?.delete(socket)) fallSilent(socket);
    let wantsMore = true;
    for (let at = 0; at < chunk.length && !connection.isOver;) {
      const piece = chunk.subarray(
        at,
        at + Math.max(PIECE, connection.bodyLeft, Math.min(LONGEST_PIECE, Math.floor(connection.read * PART))),
      );
      at += piece.length;
      connection.read += piece.length;
      connection.bodyLeft = Math.max(0, connection.bodyLeft - piece.length);
      wantsMore = push(piece);
    }
    return wantsMore;
  };
}

/** A body may come in parts of any length, but thousands of letters that come one by one keep everybody waiting. */
function refuseCrumbs(request: IncomingMessage): void {
  const push = request.push.bind(request);
  let [count, length] = [0, 0];
  request.push = (part: Buffer | null, ...others) => {
    length += part?.length ?? 0;
    if (++count <= MOST_CRUMBS || length > CRUMB * count) return push(part, ...others);
    connections.get(request.socket)!.isOver = true;
    request.socket.destroy();
    return false;
  };
}

const hasBody = ({ 'content-length': length, 'transfer-encoding': encoding }: IncomingHttpHeaders): boolean =>
  encoding !== undefined || Number(length ?? 0) > 0;

function fallSilent(socket: Socket): void {
  const { network } = connections.get(socket) ?? {};
  if (network === undefined || socket.destroyed) return;
  const all = silent.get(network) ?? new Set();
  silent.set(network, all.add(socket));
  const [longest] = all;
  if (all.size > MOST_SILENT) longest?.destroy();
}

/** Nothing is awaited from there: its request is being answered, or somebody who is known listens there. */
export function wake(socket: Socket): void {
  const { network = '' } = connections.get(socket) ?? {};
  const all = silent.get(network);
  all?.delete(socket);
  if (!all?.size) silent.delete(network);
}

export function answerOneAtATime(app: FastifyInstance): void {
  for (const [name, hear] of Object.entries(CHANNELS)) subscribe(name, hear);
  app.addHook('onClose', () => {
    for (const [name, hear] of Object.entries(CHANNELS)) unsubscribe(name, hear);
  });
  // What follows is no request. It may be silent for long, once it is known who is there.
  app.server.on('upgrade', (_request, socket: Socket) => {
    Object.assign(connections.get(socket) ?? {}, { bodyLeft: Infinity });
  });
  app.addHook('onRequest', (request, reply, done) => {
    if (connections.get(request.socket)?.isOver) reply.hijack();
    else done();
  });
}
