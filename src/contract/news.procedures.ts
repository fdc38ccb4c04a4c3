import type { EntityBase } from './wire';
import { takes } from './takes';

/**
 * Releasing posts that wait for moderation. When several moderators decide at once about the same post, the first decision
 * counts. `read` is the `_lmt` of the post as the moderator read it: if the post was changed since, the call fails with
 * "POSTHASCHANGED".
 */
export const newsProcedures = {
  /** Publishes the post to its groups. Fails with "POSTISDECIDED" when the post no longer waits for a decision. */
  releasePost: takes({ id: 'text', read: 'any?' }).answers<EntityBase>(),
  /** Deletes the post. Fails for the same reasons as `releasePost`. */
  declinePost: takes({ id: 'text', read: 'any?' }).answers<boolean>(),
  /** Answers the ids of those records that at least one person in the groups cannot read. */
  closedToReaders: takes({ groups: 'texts', records: 'records' })
    .with<{ records: { id: string; collection: string }[] }>()
    .answers<string[]>(),
};
