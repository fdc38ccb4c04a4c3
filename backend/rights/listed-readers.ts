/** Finds the records of somebody who may read few, without a look at those of all others: by the readers that they name. */
import type { Where } from '@contract/wire';
import type { Caller } from '../backend';
import { EVERYBODY } from '../database/named-readers';
import { wantedValues } from '../query/wanted';
import { rightsOf } from './collection-rights';

/** As whom the caller finds all records that he may read; nothing where he reads others as well. */
export function readsAs(
  { userId, groups, isAdmin, link }: Caller,
  collectionName: string,
  where?: Where | null,
): string[] | undefined {
  const recipients = collectionName === 'notifications' && !link ? wantedValues(where, 'recipientsRef') : undefined;
  // They are found as the readers that they are, also by administrators, who read those of everybody.
  if (recipients) return [EVERYBODY, ...recipients];
  // The questions of a course are also read by learners whom they don't name.
  if (collectionName === 'questions' && wantedValues(where, 'planRef')) return undefined;
  const { read, moderatorsSee, ofApps, ofPosts } = rightsOf(collectionName);
  return read !== 'listed' || moderatorsSee || ofApps || ofPosts || isAdmin || link ? undefined : [EVERYBODY, userId, ...groups];
}
