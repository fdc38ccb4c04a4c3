/** Long polling, for clients whose network allows no web sockets. It follows the protocol of engine.io. */
import { serviceRoutes } from '@contract/routes';
import { Server } from 'engine.io';
import type { FastifyReply, FastifyRequest } from 'fastify';
import type { IncomingMessage } from 'node:http';
import type { Backend, Caller } from '../backend';
import { gone, Refusal } from '../http/errors';
import { hostOf } from '../media/addresses';
import { tokenOf, untilAnswered, waitWithOthers } from '../http/serve';
import type { Connection } from '../sockets/connections';
import { usageOf } from '../work/usage';
import { rest } from '../work/turns';
import type { Guest, Member } from './realtime.module';

/** The largest request of a customer with a link: the longest message fits in. Thousands of empty ones would keep everybody waiting. */
const LARGEST_OF_LINKS = 200_000;
/** The most messages in one request. A client that connects again joins all its channels at once. */
const MOST_PACKETS = 5_000;
const SEPARATOR = '\x1e';
/** In bytes: shorter requests, such as signs of life, never wait for memory. */
const SHORT = 1_000;

interface Members {
  mayConnect(caller: Caller): boolean;
  welcome(connection: Connection, guest: Guest): Member;
  leave(member: Member, reason: 'timeout'): void;
}

interface Limits {
  askEveryMs: number;
  patienceMs: number;
  largestRequest: number;
}

export async function servePolling(
  backend: Backend,
  { mayConnect, welcome, leave }: Members,
  { askEveryMs, patienceMs, largestRequest }: Limits,
): Promise<void> {
  const engine = new Server({
    transports: ['polling'],
    pingInterval: askEveryMs,
    pingTimeout: patienceMs,
    maxHttpBufferSize: largestRequest,
  });
  const guests = new WeakMap<IncomingMessage, Guest>();
  /** Who is there, by the id of each connection. */
  const connections = new Map<string, Member>();

  engine.on('connection', (socket) => {
    const guest = guests.get(socket.request);
    if (!guest) return void socket.close(true);
    let waiting = 0;
    const connection: Connection = {
      send: (text) => {
        waiting += text.length;
        socket.send(text, {}, () => (waiting -= text.length));
      },
      waiting: () => waiting,
      // It asks for signs of life by itself.
      ping: () => (member.unanswered = 0),
      close: () => socket.close(),
      terminate: () => socket.close(true),
    };
    const transport = socket.transport as unknown as { onData(text: string): void };
    const read = transport.onData.bind(transport);
    transport.onData = (text) => {
      if (text.split(SEPARATOR, MOST_PACKETS).length < MOST_PACKETS) read(text);
      else socket.close(true);
    };
    const member = welcome(connection, guest);
    connections.set(socket.id, member);
    socket.on('message', (text?: string | Buffer) => {
      member.received.add(String(text));
    });
    socket.on('close', () => {
      connections.delete(socket.id);
      leave(member, 'timeout');
    });
  });

  const answer = async (request: FastifyRequest, reply: FastifyReply): Promise<void> => {
    const token = tokenOf(request) ?? '';
    // The address names the connection, and stands in the logs of proxies: it opens nothing to others. Read as engine.io reads it.
    const { sid, version } = Object.fromEntries(new URL(request.url, 'http://localhost').searchParams);
    if (sid) {
      const member = connections.get(sid);
      if (member?.token !== token) {
        await waitWithOthers(request, reply);
        throw gone();
      }
      await member.usage.run(rest);
      const { 'content-length': told, 'transfer-encoding': coding } = request.headers;
      const size = Number(told ?? (coding ? Infinity : 0));
      if (size > (member.caller.link ? LARGEST_OF_LINKS : largestRequest))
        throw new Refusal(413, 'PayloadTooLarge', 'This is too much at once');
      const { memory } = member.usage;
      // A client that polls can't be paused. Instead, its next request is read when earlier ones have left enough memory.
      const giveBack = size > SHORT ? await memory.take(size) : memory.add(size);
      untilAnswered(reply, giveBack);
    } else {
      await waitWithOthers(request, reply);
      const caller = await backend.accounts.callerOfToken(token);
      if (!caller || !mayConnect(caller)) throw new Refusal(401, 'LOGOUT', 'This session does not open the channels');
      const entrance = { token, ...(version && { version: Number(version) }) };
      const usage = usageOf(caller, request.ip);
      await usage.mayTalk();
      guests.set(request.raw, { caller, usage, entrance, host: hostOf(request) });
    }
    for (const [name, value] of Object.entries(reply.getHeaders())) if (value !== undefined) reply.raw.setHeader(name, value);
    reply.hijack();
    engine.handleRequest(request.raw as Parameters<typeof engine.handleRequest>[0], reply.raw);
  };
  await backend.app.register((scope, _options, done) => {
    // It reads the bodies itself.
    scope.removeAllContentTypeParsers();
    scope.addContentTypeParser('*', (_request, _body, taken) => {
      taken(null);
    });
    scope.route({ method: ['GET', 'POST'], url: `/${serviceRoutes.realtimePolling.path}`, handler: answer });
    done();
  });
  backend.app.addHook('preClose', (done) => {
    engine.close();
    done();
  });
}
