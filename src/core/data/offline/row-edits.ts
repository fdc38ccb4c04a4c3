/** Changes the rows of a list when records are written. */
import type { EntityBase } from '@contract/wire';
import { isDeepEqual } from '@helpers/objects';
import { isOfflineEntity, isOfflineId } from '../offline-id';
import { isPlainList } from '../update-document';
import type { Row } from './local-records';
import { type Gone, type Unsent, finalIdOf } from './unsent-work';

type Rows = readonly Row[];

/** Members that are no change for the backend: it has an id of its own for the record, and knows no `isOffline`. */
const LOCAL_MEMBERS = ['_id', 'isOffline'];

export interface OwnWrite {
  /** Members that the written record lacks keep their values. */
  merge?: boolean;
  /** The record has its final id already, but the backend may not have the record yet: all of it has to be sent. */
  isWhole?: boolean;
  /** The record was created offline. When it is no longer in the list, it may have been sent. */
  isKnown?: boolean;
  /** The record as the user had read it; the local copy may be older. */
  before?: EntityBase;
}

/** The row of a record, also by the id that it had before it was sent. */
export function findRow(rows: Rows, id: unknown): Row | undefined {
  const rowOf = (wanted: unknown): Row | undefined => rows.find(({ entity }) => entity._id === wanted);
  return rowOf(id) ?? (isOfflineId(id) ? rowOf(finalIdOf(id as string)) : undefined);
}

/** Takes in records of the backend. They replace their former versions and come last; changes that are not yet sent stay. */
export function takeIn(rows: Rows, entities: readonly EntityBase[], key = '_id'): Rows {
  const news = withoutSent(entities, rows);
  if (!news.length) return rows;
  const incoming = new Set(news.map((entity) => entity[key]));
  const unsent = new Map(rows.filter((row) => row.unsent).map((row) => [row.entity[key], row]));
  const others = rows.filter(({ entity }) => !incoming.has(entity[key]));
  return [...others, ...news.map((entity) => keepUnsent(entity, unsent.get(entity[key])))];
}

/** Leaves out records that are still here under their offline ids, because the answer to their upload got lost. */
function withoutSent<T extends Partial<EntityBase>>(records: readonly T[], rows: Rows): readonly T[] {
  const ids = new Set(rows.filter(({ entity }) => isOfflineEntity(entity)).map(({ entity }) => finalIdOf(entity._id)));
  return ids.size ? records.filter(({ _id }) => !ids.has(_id as string)) : records;
}

function keepUnsent(entity: EntityBase, row?: Row): Row {
  if (!row?.unsent) return { entity };
  // The backend knows no offline ids, so this record was changed by a feature on this device.
  if (isOfflineEntity(entity)) return { entity, unsent: withoutTries(row.unsent) };
  const { entity: own, unsent } = row;
  return unsent.gone || unsent.isWhole ? row : { entity: { ...entity, ...pick(own, unsent.fields) }, unsent };
}

/** Forgets what earlier tries have sent: features don't tell which fields they change, so all is sent again. */
const withoutTries = (unsent: Unsent): Unsent => ({ ...unsent, uploaded: undefined, triedFields: undefined });

/** Replaces a record by a new version, which comes last. */
export function putLast(rows: Rows, entity: EntityBase, key = '_id', merge = false): Rows {
  const former = rows.find((row) => row.entity[key] === entity[key]);
  const others = rows.filter((row) => row.entity[key] !== entity[key]);
  const unsent = former?.unsent && withoutTries(former.unsent);
  return [...others, { entity: merge ? { ...former?.entity, ...entity } : entity, ...(unsent && { unsent }) }];
}

/** Takes in what the user wrote, as the last row, and notes which fields are to be sent. */
export function putOwn(rows: Rows, written: EntityBase, { merge, isWhole, isKnown, before }: OwnWrite, now: number): Rows {
  const former = findRow(rows, written._id);
  const known = former?.unsent?.gone ? undefined : former;
  // If a record created offline is no longer here, it was sent meanwhile and has its final id now.
  const _id = former?.entity._id ?? (merge && !isWhole ? finalIdOf(written._id) : written._id);
  // Fields that a change does not name keep their values, as at the backend.
  const entity = { ...((merge || !isWhole) && known?.entity), ...written, _id };
  const mayBeSent = isKnown && !isWhole && !former;
  const nothing: Unsent = { fields: {}, ...(mayBeSent && { isTried: true, triedFields: {} }) };
  const { fields, uploaded = {}, lists, ...journal } = known?.unsent ?? nothing;
  // With `before`, every field that was written is a change, even if the local copy already has that value.
  const isNews = (name: string): boolean => !!before || !isDeepEqual(known?.entity[name], written[name]);
  const changed = Object.keys(written).filter((name) => !LOCAL_MEMBERS.includes(name) && isNews(name));
  const formerList = (name: string): [string, string[]][] => {
    const list = before ? (before[name] ?? []) : known?.entity[name];
    return !(name in fields) && isPlainList(list) && isPlainList(written[name] ?? []) ? [[name, list]] : [];
  };
  const unsent = {
    ...journal,
    lists: { ...lists, ...Object.fromEntries(changed.flatMap(formerList)) },
    // Each change gets a later time than the one before, even when the clock was set back.
    fields: { ...fields, ...Object.fromEntries(changed.map((name) => [name, Math.max(now, (fields[name] ?? 0) + 1)])) },
    // A new file in the place of one that was sent has to be sent as well.
    uploaded: Object.fromEntries(Object.entries(uploaded).filter(([path]) => !changed.includes(path.split(/[.[]/)[0]))),
    isWhole: isWhole || journal.isWhole,
  };
  const isUnsent = isOfflineEntity(entity) || unsent.isWhole || Object.keys(unsent.fields).length > 0;
  return [...rows.filter((row) => row !== former), isUnsent ? { entity, unsent } : { entity }];
}

/**
 * Hides a record that the user has deleted, archived or restored, until the backend was told. A record that the backend
 * never got is simply removed.
 */
export function removeOwn(rows: Rows, id: string, gone: Gone, goneSince: number): Rows {
  const former = findRow(rows, id);
  const others = rows.filter((row) => row !== former);
  const entity: EntityBase = former?.entity ?? { _id: finalIdOf(id) };
  const unsent: Unsent = { fields: {}, ...former?.unsent, gone, goneSince };
  if (gone === 'archived' || !isOfflineEntity(entity)) return [...others, { entity, unsent }];
  return unsent.isTried
    ? [...others, { entity: { _id: finalIdOf(entity._id) }, unsent: { fields: {}, gone, goneSince } }]
    : others;
}

/** Shows a record again that was archived on this device; the backend is no longer asked to archive it. */
export function takeBack(rows: Rows, id: string): Rows {
  const archived = findRow(rows, id);
  if (archived?.unsent?.gone !== 'archived') return rows;
  const { entity, unsent } = archived;
  const { gone: _, goneSince: __, ...rest } = unsent;
  const isUnsent = isOfflineEntity(entity) || rest.isWhole || Object.keys(rest.fields).length > 0;
  return [...rows.filter((row) => row !== archived), isUnsent ? { entity, unsent: rest } : { entity }];
}

/**
 * Takes in the backend's answer to a write. Fields that `unsentOf` still counts as unsent keep their local values. `id` is
 * the record's id before it was saved.
 */
export function settle(rows: Rows, saved: EntityBase, unsentOf: (row: Row) => Unsent, id = saved._id): Rows {
  const former = rows.find(({ entity }) => entity._id === id);
  if (!former) return rows;
  const unsent = unsentOf(former);
  const { isOffline: _, ...known } = id === saved._id ? former.entity : saved;
  const entity = { ...known, ...saved, ...pick(former.entity, unsent.fields) };
  const isUnsent = !!unsent.gone || Object.keys(unsent.fields).length > 0;
  const row: Row = { order: former.order, entity, ...(isUnsent && { unsent }) };
  return rows
    .filter((other) => other === former || other.entity._id !== saved._id)
    .map((other) => (other === former ? row : other));
}

/** What was written to a row since it was `read`, including that its record was deleted. */
export function changesSince(read: Row, now: Row): Unsent {
  const changed = Object.keys(now.entity).filter(
    (name) => !LOCAL_MEMBERS.includes(name) && !isDeepEqual(now.entity[name], read.entity[name]),
  );
  const fields = Object.fromEntries(changed.map((name) => [name, now.unsent?.fields[name] ?? Date.now()]));
  const lists = Object.fromEntries(
    changed.flatMap((name): [string, string[]][] => {
      const sent = read.entity[name];
      return isPlainList(sent) ? [[name, sent]] : [];
    }),
  );
  return { fields, lists, gone: now.unsent?.gone, goneSince: now.unsent?.goneSince };
}

/** Puts a record in the place of the one with the given id. */
export const replaceRow = (rows: Rows, id: string, entity: EntityBase): Rows =>
  rows
    .filter((row) => row.entity._id === id || row.entity._id !== entity._id)
    .map((row) => (row.entity._id === id ? { order: row.order, entity } : row));

/**
 * Adds the user's unsent changes to records of the backend, and leaves out those that he has deleted. Changes that were
 * unsent `before` count too, as the records may be older than their upload.
 */
export function withUnsent<T extends Partial<EntityBase>>(records: readonly T[], rows: Rows, before: Rows = []): T[] {
  const unsent = new Map([...before, ...rows].filter((row) => row.unsent).map((row) => [row.entity._id, row]));
  return withoutSent(records, rows)
    .filter(({ _id }) => ['restored', undefined].includes(unsent.get(_id as string)?.unsent?.gone))
    .map((record) => {
      const row = unsent.get(record._id as string);
      return row ? { ...record, ...pick(row.entity, row.unsent?.fields ?? {}) } : record;
    });
}

const pick = (record: Record<string, unknown>, fields: object): Record<string, unknown> =>
  Object.fromEntries(Object.keys(fields).flatMap((name) => (name in record ? [[name, record[name]]] : [])));
