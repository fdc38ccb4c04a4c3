/**
 * Posts that share another post. They store its id alone, so that readers see it as it is now, and not at all once it is
 * deleted.
 */
import type { EntityBase } from '@contract/wire';
import { passedOn } from '@helpers/shared-post';
import type { Caller, Change, Database, EntityInput } from '../../backend';
import { readTest } from '../../rights/rights';
import { isAhead } from './post-day';

const OWN = ['title', 'description', 'photosSrc', 'videoSrc', 'audioSrc', 'documentsRef', 'pollRef'];

const copiesOf = (database: Database, { _id, _tenantRef }: EntityBase): EntityBase[] =>
  database.collection('feeds').find({ sharedFeedRef: _id }, _tenantRef);

/** What readers see of the shared post. Its author and files are joined later, as for every post. */
export function sharedPart(database: Database, { sharedFeedRef, _tenantRef }: EntityBase): { sharedFeed?: object } {
  const original = typeof sharedFeedRef === 'string' ? database.collection('feeds').get(sharedFeedRef) : undefined;
  const isOut = original?._tenantRef === _tenantRef && original?.['validated'] !== false && !isAhead(original ?? {});
  return { sharedFeed: original && isOut ? passedOn(original) : undefined };
}

/** Nobody shares a post that he does not read, either itself or in a post that shares it. */
export function guardShared(database: Database, caller: Caller, record: EntityInput, before: EntityBase | undefined): void {
  record['sharedFeed'] = undefined;
  const id = record['sharedFeedRef'];
  if (!id || id === before?.['sharedFeedRef']) return;
  const original = database.collection('feeds').get(String(id));
  const mayRead = readTest(database, caller, 'feeds');
  if (!original || ![original, ...copiesOf(database, original)].some(mayRead)) record['sharedFeedRef'] = undefined;
}

/** When the original is deleted, posts that only shared it are deleted, too. */
export async function followOriginal(database: Database, original: EntityBase, { userId }: Change['by']): Promise<void> {
  const empty = copiesOf(database, original).filter((post) =>
    OWN.every((name) => !post[name] || [post[name]].flat().length === 0),
  );
  const ids = empty.map(({ _id }) => _id);
  if (ids.length) await database.collection('feeds').delete(ids, { userId, operation: 'delete' });
}
