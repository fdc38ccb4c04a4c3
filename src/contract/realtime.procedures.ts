import type { KeptMessage, PresenceState } from './realtime';
import { takes } from './takes';

export const realtimeProcedures = {
  /**
   * Answers stored messages, the oldest first: the latest ones before `start`, or with `reverse` the first ones after
   * `start`. The message `end` is the last that the search reaches, and is included.
   */
  realtimeHistory: takes({ channels: 'texts', count: 'number?', start: 'text?', end: 'text?', reverse: 'flag?' }).answers<{
    channels: Record<string, KeptMessage[]>;
  }>(),
  /**
   * Answers how many messages of others the caller has not read in each chat. He has read up to his mark in the chat, or up to the time in
   * `read` when that is later. Chats that he has left are missing in the answer.
   */
  realtimeUnread: takes({ chats: 'texts', read: 'record?' })
    .with<{ read?: Record<string, string> }>()
    .answers<Record<string, number>>(),
  realtimeDelete: takes({ channel: 'text', timetokens: 'texts' }).answers<number>(),
  /** Answers who is in a channel now. */
  realtimePresence: takes({ channel: 'text' }).answers<Record<string, PresenceState>>(),
};
