/** Posts that pass another one on. They keep its id alone: what it says, and whether it is still there, is its own affair. */
import type { EntityBase } from '@contract/wire';
import { passedOn } from '@design-system/foundation/helpers/shared-post';
import type { Caller, Change, Database, EntityInput } from '../backend';
import { readTest } from '../rights/rights';
import { isAhead } from './post-day';

const OWN = ['title', 'description', 'photosSrc', 'videoSrc', 'audioSrc', 'documentsRef', 'pollRef'];

const copiesOf = (database: Database, { _id, _tenantRef }: EntityBase): EntityBase[] =>
  database.collection('feeds').find({ sharedFeedRef: _id }, _tenantRef);

/** Its files and its author are joined for each reader, as those of any post. */
export function sharedPart(database: Database, { sharedFeedRef, _tenantRef }: EntityBase): { sharedFeed?: object } {
  const original = typeof sharedFeedRef === 'string' ? database.collection('feeds').get(sharedFeedRef) : undefined;
  const isOut = original?._tenantRef === _tenantRef && original?.['validated'] !== false && !isAhead(original ?? {});
  return { sharedFeed: original && isOut ? passedOn(original) : undefined };
}

/** Nobody passes on what he has not read, there or in a post that shares it. */
export function guardShared(database: Database, caller: Caller, record: EntityInput, before: EntityBase | undefined): void {
  record['sharedFeed'] = undefined;
  const id = record['sharedFeedRef'];
  if (!id || id === before?.['sharedFeedRef']) return;
  const original = database.collection('feeds').get(String(id));
  const mayRead = readTest(database, caller, 'feeds');
  if (!original || ![original, ...copiesOf(database, original)].some(mayRead)) record['sharedFeedRef'] = undefined;
}

/** What said nothing else goes with the original. */
export async function followOriginal(database: Database, original: EntityBase, { userId }: Change['by']): Promise<void> {
  const empty = copiesOf(database, original).filter((post) =>
    OWN.every((name) => !post[name] || [post[name]].flat().length === 0),
  );
  const ids = empty.map(({ _id }) => _id);
  if (ids.length) await database.collection('feeds').delete(ids, { userId, operation: 'delete' });
}
