import {
  COLLECTION_RULES,
  COLLECTIONS_WITHOUT_ACL,
  GROUP_LIKE_COLLECTIONS,
  pluralCollectionName,
  singularCollectionName,
} from '@contract/collections';

/** What the application asks about a collection by its name. */

/** Names of records that bear no tags though they are no collections. */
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
/** Everything but what other services answer. */
export const allowExport = (collectionName: string): boolean => !COLLECTION_RULES.get(collectionName)?.outside;

/** The name for lists and addresses, or the singular one for aggregations and related queries. */
export function fixCollectionName(name: string, singular = false): string {
  const singularName = singularCollectionName(name);
  return singular || name === singularName ? singularName : pluralCollectionName(name);
}

export function getPublicCollectionName(name: string): string {
  const plural = pluralCollectionName(name);
  return COLLECTION_RULES.get(plural)?.publicName ?? plural;
}

const ARCHIVE = '_archive';

/** From a collection to its archive, which bears the singular name, and back. */
export function toggleArchiveCollectionName(name: string): string {
  if (name.endsWith(ARCHIVE)) return pluralCollectionName(name.slice(0, -ARCHIVE.length));
  return singularCollectionName(name) + ARCHIVE;
}

/** The picture that an empty list shows; takes the name of the collection or of one record. */
export function getEmptyUrl(name: string): string {
  const picture = COLLECTION_RULES.get(pluralCollectionName(name))?.picture;
  const isRecordName = [...COLLECTION_RULES.values()].some((rule) => rule.picture === name);
  return `${picture ?? (isRecordName ? name : 'empty')}.svg`;
}
