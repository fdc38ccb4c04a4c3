/** The socket on which the server reaches signed-in people, and they each other, by channels of their tenant. */
import websocket, { type WebSocket } from '@fastify/websocket';
import { pushChannel, type RealtimeMessage, type RealtimeReady } from '@contract/notifications';
import { serviceRoutes } from '@contract/routes';
import type { Backend, BackendModule, Caller } from '../backend';
import { hostOf, withHost } from '../media/addresses';

const LARGEST_MESSAGE_BYTES = 64 * 1024;
const MOST_CHANNELS = 200;
const LONGEST_NAME = 200;
/** How often silent connections and ended sessions are found. */
const CHECK_EVERY_MS = 30_000;
const SESSION_ENDED = 4401;

/** Channels named after the user who alone hears them, and who else than the server writes there. */
const PERSONAL: [start: string, writers: 'nobody' | 'owner' | 'everybody'][] = [
  [pushChannel(''), 'nobody'],
  ['feeds_', 'nobody'],
  ['notification_chat_', 'everybody'],
  ['{MULTI_SYNC_', 'owner'],
];

interface Member {
  socket: WebSocket;
  caller: Caller;
  token: string;
  channels: Set<string>;
  /** Under which address the member reached the backend. */
  host: string;
  isAlive: boolean;
}

export const realtimeModule: BackendModule = {
  name: 'realtime',
  async start(backend) {
    const members = new Set<Member>();
    const publish = (tenantId: string, channel: string, message: unknown) => {
      const text = JSON.stringify({ channel, message } satisfies RealtimeMessage);
      for (const member of members) {
        if (member.caller.tenantId === tenantId && member.channels.has(channel)) member.socket.send(withHost(text, member.host));
      }
    };
    backend.realtime = { publish };

    await backend.app.register(websocket, { options: { maxPayload: LARGEST_MESSAGE_BYTES } });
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
        const channels = new Set([pushChannel(caller.userId)]);
        const member: Member = { socket, caller, token, channels, host: hostOf(request), isAlive: true };
        const act = (text: string) => {
          const problem = answer(member, text, publish);
          if (problem) socket.send(JSON.stringify({ error: { name: 'ValidationError', message: problem } }));
        };
        members.add(member);
        socket.off('message', keep);
        early.forEach(act);
        socket.send(JSON.stringify({ ready: true } satisfies RealtimeReady));
        socket.on('message', (data: Buffer) => {
          act(data.toString());
        });
        socket.on('pong', () => (member.isAlive = true));
        socket.on('close', () => members.delete(member));
      },
    );

    const clock = setInterval(() => void checkMembers(backend, members), CHECK_EVERY_MS);
    backend.app.addHook('onClose', () => {
      clearInterval(clock);
    });
  },
};

/** Does what a member asks for, or says why not. */
function answer({ caller, channels }: Member, text: string, publish: Backend['realtime']['publish']): string | undefined {
  let request: Record<'join' | 'leave' | 'publish' | 'message', unknown> | null;
  try {
    request = JSON.parse(text) as typeof request;
  } catch {
    return 'This is no JSON';
  }
  const { join, leave, publish: target, message } = request ?? {};
  const channel = join ?? leave ?? target;
  if (typeof channel !== 'string' || !channel || channel.length > LONGEST_NAME) return 'The name of a channel is missing';
  const [start = '', writers = 'everybody'] = PERSONAL.find(([beginning]) => channel.startsWith(beginning)) ?? [];
  const isOwn = !start || channel === start + caller.userId;
  if (leave !== undefined) {
    channels.delete(channel);
  } else if (join !== undefined) {
    if (!isOwn) return 'This channel belongs to somebody else';
    if (channels.size >= MOST_CHANNELS) return 'These are too many channels';
    channels.add(channel);
  } else {
    if (writers === 'nobody' || (writers === 'owner' && !isOwn)) return 'Others write in this channel';
    publish(caller.tenantId, channel, message);
  }
  return undefined;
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
