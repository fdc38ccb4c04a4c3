/**
 * The connection by which people and the backend write to each other in the channels of a tenant. Both sides send JSON. The
 * backend reports once that it is ready: from then on the client misses nothing in the user's push channel, which it joins by
 * itself. The client may join other channels at any time.
 *
 * It is the socket at "realtime", or where no socket gets through, engine.io's polling at "realtime/polling".
 */
export type RealtimeRequest =
  /** With `presence` the client also hears who comes, goes and types in the channel. */
  | { join: string; presence?: boolean }
  | { leave: string }
  /** Sets what the others in a channel see of the user, for example that he is typing. */
  | { state: string; value: PresenceState }
  /**
   * Sends a message to one channel, or to several (at most `MOST_ADDRESSED`). With a `ref` the backend answers with a
   * `RealtimeReceipt`. A message that is sent again with the same `ref`, even over another connection, reaches the channel
   * only once.
   */
  | { publish: string | string[]; message: unknown; ref?: string }
  /** Checks that the connection still works; answered with `{ pong: true }`. */
  | { ping: true };

/**
 * The version of all that is written in this file. Raise it when a page that was opened before would not understand the backend any
 * more, or the other way round: its connection then brings nothing, and it asks people to reload.
 */
export const LIVE_VERSION = 1;

/**
 * The first text of a client by any socket, before all others: browsers send no headers with sockets, and addresses stand in the
 * logs of proxies. With polling the version stands in the address, as "version".
 */
export interface SocketEntrance {
  token: string;
  /** Missing in the first pages with version 1. */
  version?: number;
}

export const MOST_ADDRESSED = 500;
/** The most characters that a message may have as JSON. */
export const LONGEST_MESSAGE = 64 * 1024;

export interface RealtimeMessage {
  channel: string;
  message: unknown;
  timetoken: string;
}

export type PresenceState = Record<string, unknown>;

/** Who came, went or changed in a channel. A person who uses several devices counts once. */
export type PresenceEvent =
  /** `wasThere` marks a person who was there already when the client began to listen. */
  | { uuid: string; action: 'join' | 'state-change'; state?: PresenceState; wasThere?: true }
  /** The connection was lost; "timeout" follows if it does not come back. */
  | { uuid: string; action: 'leave' }
  | { uuid: string; action: 'timeout' };

/**
 * The first answer after joining with `presence` has `people`: everybody who is in the channel. Later messages have
 * `presence`: what changes.
 */
export type RealtimePresence = { channel: string } & (
  { people: Record<string, PresenceState>; presence?: undefined } | { presence: PresenceEvent; people?: undefined }
);

/**
 * What became of a message that was sent with a `ref`. A `timetoken` says that it was sent and, in channels that keep their
 * messages, written to disk.
 */
export interface RealtimeReceipt {
  ref: string;
  timetoken?: string;
  error?: { name: string; message: string };
}

export interface RealtimeReady {
  ready: true;
  /** The version that the backend speaks; missing in the first backends with version 1. */
  version?: number;
  /** The backend's clock, in milliseconds, by which messages get their sending times. */
  time: number;
}

/** The channel that everybody who is signed in joins, which makes him online. It tells nobody who comes and goes. */
export const MAIN_CHANNEL = 'zuvexachannel';

/** The channel whose presence tells whether one person is online. */
export const onlineChannel = (userId: string): string => `online_${userId}`;

/** The channel by which the backend tells a user's clients what has changed for them. */
export const changesChannel = (userId: string): string => `changes_${userId}`;

export interface ChangesMessage {
  /** The collections that were written because of a request, after its answer. */
  written?: string[];
  /** Is another one when a session that was read before is out of date, and the datasets with it. Whoever joins the channel gets it at once. */
  session?: string;
  /** Clients read it anew at some time within these milliseconds, as thousands may do so. */
  within?: number;
}

/** The channel by which the backend tells whoever has a to-do open that it has changed. */
export const todoChannel = (missionId: string): string => `todo_${missionId}`;
/** The channel by which the backend, and those who have a board open, tell each other what has changed on it. */
export const boardChannel = (boardId: string): string => `kanban_${boardId}`;

/** The channel in which readers of a record hear of new comments is named by this, before the id and the type of the record. */
export const COMMENTS_CHANNEL = '_comment_live_';

/** Makes them read the comment with this id. */
export interface CommentLiveMessage {
  type: 'update';
  id: string;
  senderId: string;
}

/** A stored message. `timetoken` is its sending time in units of 100 nanoseconds, as 17 digits. */
export interface KeptMessage {
  message: unknown;
  timetoken: string;
}
