/** Adds to records what the backend needs, and removes what it must not get, before they are written. */
import type { Acl, EntityBase } from '@contract/wire';
import { FormFieldType } from '@helpers/field-types';
import { compactList } from '@helpers/objects';
import { fixCollectionName } from '@models/registry/collection-names';
import { getModelByCollectionName } from '@models/registry/registered-models';
import { withFinalIds } from './offline/unsent-work';

type AnyRecord = Record<string, unknown>;

const PHOTOS: unknown[] = [FormFieldType.photo, FormFieldType.multiphotos];

const isObject = (value: unknown): value is AnyRecord => typeof value === 'object' && value !== null;
const unique = <T>(list: T[]): T[] => [...new Set(list)];

/** Removes what only the screen needed, in place. */
export function cleanEntity(entity: object | null | undefined, collectionName: string): void {
  if (!entity) return;
  const record = entity as AnyRecord;
  delete record['$elm$'];
  delete record['extraClasses'];
  for (const member of Object.values(record)) if (isObject(member) && '$elm$' in member) delete member['$elm$'];
  setReferences(record, collectionName);
  const collection = fixCollectionName(collectionName);
  if (collection === 'missiondescriptions') cleanFormFields(record);
  if (collection === 'missions' && 'status' in record && [undefined, 'undefined'].includes(record['status'] as undefined)) {
    record['status'] = null;
  }
}

/**
 * Sets the references of a record, in place: `location` fills `locationRef` with its id. A reference that is set already
 * stays. Rows of datasets keep the chosen records themselves.
 */
export function setReferences(record: AnyRecord, collectionName: string): void {
  const model = getModelByCollectionName(collectionName);
  if (!model || model.isCustom) return;
  for (const name of model.references) {
    const ref = `${name}Ref`;
    if (record[name] === undefined || record[ref] !== undefined) continue;
    const ids = referenceTo(record[name]);
    if (ids !== undefined) record[ref] = ids;
  }
}

/** Null when nothing is chosen any more; undefined when the chosen value is no stored record, such as a picture just taken. */
function referenceTo(chosen: unknown): unknown {
  if (Array.isArray(chosen)) {
    const ids = chosen.map(referenceTo);
    return ids.includes(undefined) ? undefined : ids;
  }
  return isObject(chosen) ? chosen['_id'] : chosen ? undefined : null;
}

function cleanFormFields({ slides }: AnyRecord): void {
  for (const slide of (slides ?? []) as { items?: AnyRecord[] }[]) {
    for (const item of slide?.items ?? []) {
      // The tags of a photo field were entered by the form's author; those of other fields came with a list that was read for them.
      const isPhoto = PHOTOS.includes(item['type']);
      for (const name of ['model', 'products', ...(isPhoto ? [] : ['tags'])]) delete item[name];
      const source = item['computationRemoteField'] as { selectedDescription?: AnyRecord } | undefined;
      if (!source?.selectedDescription) continue;
      const { _id, name, title } = source.selectedDescription;
      source.selectedDescription = { _id, name, title };
    }
  }
}

interface AclChange {
  groups?: string[] | null;
  /** The groups may also change the record. */
  write?: boolean | null;
  collectionName?: string | null;
  extraReadGroups?: string[] | null;
  /** Becomes the creator of a record that has none. Without it the creator stays as it is. */
  userId?: string | null;
}

/** Adds groups to a record's access list, in place. Only for translations do the given groups replace the list. */
export function setAcl(entity: { _acl?: Acl } | null | undefined, change: AclChange): void {
  if (!entity) return;
  const { groups, write, collectionName, extraReadGroups, userId } = change;
  const acl = (entity._acl ??= { groups: { r: [], w: [] }, creator: null });
  if (userId !== undefined) acl.creator = acl.creator || userId || null;
  const { r = [], w = [] } = acl.groups ?? {};
  const given = compactList(groups ? [groups].flat() : []);
  const isTranslation = collectionName === 'translations' && groups;
  acl.groups = isTranslation
    ? { r: unique(given), w: unique(given) }
    : { r: compactList(unique([...given, ...r])), w: compactList(unique(write ? [...given, ...w] : w)) };
  if (extraReadGroups?.length) acl.groups.r.push(...extraReadGroups);
}

/** Related records that the backend joins to a record whenever it is read. */
const JOINED = ['aisle', 'catalog', 'creator', 'location', 'notable', 'owner', 'product', 'type', 'user', 'users'];

/** The members of a record that are copies of records to which it refers. */
export function joinedTo(collectionName: string, entity: object): AnyRecord {
  const record = entity as AnyRecord;
  const relations = (getModelByCollectionName(collectionName)?.include ?? []).map((entry) =>
    typeof entry === 'string' ? entry : entry.relation,
  );
  const names = JOINED.filter((name) => relations.includes(name) && record[`${name}Ref`] && referenceTo(record[name]));
  return Object.fromEntries(names.map((name) => [name, record[name]]));
}

/**
 * The record as it is sent: without what the client computes, and without copies of records that it refers to. Others would
 * read those copies, and nobody would bring them up to date. References to records that wait for their upload get the ids
 * that these will have.
 */
export function sendable<T extends object>(collectionName: string, entity: T): T {
  const model = getModelByCollectionName(collectionName);
  const sent = withFinalIds({ ...entity }) as T & AnyRecord;
  for (const field of [...(model?.calculatedFields ?? []), ...Object.keys(joinedTo(collectionName, entity))])
    delete (sent as AnyRecord)[field];
  return sent;
}

/** Ties the record of a dataset of the tenant to that dataset, in place. */
export function updateCustomModel(collectionName: string, entity: Partial<EntityBase>): void {
  const model = getModelByCollectionName(collectionName);
  if (model?.isCustom) entity['custommodelRef'] = model._id;
}

/** The name of the collection at the backend: the records of all datasets lie in one. */
export function getCollectionName(collectionName: string): string {
  const model = getModelByCollectionName(collectionName);
  return model?.isCustom ? 'custommodelinstances' : fixCollectionName(collectionName);
}
