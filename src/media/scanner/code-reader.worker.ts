/** Reads codes in a worker, so that the page is not blocked. */
import { type FoundCode, readPicture } from './read-picture';

export interface ReadRequest {
  id: number;
  picture: ImageData;
  most: number;
  reader: string;
}
/**
 * Holds either `codes`, which may be empty, or `error`, never both.
 */
export interface ReadAnswer {
  id: number;
  codes?: FoundCode[];
  error?: string;
}

const scope = self;

scope.onmessage = ({ data: { id, picture, most, reader } }: MessageEvent<ReadRequest>): void => {
  // The id goes back with each outcome, as several pictures can be in work and may finish in
  // another order.
  const answer = (outcome: Omit<ReadAnswer, 'id'>): void => scope.postMessage({ id, ...outcome });
  readPicture(picture, most, reader).then(
    (codes) => answer({ codes }),
    (error: unknown) => answer({ error: String(error) }),
  );
};
