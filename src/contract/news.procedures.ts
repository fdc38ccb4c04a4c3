import type { EntityBase } from './wire';

/** What becomes of posts that wait for a release. Of several people who decide at once, one does. */
export interface NewsProcedures {
  /** Its groups read it from now on. Fails with "POSTISDECIDED" when it does not wait any more. */
  releasePost: { params: { id: string }; data: EntityBase };
  /** It is gone. Fails as above. */
  declinePost: { params: { id: string }; data: boolean };
}
