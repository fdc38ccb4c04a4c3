import {
  COLLECTION_RULES,
  COLLECTIONS_WITHOUT_ACL,
  GROUP_LIKE_COLLECTIONS,
  pluralCollectionName,
  singularCollectionName,
} from '@contract/collections';

/** Answers what the application needs to know about a collection, by its name. */

/** Names of record types that are no collections, and have no tags. */
const UNTAGGED_RECORDS = [
  'waitlistvisit',
  'waitlistvisitcreate',
  'waitlistvisitcreateinfo',
  'Tile',
  'TileEntityAction',
  'CustomActionConfig',
];

export const hasNoAcl = (collectionName: string): boolean => COLLECTIONS_WITHOUT_ACL.includes(collectionName);
export const isGroupLike = (collectionName: string): boolean => GROUP_LIKE_COLLECTIONS.includes(collectionName);
export const hasTextId = (collectionName: string): boolean => !!COLLECTION_RULES.get(collectionName)?.textIds;
export const hasNoTags = (name: string): boolean => !!COLLECTION_RULES.get(name)?.noTags || UNTAGGED_RECORDS.includes(name);
export const allowImport = (collectionName: string): boolean => !!COLLECTION_RULES.get(collectionName)?.import;
/** Whether records can be exported: all except those that come from other services. */
export const allowExport = (collectionName: string): boolean => !COLLECTION_RULES.get(collectionName)?.outside;

/** The name in the form for lists and addresses or, with `singular`, in that for aggregations and related queries. */
export function fixCollectionName(name: string, singular = false): string {
  const singularName = singularCollectionName(name);
  return singular || name === singularName ? singularName : pluralCollectionName(name);
}

export function getPublicCollectionName(name: string): string {
  const plural = pluralCollectionName(name);
  return COLLECTION_RULES.get(plural)?.publicName ?? plural;
}

const ARCHIVE = '_archive';

/** Leads from the name of a collection to that of its archive, which is the singular form, and back. */
export function toggleArchiveCollectionName(name: string): string {
  if (name.endsWith(ARCHIVE)) return pluralCollectionName(name.slice(0, -ARCHIVE.length));
  return singularCollectionName(name) + ARCHIVE;
}

/** The picture for an empty list. Takes the name of the collection or of a single record. */
export function getEmptyUrl(name: string): string {
  const picture = COLLECTION_RULES.get(pluralCollectionName(name))?.picture;
  const isRecordName = [...COLLECTION_RULES.values()].some((rule) => rule.picture === name);
  return `${picture ?? (isRecordName ? name : 'empty')}.svg`;
}
