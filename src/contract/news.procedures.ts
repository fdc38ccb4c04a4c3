import type { EntityBase } from './wire';

/**
 * What becomes of posts. Of several people who decide at once about one that waits for a release, one does. `read` is the
 * `_lmt` of what he has read: with other words since then, it fails with "POSTHASCHANGED".
 */
export interface NewsProcedures {
  /** Its groups read it from now on. Fails with "POSTISDECIDED" when it does not wait any more. */
  releasePost: { params: { id: string; read?: unknown }; data: EntityBase };
  /** It is gone. Fails as above. */
  declinePost: { params: { id: string; read?: unknown }; data: boolean };
  /** Which of the records somebody in the groups cannot read. */
  closedToReaders: { params: { groups: string[]; records: { id: string; collection: string }[] }; data: string[] };
}
