/** Which records a relation joins: `location` means the location whose id stands in `locationRef`. */
import { COLLECTION_NAMES, pluralCollectionName } from './collections';
import type { EntityBase } from './wire';

export interface Relation {
  collectionName: string;
  /** The path at which the joined record is put. */
  path: string;
  ids: string[];
  isList: boolean;
}

const named = (collectionName: string, names: string) => names.split(' ').map((name): [string, string] => [name, collectionName]);

/** Relations whose name differs from that of their collection. */
const COLLECTIONS = new Map([
  ...named(
    'user',
    'assignee creator editors from opponent owner participants publishedUsers publishers sender to validator viewers',
  ),
  ...named('missiondescriptions', 'campaign campaigns description descriptionSource descriptionTarget descriptions poll'),
  ...named('files', 'background document documents icon'),
  ...named('calendarEvents', 'event'),
  ...named('coursecategories', 'coursecategory'),
  ...named('locationtypes', 'type'),
  ...named('folders', 'container'),
  ...named('arexperience', 'experience'),
  ...named('tenants', '_tenant'),
  ...named('aclPermissionList', 'aclPermissionLists'),
  ...named('questionsAnswers', 'answer answers'),
]);

/** Whether a relation leads to people. */
export const isPerson = (relation: string): boolean => collectionOf(relation, {} as EntityBase) === 'user';

const FORMS = ['missiondescriptions', 'missiondescriptiontemplates', 'custommodels'];
/** Whether a relation leads to records with questions. */
export const isForm = (relation: string): boolean => FORMS.includes(collectionOf(relation, {} as EntityBase) ?? '');

function collectionOf(relation: string, record: EntityBase): string | undefined {
  if (relation === 'notable') return knownCollection(String(record['notableType']));
  return COLLECTIONS.get(relation) ?? knownCollection(relation) ?? knownCollection(`${relation}s`);
}

function knownCollection(name: string): string | undefined {
  const plural = pluralCollectionName(name);
  return COLLECTION_NAMES.includes(plural) ? plural : undefined;
}

/**
 * What a relation of a record leads to; nothing when the relation is unknown, or the record does not have it. `read` gives the value at
 * a path of the record.
 */
export function relationIn(record: EntityBase, relation: string, read: (path: string) => unknown): Relation | undefined {
  // The joined creator gets a path of its own: the id stays where it is, since everybody compares it.
  if (relation === '_acl.creator') return relationTo('user', '_acl.creatorUser', record._acl?.creator);
  const collectionName = collectionOf(relation.slice(relation.lastIndexOf('.') + 1), record);
  if (!collectionName) return undefined;
  const reference = read(`${relation}Ref`) ?? (relation === 'creator' ? record._acl?.creator : undefined);
  return relationTo(collectionName, relation, reference);
}

function relationTo(collectionName: string, path: string, reference: unknown): Relation | undefined {
  const ids = (Array.isArray(reference) ? reference : [reference]).filter((id) => typeof id === 'string');
  return ids.length || Array.isArray(reference) ? { collectionName, path, ids, isList: Array.isArray(reference) } : undefined;
}
