import type { EntityBase } from '@contract/wire';
import type { Entry } from './entry';

export const ownerOf = (record: EntityBase) => record['ownerRef'] ?? record['creatorRef'] ?? record._acl?.creator;

/** A record that is handed over belongs to the new owner alone. Courses don't use this: their authors go on looking after them. */
export function handOver({ collectionName, record, before }: Entry): void {
  if (!before) return;
  const ownerRef = record['ownerRef'];
  if (typeof ownerRef !== 'string' || !record._acl || ownerRef === ownerOf(before)) return;
  record._acl = { ...record._acl, creator: ownerRef };
  // Clients offer what can be done with a dashboard to the person in this field.
  if (collectionName === 'dashboards') record['creatorRef'] = ownerRef;
}
