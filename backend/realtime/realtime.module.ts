/** The socket on which the server reaches signed-in people, and they each other, by channels of their tenant. */
import websocket, { type WebSocket } from '@fastify/websocket';
import { pushChannel } from '@contract/notifications';
import type { RealtimeMessage, RealtimeReady, RealtimeReceipt } from '@contract/realtime';
import { serviceRoutes } from '@contract/routes';
import type { Backend, BackendModule, Caller } from '../backend';
import type { LocalDatabase } from '../database/database';
import { forbidden, invalid, Refusal } from '../errors';
import { hostOf } from '../media/addresses';
import { isObject } from '../query/paths';
import { Channels } from './channels';
import { type Client, Rooms } from './rooms';

/** More closes the connection. */
const LARGEST_REQUEST_BYTES = 1024 * 1024;
const LONGEST_MESSAGE = 64 * 1024;
const MOST_CHANNELS = 1_000;
const LONGEST_NAME = 200;
const MOST_IN_HISTORY = 100;
/** So many messages back a repeated one is recognised: its first answer was lost. */
const REPEATED_WITHIN = 25;
/** How often silent connections and ended sessions are found. */
const CHECK_EVERY_MS = 30_000;
const SESSION_ENDED = 4401;

interface Member extends Client {
  socket: WebSocket;
  token: string;
  isAlive: boolean;
}

export const realtimeModule = (database: LocalDatabase): BackendModule => ({
  name: 'realtime',
  async start(backend) {
    const { messages } = database;
    const rooms = new Rooms();
    const members = new Set<Member>();
    const channels = new Channels(database, (tenantId, channel) => {
      const clients = [...(rooms.find(tenantId, channel)?.clients.keys() ?? [])];
      for (const client of clients) if (!channels.mayJoin(channel, client.caller)) client.rooms.get(channel)?.leave(client);
    });

    const pass = (tenantId: string, { channel, message, timetoken }: RealtimeMessage) => {
      rooms.find(tenantId, channel)?.send(JSON.stringify({ channel, message, timetoken } satisfies RealtimeMessage));
    };
    const publish = async (caller: Caller, channel: string, message: unknown): Promise<string> => {
      if (!channels.mayWriteIn(channel, caller)) throw forbidden('Others write in this channel');
      checkMessage(message, caller);
      const { tenantId } = caller;
      const keeps = channels.keptIn(channel);
      if (keeps) {
        const queueId = queueIdOf(message);
        const latest = queueId ? messages.read(tenantId, channel, { count: REPEATED_WITHIN }) : [];
        const first = latest.find((kept) => queueIdOf(kept.message) === queueId);
        if (first) return first.timetoken;
      }
      const timetoken = messages.nextToken();
      if (keeps) await messages.append(tenantId, channel, { message, timetoken }, keeps === 'newest');
      pass(tenantId, { channel, message, timetoken });
      return timetoken;
    };

    backend.realtime = {
      publish: (tenantId, channel, message) => {
        pass(tenantId, { channel, message, timetoken: messages.nextToken() });
      },
      history: (caller, { channels: names, count = MOST_IN_HISTORY, ...range }) => {
        const open = names.filter((name) => channels.mayJoin(name, caller));
        // Whoever has just left one of many chats still reads the others.
        if (names.length && !open.length) throw forbidden('This channel belongs to somebody else');
        const limit = Math.min(Math.max(Math.trunc(count), 0), MOST_IN_HISTORY);
        return Object.fromEntries(open.map((name) => [name, messages.read(caller.tenantId, name, { ...range, count: limit })]));
      },
      erase: async (caller, channel, timetokens) => {
        if (!channels.mayJoin(channel, caller) || !channels.mayWriteIn(channel, caller)) {
          throw forbidden('Others write in this channel');
        }
        await messages.delete(caller.tenantId, channel, timetokens);
      },
      present: (caller, channel) => {
        if (!channels.mayJoin(channel, caller)) throw forbidden('This channel belongs to somebody else');
        return rooms.find(caller.tenantId, channel)?.present() ?? {};
      },
    };

    /** Does what a member asks for. */
    const act = async (member: Member, request: Record<string, unknown>): Promise<string | undefined> => {
      const { join, leave, state, publish: target, message, presence, value } = request;
      const channel = join ?? leave ?? state ?? target;
      if (typeof channel !== 'string' || !channel || channel.length > LONGEST_NAME) {
        throw invalid('The name of a channel is missing');
      }
      if (leave !== undefined) {
        member.rooms.get(channel)?.leave(member);
      } else if (state !== undefined) {
        if (isObject(value)) member.rooms.get(channel)?.setState(member, value);
      } else if (target !== undefined) {
        return publish(member.caller, channel, message);
      } else {
        if (!channels.mayJoin(channel, member.caller)) throw invalid('This channel belongs to somebody else');
        if (member.rooms.size >= MOST_CHANNELS) throw invalid('These are too many channels');
        rooms.enter(member, channel, presence === true);
      }
      return undefined;
    };
    const answer = async (member: Member, text: string): Promise<void> => {
      const request = parse(text);
      const { ref } = request ?? {};
      const reply = (part: object) => {
        member.send(JSON.stringify(typeof ref === 'string' ? ({ ref, ...part } satisfies RealtimeReceipt) : part));
      };
      try {
        if (!request) throw invalid('This is no JSON');
        const timetoken = await act(member, request);
        if (typeof ref === 'string') reply({ timetoken });
      } catch (error) {
        if (!(error instanceof Refusal)) backend.app.log.error(error);
        const { name, message } = error instanceof Refusal ? error : { name: 'Error', message: 'The message was not kept' };
        reply({ error: { name, message } });
      }
    };

    await backend.app.register(websocket, { options: { maxPayload: LARGEST_REQUEST_BYTES } });
    backend.app.get<{ Querystring: { token?: string } }>(
      `/${serviceRoutes.realtime.path}`,
      { websocket: true },
      async (socket, request) => {
        const { token = '' } = request.query;
        // What arrives while the token is being read must not get lost.
        const early: string[] = [];
        const keep = (data: Buffer) => early.push(data.toString());
        socket.on('message', keep);
        const caller = await backend.accounts.callerOfToken(token);
        if (socket.readyState !== socket.OPEN) return;
        if (!caller || caller.link) {
          socket.close(SESSION_ENDED, 'LOGOUT');
          return;
        }
        const send = (text: string) => {
          socket.send(text);
        };
        const member: Member = { socket, caller, token, rooms: new Map(), host: hostOf(request), isAlive: true, send };
        members.add(member);
        rooms.enter(member, pushChannel(caller.userId));
        socket.off('message', keep);
        for (const text of early) void answer(member, text);
        send(JSON.stringify({ ready: true, time: Date.now() } satisfies RealtimeReady));
        socket.on('message', (data: Buffer) => void answer(member, data.toString()));
        socket.on('pong', () => (member.isAlive = true));
        socket.on('close', () => {
          members.delete(member);
          for (const room of [...member.rooms.values()]) room.leave(member, true);
        });
      },
    );

    const clock = setInterval(() => void checkMembers(backend, members), CHECK_EVERY_MS);
    backend.app.addHook('onClose', () => {
      clearInterval(clock);
      channels.stop();
      rooms.stop();
    });
  },
});

function parse(text: string): Record<string, unknown> | undefined {
  try {
    const request: unknown = JSON.parse(text);
    return isObject(request) ? request : {};
  } catch {
    return undefined;
  }
}

/** Nobody writes under another name. */
function checkMessage(message: unknown, caller: Caller): void {
  if (JSON.stringify(message ?? null).length > LONGEST_MESSAGE) throw invalid('This message is too long');
  const parts = isObject(message) ? [message, message['params']] : [];
  if (parts.some((part) => isObject(part) && !['', undefined, null, caller.userId].includes(part['sender_id'] as string))) {
    throw forbidden('This message names another sender');
  }
}

/** Names a message from its first try on. */
function queueIdOf(message: unknown): unknown {
  const options = isObject(message) ? message['options'] : undefined;
  return isObject(options) ? options['queueId'] : undefined;
}

async function checkMembers({ accounts }: Backend, members: Set<Member>): Promise<void> {
  for (const member of members) {
    if (!member.isAlive) {
      member.socket.terminate();
      continue;
    }
    member.isAlive = false;
    member.socket.ping();
    if (!(await accounts.callerOfToken(member.token))) member.socket.close(SESSION_ENDED, 'LOGOUT');
  }
}
