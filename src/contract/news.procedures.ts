import type { EntityBase } from './wire';

/**
 * Releasing posts that wait for moderation. When several moderators decide at once about the same post, the first decision
 * counts. `read` is the `_lmt` of the post as the moderator read it: if the post was changed since, the call fails with
 * "POSTHASCHANGED".
 */
export interface NewsProcedures {
  /** Publishes the post to its groups. Fails with "POSTISDECIDED" when the post no longer waits for a decision. */
  releasePost: { params: { id: string; read?: unknown }; data: EntityBase };
  /** Deletes the post. Fails for the same reasons as `releasePost`. */
  declinePost: { params: { id: string; read?: unknown }; data: boolean };
  /** Answers the ids of those records that at least one person in the groups cannot read. */
  closedToReaders: { params: { groups: string[]; records: { id: string; collection: string }[] }; data: string[] };
}
