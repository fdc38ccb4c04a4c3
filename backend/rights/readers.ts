/**
 * Whom an access list names. What `collection-rights.ts` says it follows is worked out at every write, whichever way the record
 * comes; readers who were given otherwise stay.
 */
import type { FormDefinition } from '@models/form-definition/definition';
import { workflowGroups } from '@models/form-definition/workflow';
import type { Acl, EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { PARENTS, PLACES, rightsOf } from './collection-rights';
import { readTest } from './rights';
import type { Entry } from '../records/entry';

type Record = Partial<EntityBase>;
type ParentField = keyof typeof PARENTS;

export const idsOf = (value: unknown): string[] => [
  ...new Set([value].flat().filter((entry): entry is string => typeof entry === 'string' && entry !== '')),
];

/** Those who read a record by what it says itself and by what it belongs to. `mayFollow`: whether the record that a field names decides, too. */
export function meantReaders(
  database: Database,
  collectionName: string,
  record: Record,
  mayFollow: (field: ParentField, parent: EntityBase) => boolean = () => true,
): string[] {
  const { follows = [] } = rightsOf(collectionName);
  const chosen = follows.includes('group') ? idsOf(record.group) : [];
  return follows.flatMap((source) => {
    if (source === 'group') return chosen;
    if (source === 'workflow') return workflowGroups({ workflow: record['workflow'] } as FormDefinition);
    // Whoever chooses groups means them alone, and not also those who read the store.
    if (chosen.length) return [];
    const parent = database.collection(PARENTS[source]).get(String(record[source]));
    return parent && mayFollow(source, parent) ? idsOf(parent._acl?.groups?.r) : [];
  });
}

export function withReaders<Entity extends Record>(record: Entity, former: readonly string[], meant: readonly string[]): Entity {
  const { groups, creator = null }: Partial<Acl> = record._acl ?? {};
  const others = idsOf(groups?.r).filter((id) => !former.includes(id));
  return { ...record, _acl: { groups: { r: idsOf([...others, ...meant]), w: idsOf(groups?.w) }, creator } };
}

/** Opens a record that is written to those who are meant, and to nobody for whom it was meant before. Changes it. */
export function openToMeant({ database, caller, collectionName, record, before }: Entry): void {
  const { follows, within } = rightsOf(collectionName);
  if (!follows?.length || !record._acl) return;
  const place = !before && within && database.collection(PLACES[within]).get(String(record[within]));
  if (place && !idsOf(record.group).length) record.group = idsOf(place.group);
  // Nobody shows something to the people of a store that he does not know.
  const mayFollow = (field: ParentField, parent: EntityBase): boolean =>
    record[field] === before?.[field] || readTest(database, caller, PARENTS[field])(parent);
  const former = before ? meantReaders(database, collectionName, before) : [];
  const meant = meantReaders(database, collectionName, record, mayFollow);
  record._acl = withReaders(record, former, meant)._acl;
}
