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
import { Arrivals } from './arrivals';
import { networkOf } from './network-of';
import { NOBODY } from './serve';

/** From one network, and from all together. */
const [MOST_SILENT, MOST_OF_ALL] = [2_000, 8_000];
/** A client may know the whole answer, and ask for the next thing, a moment before the end of the first is noted here. */
const MOST_UNANSWERED = 3;

interface Connection {
  network: string;
  /** How many of its requests are not answered yet. */
  unanswered: number;
  arrivals: Arrivals;
}
interface Exchange {
  request: IncomingMessage;
}

const connections = new WeakMap<Socket, Connection>();
/** Those of each network from which something is awaited; the first one has been silent for longest. */
const silent = new Map<string, Set<Socket>>();
let count = 0;

/** The server listens at several addresses. These channels tell of what comes to each of them. */
const CHANNELS = {
  'net.server.socket': (message: unknown) => {
    const { socket } = message as { socket: Socket & { server?: unknown } };
    if (socket.server instanceof Server) comeIn(socket);
  },
  'http.server.request.start': (message: unknown) => {
    const { request } = message as Exchange;
    const { socket, headers } = request;
    const connection = connections.get(socket);
    if (!connection) return;
    if (hasBody(headers)) request.once('end', () => connection.unanswered && wake(socket));
    else wake(socket);
    const { arrivals } = connection;
    // A form may have thousands of parts.
    arrivals.begin(headers['content-type']?.includes('multipart') ? 0 : Number(headers['content-length'] ?? 0));
    if (++connection.unanswered > MOST_UNANSWERED && !arrivals.isOver) {
      arrivals.isOver = true;
      // Many of them are closed one after the other, and others are answered in between.
      const turn = shareOf(NOBODY, connection.network).run(rest);
      void turn.then(() => socket.destroy());
    }
  },
  'http.server.response.finish': (message: unknown) => {
    const { socket } = (message as Exchange).request;
    const connection = connections.get(socket);
    if (!connection || --connection.unanswered) return;
    connection.arrivals.speaker = undefined;
    fallSilent(socket);
  },
};

function comeIn(socket: Socket): void {
  if (connections.has(socket)) return;
  const network = networkOf(socket.remoteAddress ?? '');
  const arrivals = new Arrivals(socket, () => givesSign(socket));
  connections.set(socket, { network, unanswered: 0, arrivals });
  fallSilent(socket);
  socket.once('close', () => {
    wake(socket);
  });
}

const hasBody = ({ 'content-length': length, 'transfer-encoding': encoding }: IncomingHttpHeaders): boolean =>
  encoding !== undefined || Number(length ?? 0) > 0;

function fallSilent(socket: Socket): void {
  const { network } = connections.get(socket) ?? {};
  if (network === undefined || socket.destroyed) return;
  wake(socket);
  const own = silent.get(network) ?? new Set();
  silent.set(network, own.add(socket));
  if (++count <= MOST_OF_ALL && own.size <= MOST_SILENT) return;
  const [longest] = count > MOST_OF_ALL ? [...silent.values()].reduce((most, all) => (all.size > most.size ? all : most)) : own;
  longest?.destroy();
}

/** Something comes from there, or is read there. */
export function givesSign(socket: Socket): void {
  const { network = '' } = connections.get(socket) ?? {};
  if (silent.get(network)?.has(socket)) fallSilent(socket);
}

/** Nothing is awaited from there: its request is being answered, or somebody who is known listens there. */
export function wake(socket: Socket): void {
  const { network = '' } = connections.get(socket) ?? {};
  const all = silent.get(network);
  if (all?.delete(socket)) count--;
  if (!all?.size) silent.delete(network);
}

export function answerOneAtATime(app: FastifyInstance): void {
  for (const [name, hear] of Object.entries(CHANNELS)) subscribe(name, hear);
  app.addHook('onClose', () => {
    for (const [name, hear] of Object.entries(CHANNELS)) unsubscribe(name, hear);
  });
  app.server.on('connection', comeIn);
  app.addHook('onRequest', (request, reply, done) => {
    if (connections.get(request.socket)?.arrivals.isOver) reply.hijack();
    else done();
  });
  // From here on, whoever has asked is waited for: he has to read his answer.
  app.addHook('onSend', (request, _reply, _payload, done) => {
    fallSilent(request.socket);
    done();
  });
}
