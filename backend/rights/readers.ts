/**
 * Fills the access lists of records. Whenever a record is written, its readers are worked out from the sources that
 * `collection-rights.ts` names for its collection. Readers who were added in another way stay.
 */
import type { FormDefinition } from '@models/form-definition/definition';
import { workflowGroups } from '@models/form-definition/workflow';
import type { Acl, EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { textsIn, without } from '../query/values';
import { PARENTS, rightsOf } from './collection-rights';
import { findPlace } from './places';
import { readTest } from './rights';
import type { Entry } from '../records/entry';

type Record = Partial<EntityBase>;
type ParentField = keyof typeof PARENTS;

/** The readers that follow from the record. `mayFollow` may leave out the readers of the store or dataset that a field names. */
export function meantReaders(
  database: Database,
  collectionName: string,
  record: Record,
  mayFollow: (field: ParentField, parent: EntityBase) => boolean = () => true,
): string[] {
  const { follows = [] } = rightsOf(collectionName);
  const chosen = follows.includes('group') ? textsIn(record.group) : [];
  return follows.flatMap((source) => {
    if (source === 'group') return chosen;
    if (source === 'workflow') return workflowGroups({ workflow: record['workflow'] } as FormDefinition);
    // When groups were chosen, the record is only for them, and not for everybody who reads the store.
    if (chosen.length) return [];
    const parent = findPlace(database, PARENTS[source], record[source]);
    return parent && mayFollow(source, parent) ? textsIn(parent._acl?.groups?.r) : [];
  });
}

export function withReaders<Entity extends Record>(record: Entity, former: readonly string[], meant: readonly string[]): Entity {
  const { groups, creator = null }: Partial<Acl> = record._acl ?? {};
  const others = without(textsIn(groups?.r), former);
  return { ...record, _acl: { groups: { r: textsIn([...others, ...meant]), w: textsIn(groups?.w) }, creator } };
}

/**
 * Changes the access list of a record that is written: its new readers join, and those leave who followed from what it was
 * before.
 */
export function openToMeant({ database, caller, collectionName, record, before }: Entry): void {
  const { follows } = rightsOf(collectionName);
  if (!follows?.length || !record._acl) return;
  // Nobody opens a record to the people of a store that he does not read himself.
  const mayFollow = (field: ParentField, parent: EntityBase): boolean =>
    record[field] === before?.[field] || readTest(database, caller, PARENTS[field])(parent);
  const former = before ? meantReaders(database, collectionName, before) : [];
  const meant = meantReaders(database, collectionName, record, mayFollow);
  record._acl = withReaders(record, former, meant)._acl;
}
