import { COLLECTION_RULES } from '@contract/collections';
import type { SubQuery, Where } from '@contract/wire';
import {
  isSessionPlaceholder,
  resolveSessionPlaceholder,
  type PlaceholderSession,
} from '@helpers/conditions/session-placeholders';
import { dayOf } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { deepCopy } from '@helpers/objects';
import { PERSON_NAMES, wordsOfName } from '@helpers/text';
import type { FilterField, Filters } from './filters';
import type { FormField } from './form-field';
import { fixCollectionName, hasTextId } from './registry/collection-names';
import { getModelByCollectionName } from './registry/registered-models';

/** Translates the filters and the search text of lists and pages into the query language of the backend. */

/** The largest radius for a search around a point, in metres. */
const MAX_DISTANCE = 400_000;
/** Used for conditions that can't be read: these must not select all records. */
const NOTHING: Readonly<Where> = { _id: { inq: [] } };

/**
 * The conditions on the collection itself, without those on `excluded` attributes; null when there are none. Placeholders
 * for values of the session are also replaced in the given filters, so callers must pass a copy of filters that they keep.
 */
export function exportWhere(
  collectionName: string,
  filters: Filters | null | undefined,
  excluded: readonly string[] | null = [],
  session?: PlaceholderSession | null,
): Where | null {
  const isOwn = (condition: FilterField): boolean =>
    condition && !isOnRelated(condition, collectionName) && !excluded?.includes(condition.field);
  return exportGroups(
    (filters ?? []).map((group) => (group ?? []).filter(isOwn)),
    session,
  );
}

function exportGroups(groups: Filters, session?: PlaceholderSession | null): Where | null {
  return joinOr(
    groups.flatMap((group) => {
      const parts = group.map((condition) => exportFilterField(condition, session)).filter(isNotEmpty);
      return parts.length > 1 ? [{ and: parts }] : parts;
    }),
  );
}

/** The conditions on related collections, wherever they are in the filters. All of them must hold. */
export function exportSubQuery(
  collectionName: string,
  filters: Filters | null | undefined,
  singular = false,
  session?: PlaceholderSession | null,
): SubQuery | SubQuery[] | null {
  const subQueries: SubQuery[] = [];
  for (const condition of (filters ?? []).flat()) {
    if (!condition?.subQuery || !isOnRelated(condition, collectionName)) continue;
    const where = exportFilterField(condition, session);
    const { field, values, leftJoin, withArchived } = condition.subQuery;
    const related = fixCollectionName(relatedCollection(condition) ?? '', singular);
    if (isNotEmpty(where)) subQueries.push({ collectionName: related, where, field, values, leftJoin, withArchived });
  }
  return subQueries.length > 1 ? subQueries : (subQueries[0] ?? null);
}

/** A copy of the filters without the conditions on related collections, which `exportSubQuery` exports. */
export function withoutRelated(collectionName: string, filters: Filters): Filters {
  const own = filters.map((group) => (group ?? []).filter((condition) => condition && !isOnRelated(condition, collectionName)));
  // A group that contained only such conditions is removed: an empty one would select all records.
  return own.filter((group, index) => group.length || !filters[index]?.length);
}

/** A copy of the filters in which placeholders are replaced by values of the session. One without a value selects no records. */
export function withSessionValues(filters: Filters, session: PlaceholderSession): Filters {
  const isEmptyList = (value: unknown): boolean => Array.isArray(value) && !value.length;
  const own = deepCopy(filters);
  for (const condition of eachIn(own)) {
    if (isEmptyList(condition.value)) continue;
    replacePlaceholders(condition, session);
    if (isEmptyList(condition.value) && condition.operator?._id !== 'nin') condition.value = undefined;
  }
  return own;
}

/** The single conditions, also those within others. */
const eachIn = (filters: Filters): FilterField[] =>
  filters.flat().flatMap((condition) => (condition?.groups ? eachIn(condition.groups) : (condition ?? [])));

export const relatedCollection = ({ subQuery, collectionName }: FilterField) => subQuery?.collectionName ?? collectionName;
export const isOnRelated = (condition: FilterField, collectionName: string): boolean =>
  !!condition.subQuery && relatedCollection(condition) !== collectionName;
const isNotEmpty = (where: Where): boolean => Object.keys(where).length > 0;
const joinOr = (parts: Where[]): Where | null => (parts.length > 1 ? { or: parts } : (parts[0] ?? null));

/** What records without a model are found by, such as currencies. */
const USUAL_NAMES = ['title', 'name', 'code'];

/** Searches for a text in the searchable fields of a collection, or for the record with this id. */
export function exportSearch(
  collectionName: string,
  search: string,
  extraFields?: readonly FormField[] | null,
  suffix = '',
): Where | null {
  const text = search.trim(); // the keyboards of phones write a space behind each word
  if (/^[\da-f]{24}$/i.test(text)) return { _id: text };
  const usual = COLLECTION_RULES.has(collectionName) ? USUAL_NAMES : [];
  const declared = getModelByCollectionName(collectionName)?.searchableFields ?? usual;
  const extra = (extraFields ?? []).filter(({ searchable }) => searchable).map(({ name }) => name && name + suffix);
  const attributes = [...new Set([...declared, ...extra].filter(Boolean))];
  // People also search for somebody's records by his whole name.
  const ofOwner = attributes.filter((attribute) => PERSON_NAMES.some((name) => attribute.endsWith(`.${name}`)));
  const names = ofOwner.length ? ofOwner : PERSON_NAMES;
  const words = wordsOfName(ofOwner.length ? PERSON_NAMES : attributes, text);
  const byName = words.map((word) => ({ or: names.map((name) => likeText(name, word)) }));
  return joinOr([
    ...attributes.map((attribute) => searchAttribute(collectionName, attribute, text)),
    ...(byName.length ? [{ and: byName }] : []),
  ]);
}

/** The number of a mission as cards show it: "WIN-3". */
const NUMBER_OF_MISSION = /^([^\s-]+)-(\d{1,9})$/;

const likeText = (attribute: string, text: string): Where => ({ [attribute]: { like: text, options: 'i' } });

function searchAttribute(collectionName: string, attribute: string, text: string): Where {
  if (attribute === '_id' && !hasTextId(collectionName)) return { _id: text };
  if (attribute === 'uniqueKeySuffix' && text.trim() && !Number.isNaN(Number(text))) {
    return { uniqueKeySuffix: Number.parseInt(text, 10) };
  }
  const [, prefix, number] = (attribute === 'uniqueKeySuffix' && NUMBER_OF_MISSION.exec(text.trim())) || [];
  if (prefix) return { uniqueKeySuffix: Number(number), ...likeText('description.uniqueKeyPrefix', prefix) };
  return likeText(attribute, text);
}

/** The value of the session for which a placeholder stands; any other value is returned unchanged. */
export function replaceValueSession(value: unknown, session?: PlaceholderSession | null): unknown {
  return session && isSessionPlaceholder(value) ? resolveSessionPlaceholder(value, session) : value;
}

/** Translates one condition. With an empty list as value, the condition has no effect. */
export function exportFilterField(condition: FilterField, session?: PlaceholderSession | null): Where {
  if (condition.groups) return exportGroups(condition.groups, session) ?? { ...NOTHING };
  if (Array.isArray(condition.value) && !condition.value.length) return {};
  replacePlaceholders(condition, session);
  const { field, operator, value, type } = condition;
  if (!operator?._id || value === undefined) return { ...NOTHING };
  if (Array.isArray(value)) {
    if (condition.handleUndefined) return { [field]: { [operator._id]: value.map(orNull) } };
    if (type === FormFieldType.catalog) return exportProducts(field, operator._id, value.map(idOf) as string[]);
  }
  const point = pointOf(value);
  if (point && type === FormFieldType.address) return near(field, point, (condition.radius ?? 0) * 1000);
  if (point && operator._id === 'nearSphere') return near(field, point, condition.max);
  if (type === FormFieldType.date && operator._id === 'eq' && value) return { [field]: { days: [dayOf(value), dayOf(value)] } };
  return exportValue(condition, idOf(value));
}

/** Removes placeholders without a value from a list: as missing entries, they would select records that lack the attribute. */
function replacePlaceholders(condition: FilterField, session?: PlaceholderSession | null): void {
  const { value } = condition;
  if (!session) return;
  if (!Array.isArray(value)) condition.value = replaceValueSession(value, session);
  else if (value.some(isSessionPlaceholder)) {
    condition.value = value
      .map((entry) => replaceValueSession(entry, session))
      .filter((entry, index) => entry !== undefined || !isSessionPlaceholder(value[index]));
  }
}

const orNull = (entry: unknown) => (entry === undefined || entry === 'undefined' ? null : entry);

/** For attributes that contain quantities by the ids of products. */
function exportProducts(field: string, operator: string, ids: string[]): Where {
  if (operator === 'inq') return Object.fromEntries(ids.map((id) => [`${field}.${id}`, { gt: 0 }]));
  const absent = ids.map((id) => ({ or: [{ [`${field}.${id}`]: { exists: false } }, { [`${field}.${id}`]: { eq: 0 } }] }));
  return absent.length > 1 ? { and: absent } : absent[0];
}

/** [longitude, latitude] of a point, or of a record with a point. */
function pointOf(value: unknown): unknown[] | null {
  const point = Array.isArray(value) ? value : (value as { _geoloc?: unknown } | null)?._geoloc;
  return Array.isArray(point) ? point : null;
}

const near = (field: string, coordinates: unknown[], metres?: number): Where => ({
  [field]: {
    nearSphere: {
      $geometry: { type: 'Point', coordinates },
      $maxDistance: Math.min(metres || MAX_DISTANCE, MAX_DISTANCE),
    },
  },
});

const isRecord = (value: unknown): value is { _id?: unknown } =>
  typeof value === 'object' && value !== null && !(value instanceof Date) && !(value instanceof RegExp);

/** For records, only their id is sent. */
function idOf(value: unknown): unknown {
  if (Array.isArray(value)) return isRecord(value[0]) ? value.map((entry) => (isRecord(entry) ? entry._id : entry)) : value;
  return isRecord(value) ? value._id : value;
}

function exportValue({ field, operator, multiple }: FilterField, value: unknown): Where {
  if (value === undefined) return { ...NOTHING };
  // A regular expression can't be sent as JSON, so its text is sent.
  if (value instanceof RegExp) {
    return { [field]: { [operator._id === 'eq' ? 'regex' : operator._id]: value.source, options: value.flags } };
  }
  if (operator._id === 'eq') return { [field]: value };
  if (operator._id === 'exists' && value === true) {
    const present = { exists: true, ne: null };
    if (multiple) return { [field]: present, [`${field}.0`]: { ...present } };
    return { and: [{ [field]: { exists: true } }, { [field]: { ne: null } }] };
  }
  const isText = operator._id === 'like' || operator._id === 'nlike';
  return { [field]: { [operator._id]: value, ...(isText && { options: 'i' }) } };
}
