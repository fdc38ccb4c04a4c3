/**
 * Live videos: one person films, the others watch, from browser to browser. The socket at "live/socket" connects
 * them, and receives the recording while it is made. Both sides send JSON, the client first its `SocketEntrance`. Only pieces
 * of a recording are bytes: first the position of the piece as a 64 bit float, then its content.
 */
import type { Route } from './routes';

/** The channel of a live video is named by this and the id of the broadcast. */
export const BROADCAST_CHANNEL = 'broadcast_';

/** What lists and pages show of a live video. */
export interface LiveVideoDetail {
  /** The id of the video itself; its record has another one. */
  id: string;
  /** "live" while somebody films, else a recording. */
  type: 'live' | 'archived';
  /** "#" and the id of the record, then "#" and the id of the author. */
  title: string;
  /** The address of the preview picture. */
  preview?: string;
}

export const liveRoutes = {
  socket: { method: 'GET', path: 'live/socket', access: 'public' } as Route<never, never>,
  page: { method: 'GET', path: 'live/broadcaster', access: 'public' } as Route<never, never>,
  script: { method: 'GET', path: 'live/broadcaster.js', access: 'public' } as Route<never, never>,
};

/** What the two browsers tell each other in order to connect. The backend passes it on unread. */
type Signal = object;

export type LiveRequest =
  /** Begins a live video; `preview` is a small picture as a data address. */
  | { start: true; preview?: string }
  /** Goes on filming after a lost connection, with the `token` that the start was answered with. */
  | { resume: string }
  | { stop: true }
  | { to: string; signal: Signal }
  /**
   * Watches a video; `as` is a name that the viewer chooses for this visit. `again` says that the former connection to the
   * filming browser is lost.
   */
  | { watch: string; as: string; again?: boolean }
  | { signal: Signal }
  /** Answered with `{ pong: true }`. */
  | { ping: true };

export interface LiveNews {
  /** The socket is ready: the backend receives everything that is sent from now on. */
  ready?: true;
  pong?: true;
  /** The id of the new video, and the token with which to resume it after a lost connection. */
  started?: string;
  token?: string;
  /** To the filming browser: somebody wants to watch, or (`gone`) has left. */
  watcher?: string;
  again?: boolean;
  gone?: string;
  from?: string;
  signal?: Signal;
  /** How many bytes of the recording the backend has received. */
  size?: number;
  /** The live video is over. */
  over?: true;
  refused?: string;
}
