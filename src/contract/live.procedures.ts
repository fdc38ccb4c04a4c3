/**
 * Live videos: one person films, the others watch from browser to browser. The socket at "live/socket?token=<token>" brings
 * the ends together, and takes the recording while it is made. Both sides send JSON; only the pieces of a recording are
 * bytes: the place of the first one as a 64 bit float, then what was recorded.
 */
import type { Route } from './routes';

/** Before the id of a broadcast's channel. */
export const BROADCAST_CHANNEL = 'broadcast_';

/** What lists and pages know of a live video. */
export interface LiveVideoDetail {
  /** Names the video, not its record. */
  id: string;
  /** Anything but "live" is a recording. */
  type: 'live' | 'archived';
  /** "#" and the id of its record, "#" and that of the author. */
  title: string;
  /** The address of a picture. */
  preview?: string;
}

export interface LiveProcedures {
  /** The address of the page that films on a desktop; it opens the socket for an hour and nothing else. */
  getIframeKey: { params: object; data: string };
  /** The caller has opened the broadcast. */
  markAsWatch: { params: { id: string }; data: boolean };
  /** Those of the given broadcasts. */
  getBroadcastsDetailByIds: { params: { ids: string[] }; data: { results: LiveVideoDetail[] } };
  getBroadcastDetailById: { params: { liveVideoId: string }; data: LiveVideoDetail | null };
  /** The address of the recording, once it is complete; fails when there is none. */
  getBroadcastDownloadLink: { params: { liveVideoId?: string; id: string }; data: string };
  /** Ties a live video to its record: until then nobody else sees it. */
  patchBroadcastsExternal: { params: { channelId: string; liveVideoId: string; id: string }; data: boolean };
  stopBroadcast: { params: { liveVideoId: string }; data: boolean };
}

export const liveRoutes = {
  socket: { method: 'GET', path: 'live/socket', access: 'public' } as Route<never, never>,
  page: { method: 'GET', path: 'live/broadcaster', access: 'public' } as Route<never, never>,
  script: { method: 'GET', path: 'live/broadcaster.js', access: 'public' } as Route<never, never>,
};

/** What both ends tell each other before they are connected; only they know its form. */
type Signal = object;

export type LiveRequest =
  /** Goes on air, with a small picture as a data address. */
  | { start: true; preview?: string }
  /** The connection was lost in between. */
  | { resume: string }
  | { stop: true }
  | { to: string; signal: Signal }
  /** Watches a video, under a name of one's own for this stay. With `again` the former link is lost. */
  | { watch: string; as: string; again?: boolean }
  | { signal: Signal }
  /** Answered with `{ pong: true }`. */
  | { ping: true };

export interface LiveNews {
  /** What is sent from now on is heard. */
  ready?: true;
  pong?: true;
  /** The id of the video, and a token with which a lost connection comes back. */
  started?: string;
  token?: string;
  /** Somebody wants to watch, or goes. */
  watcher?: string;
  again?: boolean;
  gone?: string;
  from?: string;
  signal?: Signal;
  /** So many bytes of the recording have arrived. */
  size?: number;
  /** The live video is over. */
  over?: true;
  refused?: string;
}
