/** Photos of missions by the thousand. The work goes on after the answer and tells of itself on a channel. */
import type { RecognitionOffer } from './recognition';
import type { Route } from './routes';
import type { EntityQuery } from './wire';

export interface PhotosZipRequest {
  query: Partial<EntityQuery>;
  /** Dotted paths that name the folder of a photo: of each list the first that has a text. */
  fields: string[][];
  options: {
    oneFolderPerStore?: boolean;
    /** "email", "notification" or "allnotification": who waits for the file elsewhere. */
    mode?: string;
    emails?: string[];
  };
  channel: string;
}

/** On the channel. The last one has a `url` or an `error`. */
export interface PhotosZipProgress {
  count?: number;
  total?: number;
  url?: string;
  error?: string;
}

/** What was drawn and written on a photo of a mission. */
export interface PhotoNotes {
  missionRef: string;
  /** The question that the photo answers, and its place among several. */
  name: string;
  multiIndex?: number;
  drawings?: string | null;
  annotations?: object[] | null;
}

export interface PhotoProcedures {
  /** Stores the notes with the answer and with the photo's own record, or with neither. */
  annotatePhoto: { params: PhotoNotes; data: { missionRef: string } };
  getRecognitions: { params: object; data: RecognitionOffer[] };
  downloadPhotosZip: { params: PhotosZipRequest; data: { accepted: true } };
}

export const archiveRoutes = {
  /** The name is the key: it cannot be guessed, and ends after a week. */
  archive: { method: 'GET', path: 'archives/:name', access: 'public' } as Route,
} as const;
