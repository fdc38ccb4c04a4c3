/** The form of messages. Listeners take a message as it comes, and a chat keeps it for everybody who opens it later. */
import type { Kind } from '@contract/takes';
import { invalid } from '../http/errors';
import { isObject } from '../query/paths';
import { checkField } from '../http/shapes';

/** A shape in brackets is that of each record in a list. */
export type Shape = { [field: string]: Kind | `${Kind}?` | Shape | [Shape] };

const PERSON = { _id: 'text?', firstName: 'text?', lastName: 'text?', username: 'text?' } as const;

const OPTIONS: Shape = {
  queueId: 'text?',
  duration: 'number?',
  conferenceId: 'text?',
  chat: 'text?',
  dimensionData: 'record?',
  user: PERSON,
  users: 'records?',
  floatingAnimationParams: { icon: 'text?' },
  notificationParams: {
    notificationType: 'text?',
    notificationAvatar: PERSON,
    notificationTranslation: { key: 'text?', keyParams: 'record?' },
  },
};

/** A message in a chat. */
export const SAID: Shape = {
  message: 'text?',
  type: 'text?',
  img: 'text?',
  sender_id: 'text?',
  date_sent: 'date?',
  sender: PERSON,
  payload: 'file?',
  mentions: [{ id: 'text?', content: 'text?', user: { _id: 'text?' } }],
  options: OPTIONS,
  replyMessage: { content: 'text?', payload: 'file?', type: 'text?', timetoken: 'text?', author: PERSON, options: OPTIONS },
};

/** How far somebody has read. */
export const MARK: Shape = { channel: 'text?', message: 'text?', type: 'text?', userId: 'text?' };

/** A call, or its end: somebody calls, gives up or declines. */
export const CALL: Shape = { type: 'text', params: { conferenceId: 'text', chat: 'text?', sender: PERSON, users: 'records?' } };

export const SIGNAL: Shape = { name: 'text?', channelId: 'text?' };

/** What has changed on a board. */
export const ON_BOARD: Shape = { action: 'name', clientUid: 'name?' };

/** A customer tells the store that he is there for a call, or has ended it. */
export const OF_CUSTOMER: Shape = { payload: { _id: 'name', type: 'name' } };

/** Both sides of a call look for a codec that works for both. */
export const CODEC: Shape = { type: 'name', params: { senderId: 'name', roomName: 'text?', codec: 'name?' } };

const GREETING: Shape = { info: 'record', media: 'record', sends: 'texts' };
const OF_STREAM: Shape = { link: 'name', type: 'name', signal: 'record' };
const IN_CALL = new Map<unknown, Shape>([
  ['hello', GREETING],
  ['here', GREETING],
  ['media', { media: 'record' }],
  ['sent', OF_STREAM],
  ['received', OF_STREAM],
  ['stopped', { type: 'name' }],
]);
/** What the clients in a call tell each other, by its kind. */
export const inCall = (kind: unknown): Shape => ({ kind: 'name', from: 'name', to: 'name?', ...IN_CALL.get(kind) });

/** Refuses a message of another form. A part may be missing as long as nothing in it is required. */
export function checkMessage(message: unknown, shape: Shape): asserts message is Record<string, unknown> {
  if (!isObject(message)) throw invalid('This is no message');
  for (const field in shape) {
    const kind = shape[field]!;
    if (typeof kind === 'string') checkField(message, field, kind);
    else if (!Array.isArray(kind)) checkMessage(message[field] ?? {}, kind);
    else {
      checkField(message, field, 'list?');
      for (const each of (message[field] ?? []) as unknown[]) checkMessage(each, kind[0]);
    }
  }
}
