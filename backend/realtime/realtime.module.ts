/** The connections by which the server reaches signed-in people, and they reach each other, in the channels of their tenant. */
import websocket, { type WebSocket } from '@fastify/websocket';
import { pushChannel } from '@contract/notifications';
import {
  type ChangesMessage,
  changesChannel,
  LIVE_VERSION,
  LONGEST_MESSAGE,
  MOST_ADDRESSED,
  type RealtimeMessage,
  type RealtimeReady,
  type RealtimeReceipt,
  type SocketEntrance,
} from '@contract/realtime';
import { serviceRoutes } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import { VISITS } from '@contract/waitlist';
import { keepSeen } from '../accounts/last-seen';
import type { ParamsOf } from '@contract/procedures';
import type { BackendModule, Caller } from '../backend';
import { every, forEach } from '../work/clocks';
import { TIMETABLE } from '../work/timetable';
import { takeDatabase } from '../work/disk-room';
import { currentUsage, type Usage, usageOf } from '../work/usage';
import { inTurns, type Work } from '../work/turns';
import type { LocalDatabase } from '../database/database';
import { received } from '../http/dates';
import { forbidden, invalid, Refusal } from '../http/errors';
import { hostOf } from '../media/addresses';
import { isObject } from '../query/paths';
import { entranceOf, usageAt } from '../sockets/socket-entrance';
import { noteFilesOf } from '../features/upkeep/deleted-files';
import { CustomerWords } from '../features/waitlist/customer-words';
import { openForReaders } from './archived-chats';
import { Channels, LAST_READ } from './channels';
import { bySocket, type Connection, Connections } from '../sockets/connections';
import { readingHistory } from './kept-words';
import { MessageQueue } from '../sockets/message-queue';
import { askToReload } from './other-versions';
import { servePolling } from './polling';
import { type Client, Rooms } from './rooms';
import { signed } from './senders';
import { sessionMark, tellOfSessions } from './session-marks';
import { SentMessages } from '../outbox/sent-messages';
import { UnreadCounts } from './unread-counts';

/** The most letters that a message has for all its channels: long ones go to a hundred and more. */
const LONGEST_TO_MANY = 8_000_000;
/** The longest message fits in, with the names of all its channels. A larger request closes the connection. */
const LARGEST_REQUEST_BYTES = 320 * 1024;
/** Browsers send a long message in a few parts. Each takes memory, however short it is. */
const MOST_PARTS = 100;
/** Customers need a few: those of their store, and their own. */
const [MOST_CHANNELS, MOST_OF_LINKS] = [2_500, 50];
const LONGEST_NAME = 200;
/** The longest state of a person, by all his clients together. Each change of it is sent to everybody who follows who is online. */
const LONGEST_STATE = 10_000;
/** The most messages that are taken back at once. */
const MOST_ERASED = 500;
/** So many of a reader's latest marks are compared. The one that is furthest on counts, also if it was not the last to arrive. */
const MARKS = 25;
/** Clients are asked for a sign of life this often, and are gone when they give none three times. */
const ASK_EVERY_MS = TIMETABLE.signsOfLife.every;
const MOST_UNANSWERED = 3;
/** A client that sends more signs of life than this between two pings is disconnected: it would keep others waiting. */
const MOST_SIGNS = 20;
/** When the backend ends, a client that does not answer its goodbye is waited for no longer than this. */
const LONGEST_GOODBYE_MS = 1000;

const SESSION_ENDED = 4401;
/** The code with which browsers say that a page was closed or loads anew. */
const PAGE_CLOSED = 1001;
/** The collections of links that open some channels: those of stores and of visits. */
const WITH_QUEUE = ['locations', VISITS];

export interface Member extends Client {
  caller: Caller;
  connection: Connection;
  usage: Usage;
  token: string;
  /** Whether his page was opened with a build that speaks another version. It gets nothing, and is not understood. */
  isOther: boolean;
  unanswered: number;
  /** How many signs of life he has given since he was last asked for one. */
  signs: number;
  received: MessageQueue;
}

/** Who comes in, and from where. */
export interface Guest {
  caller: Caller;
  usage: Usage;
  entrance: SocketEntrance;
  host: string;
}

const mayConnect = ({ link }: Caller): boolean => !link || WITH_QUEUE.includes(link.collectionName);

export const realtimeModule = (database: LocalDatabase): BackendModule => ({
  name: 'realtime',
  async start(backend) {
    const { messages } = database;
    const rooms = new Rooms();
    const members = new Set<Member>();
    const connections = new Connections();
    const sent = new SentMessages();
    const unread = new UnreadCounts(messages);
    const isThere = (tenantId: string, channel: string, userId: string) => rooms.find(tenantId, channel)?.has(userId) ?? false;
    const customerWords = new CustomerWords(backend, database, isThere);
    const leaveIfClosed = (client: Client, channel: string) => {
      if (!channels.mayJoin(channel, client.caller)) client.rooms.get(channel)?.leave(client);
    };
    const channels = new Channels(database, (tenantId, channel) => {
      for (const client of [...(rooms.find(tenantId, channel)?.clients.keys() ?? [])]) leaveIfClosed(client, channel);
    });

    const pass = (tenantId: string, { channel, message, timetoken }: RealtimeMessage) => {
      rooms.find(tenantId, channel)?.send(JSON.stringify({ channel, message, timetoken } satisfies RealtimeMessage));
    };
    const send = async (caller: Caller, channel: string, message: unknown, ref?: string): Promise<string> => {
      const { tenantId, userId } = caller;
      const isKept = channels.isKept(channel);
      const id = ref && isKept ? `${userId} ${ref}` : undefined;
      const first = id && messages.tokenOf(tenantId, channel, id);
      if (first) return first;
      const newest = channel.startsWith(LAST_READ) && messages.latest(tenantId, channel);
      // Another client of the same reader has read further while this mark was on its way.
      if (newest && isBefore(markOf(message), markOf(newest.message))) return newest.timetoken;
      // Nothing is awaited here, so that messages which arrive together keep their order.
      openForReaders(database, caller, channel, message).catch((error: unknown) => {
        backend.app.log.error(error);
      });
      const timetoken = messages.nextToken();
      if (isKept) await messages.append(tenantId, channel, { message, timetoken }, id);
      if (channels.isForStaff(channel)) backend.realtime.tell(tenantId, channel, ({ link }) => (link ? undefined : message));
      else pass(tenantId, { channel, message, timetoken });
      customerWords.tell(caller, channel).catch((error: unknown) => {
        backend.app.log.error(error);
      });
      return timetoken;
    };
    /** The sender. Customers of a store have no account, but a name in the record that their link opens. */
    const personOf = ({ userId, link }: Caller): EntityBase | undefined =>
      link
        ? { _id: userId, username: database.collection(link.collectionName).get(link.id)?.['name'] }
        : database.collection('user').get(userId);
    /** Sends the message to all these channels or to none; resolves with the time of the first one. */
    const publish = async (caller: Caller, names: string[], message: unknown, ref?: string): Promise<string> => {
      if (caller.link && names.length > 1) throw forbidden('Customers write in one channel at a time');
      if (!names.every((channel) => channels.mayWriteIn(channel, caller))) throw forbidden('Others write in this channel');
      const { length } = JSON.stringify(message ?? null);
      if (length > LONGEST_MESSAGE || length * names.length > LONGEST_TO_MANY) throw invalid('This message is too long');
      const isOwn = isObject(message) && isObject(message['payload']) && message['payload']['_id'] === caller.userId;
      if (!isOwn && names.some((channel) => channels.isForStaff(channel))) throw forbidden('This message names another sender');
      const user = personOf(caller);
      const colleague = (userId: string): EntityBase | undefined => {
        const person = database.collection('user').get(userId);
        return person?._tenantRef === caller.tenantId ? person : undefined;
      };
      const texts = names.map((channel) => {
        const text = signed(message, user, colleague, channels.senderFieldOf(channel));
        return { channel, text: channels.checked(channel, text, caller.userId) };
      });
      const kept = names.filter((channel) => channels.isKept(channel)).length;
      takeDatabase(backend.settings, kept * length, 0, caller.link && usageOf(caller));
      const listeners = names.reduce((sum, name) => sum + (rooms.find(caller.tenantId, name)?.clients.size ?? 0), 0);
      currentUsage().say(length, names.length + kept + listeners);
      const id = queueIdOf(message) ?? ref;
      const sendAll = async () => {
        const tokens = await Promise.all(texts.map(({ channel, text }) => send(caller, channel, text, id)));
        return tokens[0] as string;
      };
      return id ? sent.once(`${caller.tenantId} ${caller.userId}`, [id, ...names], sendAll) : sendAll();
    };

    function* counting(caller: Caller, { chats, read = {} }: ParamsOf<'realtimeUnread'>): Work<Record<string, number>> {
      const counts = new Map<string, number>();
      for (const chat of new Set(chats)) {
        yield;
        if (!channels.mayJoin(chat, caller)) continue;
        const own = Object.hasOwn(read, chat) ? String(read[chat] ?? '0') : '0';
        const marks = messages.read(caller.tenantId, `${LAST_READ}${chat}_${caller.userId}`, { count: MARKS });
        const lastRead = marks
          .map(({ message }) => markOf(message))
          .reduce((latest, mark) => (isBefore(latest, mark) ? mark : latest), own);
        counts.set(chat, yield* unread.of(caller, chat, lastRead));
      }
      return Object.fromEntries(counts);
    }

    backend.realtime = {
      publish: (tenantId, channel, message) => {
        pass(tenantId, { channel, message, timetoken: messages.nextToken() });
      },
      tell: (tenantId, channel, messageFor) => {
        const room = rooms.find(tenantId, channel);
        const timetoken = messages.nextToken();
        const clients = new Map<unknown, Client[]>();
        for (const client of room?.clients.keys() ?? []) {
          const message = messageFor(client.caller);
          if (message === undefined) continue;
          const same = clients.get(message) ?? [];
          clients.set(message, same);
          same.push(client);
        }
        for (const [message, all] of clients)
          room?.send(JSON.stringify({ channel, message, timetoken } satisfies RealtimeMessage), all);
      },
      history: (caller, request) => inTurns(readingHistory(messages, channels, caller, request)),
      unread: (caller, request) => inTurns(counting(caller, request)),
      erase: async (caller, channel, timetokens) => {
        if (timetokens.length > MOST_ERASED) throw invalid('These are too many messages');
        if (!channels.mayJoin(channel, caller) || !channels.mayWriteIn(channel, caller)) {
          throw forbidden('Others write in this channel');
        }
        const { tenantId } = caller;
        const said = timetokens
          .map((timetoken) => messages.get(tenantId, channel, timetoken))
          .filter((message) => message !== undefined);
        if (!said.every((message) => channels.mayErase(channel, caller, message))) throw forbidden('Others have said this');
        await messages.delete(tenantId, channel, timetokens);
        unread.forget(tenantId, channel);
        noteFilesOf(backend, tenantId, said).catch((error: unknown) => {
          backend.app.log.error(error);
        });
      },
      present: (caller, channel) => {
        if (!channels.mayJoin(channel, caller)) throw forbidden('This channel belongs to somebody else');
        return rooms.find(caller.tenantId, channel)?.present() ?? {};
      },
    };

    tellOfSessions(backend);

    /** Does what a client asks for. */
    const act = async (member: Member, request: Record<string, unknown>): Promise<string | undefined> => {
      const { join, leave, state, publish: target, message, presence, value, ref } = request;
      if (target !== undefined) return publish(member.caller, namesIn(target), message, idOf(ref));
      const [channel = ''] = namesIn(join ?? leave ?? state);
      if (leave !== undefined) {
        member.rooms.get(channel)?.leave(member);
      } else if (state !== undefined) {
        const room = member.rooms.get(channel);
        const { length } = JSON.stringify([value, ...(room?.statesBeside(member) ?? [])]);
        if (length > LONGEST_STATE) throw invalid('This says too much of somebody');
        member.usage.say(length, room?.clients.size ?? 0);
        if (isObject(value)) room?.setState(member, value);
      } else if (members.has(member)) {
        // Somebody who has left meanwhile would stay in the room for ever.
        if (!channels.mayJoin(channel, member.caller)) throw invalid('This channel belongs to somebody else');
        if (member.rooms.size >= (member.caller.link ? MOST_OF_LINKS : MOST_CHANNELS))
          throw invalid('These are too many channels');
        // Who waits in a store's line is only for the store to know, not for other customers.
        rooms.enter(member, channel, presence === true && !(member.caller.link && channels.isForStaff(channel)));
        if (channel === changesChannel(member.caller.userId)) {
          const message: ChangesMessage = { session: sessionMark(backend, member.caller) };
          member.send(JSON.stringify({ channel, message, timetoken: messages.nextToken() } satisfies RealtimeMessage));
        }
      }
      return undefined;
    };
    const answer = async (member: Member, text: string): Promise<void> => {
      const request = parse(text);
      const { ref, ping } = request ?? {};
      member.unanswered = 0;
      if (ping) {
        member.send('{"pong":true}');
        return;
      }
      if (member.isOther) {
        if (request?.['publish']) askToReload(backend, member);
        return;
      }
      const reply = (part: object) => {
        member.send(JSON.stringify(typeof ref === 'string' ? ({ ref, ...part } satisfies RealtimeReceipt) : part));
      };
      try {
        if (!request) throw invalid('This is no JSON');
        // Checked like any other request, but not changed: a message that looks like a date stays a text.
        received(request);
        const timetoken = await act(member, request);
        if (typeof ref === 'string') reply({ timetoken });
      } catch (error) {
        if (!(error instanceof Refusal)) backend.app.log.error(error);
        const { name, message } = error instanceof Refusal ? error : { name: 'Error', message: 'The message was not kept' };
        reply({ error: { name, message } });
      }
    };

    /** Lets a client in, whichever way it is reached. */
    const welcome = (connection: Connection, { caller, usage, entrance, host }: Guest): Member => {
      const { token, version = 1 } = entrance;
      const send = connections.add(connection, usage);
      const isOther = version !== LIVE_VERSION;
      const member: Member = {
        connection,
        caller,
        usage,
        token,
        isOther,
        rooms: new Map(),
        host,
        unanswered: 0,
        signs: 0,
        received: new MessageQueue(backend, connection, usage, (text) => answer(member, text)),
        send,
      };
      members.add(member);
      if (!caller.link && !isOther) rooms.enter(member, pushChannel(caller.userId));
      send(JSON.stringify({ ready: true, version: LIVE_VERSION, time: Date.now() } satisfies RealtimeReady));
      if (isOther) askToReload(backend, member);
      keepSeen(database, caller).catch((error: unknown) => {
        backend.app.log.error(error);
      });
      return member;
    };
    const leave = (member: Member, reason: 'leave' | 'timeout') => {
      members.delete(member);
      member.received.forget();
      connections.remove(member.connection, member.usage);
      for (const room of [...member.rooms.values()]) room.leave(member, reason);
    };

    const options = {
      maxPayload: LARGEST_REQUEST_BYTES,
      maxFragments: MOST_PARTS,
      closeTimeout: LONGEST_GOODBYE_MS,
      // Whoever sends thousands of frames at once has them read one after the other, and others are answered in between.
      allowSynchronousEvents: false,
    };
    // A proxy that shuts down closes sockets with codes that are not allowed. That is no error of this server, and is not logged.
    const errorHandler = (error: Error & { code?: string }, socket: WebSocket) => {
      if (!error.code?.startsWith('WS_ERR_')) backend.app.log.error(error);
      socket.terminate();
    };
    await backend.app.register(websocket, { options, errorHandler });
    backend.app.get(`/${serviceRoutes.realtime.path}`, { websocket: true }, async (socket, request) => {
      const entrance = await entranceOf(socket, request);
      const caller = await backend.accounts.callerOfToken(entrance.token);
      const usage = caller && usageAt(request, caller);
      await usage?.mayTalk();
      if (socket.readyState !== socket.OPEN) return;
      if (!usage || !mayConnect(caller)) {
        socket.close(SESSION_ENDED, 'LOGOUT');
        return;
      }
      const member = welcome(bySocket(socket), { caller, usage, entrance, host: hostOf(request) });
      socket.on('message', (data: Buffer) => {
        member.received.add(data.toString());
      });
      socket.on('pong', () => {
        member.unanswered = 0;
        if (++member.signs > MOST_SIGNS) socket.terminate();
      });
      socket.on('close', (code: number) => {
        leave(member, code === PAGE_CLOSED ? 'leave' : 'timeout');
      });
    });
    const limits = {
      askEveryMs: ASK_EVERY_MS,
      patienceMs: (MOST_UNANSWERED - 1) * ASK_EVERY_MS,
      largestRequest: LARGEST_REQUEST_BYTES,
    };
    await servePolling(backend, { mayConnect, welcome, leave }, limits);

    const askForLife = (member: Member) => {
      if (member.unanswered >= MOST_UNANSWERED) member.connection.terminate();
      else member.connection.ping();
      member.unanswered++;
      member.signs = 0;
    };
    /** Sessions end, and people lose the roles, groups and records that opened a channel to them. */
    const checkRights = async (member: Member) => {
      const caller = await backend.accounts.callerOfToken(member.token);
      if (caller) {
        member.caller = caller;
        for (const channel of [...member.rooms.keys()]) leaveIfClosed(member, channel);
        await keepSeen(database, caller);
      } else {
        member.connection.close(SESSION_ENDED, 'LOGOUT');
      }
    };
    every(backend, 'signsOfLife', () => forEach(backend, members, askForLife));
    every(backend, 'rights', () => forEach(backend, [...members], checkRights));
    backend.app.addHook('onClose', () => {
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

function namesIn(target: unknown): string[] {
  const names: unknown[] = Array.isArray(target) ? target : [target];
  const isName = (name: unknown): name is string => typeof name === 'string' && name !== '' && name.length <= LONGEST_NAME;
  if (!names.length || !names.every(isName)) throw invalid('The name of a channel is missing');
  if (names.length > MOST_ADDRESSED) throw invalid('These are too many channels');
  return [...new Set(names)];
}

/** How far somebody has read, as the time of a message. */
const markOf = (mark: unknown): string => String(isObject(mark) ? mark['message'] : mark);

const isBefore = (one: string, other: string): boolean =>
  one.length < other.length || (one.length === other.length && one < other);

const idOf = (value: unknown): string | undefined =>
  typeof value === 'string' && value !== '' && value.length <= LONGEST_NAME ? value : undefined;

/** The id that a chat gives a message before its first try, so that a repeated one is known. */
function queueIdOf(message: unknown): string | undefined {
  const options = isObject(message) ? message['options'] : undefined;
  return isObject(options) ? idOf(options['queueId']) : undefined;
}
