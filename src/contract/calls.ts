/**
 * Calls between people. Pictures and voices go from browser to browser, which connect by signals in the call's channel. The
 * backend says who gets into the call, and keeps what somebody records.
 */
import type { Route } from './routes';

export const MOST_IN_CALL = 8;

/** The name of a call's channel is this and the name of the call. */
export const CALL_CHANNEL = 'call_';
/**
 * The channel of the messages that people write during a call, where they have no chat of their own, is named by this and
 * the name of the call.
 */
export const CALL_CHAT = 'callchat_';
/** The channel in which a user's clients hear that somebody calls is named by this and the id of the user. */
export const CALL_NOTIFICATION_CHANNEL = 'videocall_notification_';

export const recordingRoutes = {
  /** Takes the next bytes of a recording, which begin at the position `:start`. Bytes that are sent again are written only once. */
  piece: { method: 'POST', path: 'recordings/:id/:start', access: 'session' } as Route<Uint8Array, { size: number }>,
  /** Plays a recording to the people of the call; the browser identifies them by the cookie for media. */
  recording: { method: 'GET', path: 'recordings/:id', access: 'public' } as Route<never, never>,
};
