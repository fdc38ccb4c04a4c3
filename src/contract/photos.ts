/**
 * Photos of missions: notes on them, and downloading thousands at once. The download is answered at once; the backend goes
 * on packing and reports on a channel.
 */
import type { Route } from './routes';
import type { EntityQuery } from './wire';

export interface PhotosZipRequest {
  query: Partial<EntityQuery>;
  /**
   * The dotted paths of the texts that name a photo's folder: each list gives one part of the name, from the first path that
   * has a text.
   */
  fields: string[][];
  options: {
    oneFolderPerStore?: boolean;
    /** "email", "notification" or "allnotification": how the backend tells people that the file is ready. */
    mode?: string;
    emails?: string[];
  };
  channel: string;
}

/** What the backend reports on the channel. The last message has the `url` of the file, or an `error`. */
export interface PhotosZipProgress {
  count?: number;
  total?: number;
  /** How many of the chosen photos are not in the file, which takes no more. */
  left?: number;
  url?: string;
  error?: string;
}

/** What a user has drawn and written on a photo of a mission. */
export interface PhotoNotes {
  missionRef: string;
  /** The name of the question that the photo answers; `multiIndex` is the photo's place among several. */
  name: string;
  multiIndex?: number;
  /** The photo's address: its place may have changed since it was read. */
  value?: string;
  drawings?: string | null;
  annotations?: object[] | null;
}

export const archiveRoutes = {
  /** Downloads a file of photos without a login: its name cannot be guessed, and the file is deleted after a week. */
  archive: { method: 'GET', path: 'archives/:name', access: 'public' } as Route,
} as const;
