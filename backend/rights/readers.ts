/**
 * Fills the access lists of records. Whenever a record is written, its readers are worked out from the sources that
 * `collection-rights.ts` names for its collection. Readers who were added in another way stay.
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

/** The readers that follow from the record. `mayFollow` may leave out the readers of the store or dataset that a field names. */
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
    // Whoever has chosen groups does not mean everybody who reads the store, too.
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

/**
 * Changes the access list of a record that is written: its new readers join, and those leave who followed from what it was
 * before.
 */
export function openToMeant({ database, caller, collectionName, record, before }: Entry): void {
  const { follows, within } = rightsOf(collectionName);
  if (!follows?.length || !record._acl) return;
  const place = !before && within && database.collection(PLACES[within]).get(String(record[within]));
  if (place && !idsOf(record.group).length) record.group = idsOf(place.group);
  // Nobody shows something to the people of a store that he does not read himself.
  const mayFollow = (field: ParentField, parent: EntityBase): boolean =>
    record[field] === before?.[field] || readTest(database, caller, PARENTS[field])(parent);
  const former = before ? meantReaders(database, collectionName, before) : [];
  const meant = meantReaders(database, collectionName, record, mayFollow);
  record._acl = withReaders(record, former, meant)._acl;
}
