/**
 * The socket at "realtime?token=<access token>", by which people and the server reach each other in the channels of a
 * tenant. Both sides send JSON. The server says once that it is ready: from then on nothing is missed in the user's push
 * channel, in which the connection is without asking. Other channels may be joined a moment later.
 */
export type RealtimeRequest =
  /** With `presence` the client also hears who comes, goes and types there. */
  | { join: string; presence?: boolean }
  | { leave: string }
  /** What the others in a channel see of the user, such as that he types. */
  | { state: string; value: PresenceState }
  /**
   * To one channel or to several, at most `MOST_ADDRESSED`. With a `ref` the server tells what became of the message; a
   * message that comes again with the same one, also over another connection, is not sent twice.
   */
  | { publish: string | string[]; message: unknown; ref?: string }
  /** Answered with `{ pong: true }`: the connection lives. */
  | { ping: true };

export const MOST_ADDRESSED = 500;
/** As JSON, in characters. */
export const LONGEST_MESSAGE = 64 * 1024;

export interface RealtimeMessage {
  channel: string;
  message: unknown;
  timetoken: string;
}

export type PresenceState = Record<string, unknown>;

/** Counts people, not their clients. */
export type PresenceEvent =
  /** `wasThere`: not news, but what somebody who has just begun to listen needs to know. */
  | { uuid: string; action: 'join' | 'state-change'; state?: PresenceState; wasThere?: true }
  /** A "timeout" follows when a connection was lost and does not come back. */
  | { uuid: string; action: 'leave' }
  | { uuid: string; action: 'timeout' }
  /** The main channel sums up who came and went. */
  | { action: 'interval'; join: string[]; leave: string[] };

/** `people`: everybody who is there, for whoever has just asked for presence; after that, what changes. */
export type RealtimePresence = { channel: string } & (
  { people: Record<string, PresenceState>; presence?: undefined } | { presence: PresenceEvent; people?: undefined }
);

/** `timetoken`: the message has been sent, and lies on disk where the channel keeps its messages. */
export interface RealtimeReceipt {
  ref: string;
  timetoken?: string;
  error?: { name: string; message: string };
}

export interface RealtimeReady {
  ready: true;
  /** The server's clock, in milliseconds: sending times are its own. */
  time: number;
}

/** Everybody who is signed in is here. */
export const MAIN_CHANNEL = 'zuvexachannel';

/** Before the id and the type of a record: there its readers tell each other of new comments on it. */
export const COMMENTS_CHANNEL = '_comment_live_';

/** A message that was kept; the token is its sending time in units of 100 nanoseconds, as 17 digits. */
export interface KeptMessage {
  message: unknown;
  timetoken: string;
}

export interface RealtimeProcedures {
  /** Oldest first. Without `reverse` the latest before `start`, with it the first ones after `start`; `end` is the last one wanted. */
  realtimeHistory: {
    params: { channels: string[]; count?: number; start?: string; end?: string; reverse?: boolean };
    data: { channels: Record<string, KeptMessage[]> };
  };
  realtimeDelete: { params: { channel: string; timetokens: string[] }; data: number };
  /** Who is in a channel now. */
  realtimePresence: { params: { channel: string }; data: Record<string, PresenceState> };
}
