import type { EntityBase } from '@contract/wire';
import type { Entry } from './entry';

export const ownerOf = (record: EntityBase) => record['ownerRef'] ?? record['creatorRef'] ?? record._acl?.creator;

/** What people hand over is theirs no longer. Whoever has made a course goes on looking after it. */
export function handOver({ collectionName, record, before }: Entry): void {
  if (!before) return;
  const ownerRef = record['ownerRef'];
  if (typeof ownerRef !== 'string' || !record._acl || ownerRef === ownerOf(before)) return;
  record._acl = { ...record._acl, creator: ownerRef };
  // Clients offer what can be done with a dashboard to whom this names.
  if (collectionName === 'dashboards') record['creatorRef'] = ownerRef;
}
