/**
 * Calls between people. Their pictures and voices go from browser to browser, by signals in the channel of the call; the
 * backend says who gets in, and keeps what somebody records.
 */
import type { Route } from './routes';

export const MOST_IN_CALL = 8;

/** Before the name of a call. */
export const CALL_CHANNEL = 'call_';
/** The same for what its people write while it lasts, where they have no chat of their own. */
export const CALL_CHAT = 'callchat_';
/** Before the id of a user: there his clients hear that somebody calls. */
export const CALL_NOTIFICATION_CHANNEL = 'videocall_notification_';

export interface CallProcedures {
  /**
   * Opens the channel of a call. Whoever begins it names the others, who may come and watch its recordings later; anybody else
   * needs the name of a call that is going on. False when it is full.
   */
  callEnter: { params: { room: string; users?: string[] }; data: boolean };
  /** Who is in a call now, and whether the caller may watch it again. */
  callState: { params: { room: string }; data: { people: string[]; isRecorded: boolean } };
  /** Answers the id under which the pieces of the recording are sent. */
  callRecordingStart: { params: { room: string }; data: string };
  callRecordingEnd: { params: { id: string }; data: boolean };
  /** The ids of the recordings of a call, the first one first. */
  callRecordings: { params: { room: string }; data: string[] };
}

export const recordingRoutes = {
  /** Takes the next bytes of a recording, which begin at `:start`; what comes again is written once. */
  piece: { method: 'POST', path: 'recordings/:id/:start', access: 'session' } as Route<Uint8Array, { size: number }>,
  /** Opens by the cookie for media, and only for people of the call. */
  recording: { method: 'GET', path: 'recordings/:id', access: 'public' } as Route<never, never>,
};
