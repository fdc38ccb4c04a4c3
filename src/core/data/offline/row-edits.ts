/** What writes make of the rows of a list. */
import type { EntityBase } from '@contract/wire';
import { isDeepEqual } from '@design-system/foundation/helpers/objects';
import { isOfflineId } from '../offline-id';
import type { Row } from './local-records';
import { type Unsent, finalIdOf } from './unsent-work';

type Rows = readonly Row[];

export interface OwnWrite {
  /** Members that the record lacks keep their values. */
  merge?: boolean;
  /** The record has its id already, though the backend may not know it. */
  isWhole?: boolean;
}

/** The row of a record, also by the id that it had before it was sent. */
export function findRow(rows: Rows, id: unknown): Row | undefined {
  const rowOf = (wanted: unknown): Row | undefined => rows.find(({ entity }) => entity._id === wanted);
  return rowOf(id) ?? (isOfflineId(id) ? rowOf(finalIdOf(id as string)) : undefined);
}

/** Takes in records of the backend: they replace their predecessors and stand at the end. What is unsent stays. */
export function takeIn(rows: Rows, entities: readonly EntityBase[], key = '_id'): Rows {
  if (!entities.length) return rows;
  const incoming = new Set(entities.map((entity) => entity[key]));
  const unsent = new Map(rows.filter((row) => row.unsent).map((row) => [row.entity[key], row]));
  const others = rows.filter(({ entity }) => !incoming.has(entity[key]));
  return [...others, ...entities.map((entity) => keepUnsent(entity, unsent.get(entity[key])))];
}

function keepUnsent(entity: EntityBase, row?: Row): Row {
  if (!row?.unsent) return { entity };
  const { entity: own, unsent } = row;
  if (unsent.isDeleted || unsent.isWhole || !unsent.fields) return { entity: own, unsent };
  return { entity: { ...entity, ...pick(own, unsent.fields) }, unsent };
}

/** Puts one record at the end, in the place of its predecessor. */
export function putLast(rows: Rows, entity: EntityBase, key = '_id', merge = false): Rows {
  const former = rows.find((row) => row.entity[key] === entity[key]);
  const others = rows.filter((row) => row.entity[key] !== entity[key]);
  return [...others, { entity: merge ? { ...former?.entity, ...entity } : entity, unsent: former?.unsent }];
}

/** Puts what a person wrote at the end, and notes what the backend lacks of it. */
export function putOwn(rows: Rows, written: EntityBase, { merge, isWhole }: OwnWrite): Rows {
  const former = findRow(rows, written._id);
  const known = former?.unsent?.isDeleted ? undefined : former;
  const entity = { ...(merge && known?.entity), ...written, _id: former?.entity._id ?? written._id };
  const changed = Object.keys(written).filter((name) => name !== '_id' && !isDeepEqual(known?.entity[name], written[name]));
  const unsent: Unsent = { ...known?.unsent, refusal: undefined };
  // A file that was replaced after it had been sent is sent again.
  unsent.uploaded = pick(
    unsent.uploaded,
    Object.keys(unsent.uploaded ?? {}).filter((path) => !changed.includes(fieldOf(path))),
  );
  if (isWhole) unsent.isWhole = true;
  if (!isOfflineId(entity._id)) unsent.fields = [...new Set([...(unsent.fields ?? []), ...changed])];
  const isUnsent = isOfflineId(entity._id) || unsent.isWhole || !!unsent.fields?.length;
  return [...rows.filter((row) => row !== former), { entity, ...(isUnsent && { unsent }) }];
}

/** Forgets a record; the backend is told later, unless it never knew it. */
export function deleteOwn(rows: Rows, id: string): Rows {
  const former = findRow(rows, id);
  const others = rows.filter((row) => row !== former);
  const _id = former?.entity._id ?? id;
  if (isOfflineId(_id) && !former?.unsent?.isTried) return others;
  return [...others, { entity: { _id: finalIdOf(_id) }, unsent: { isDeleted: true } }];
}

/** A record was saved at the backend while a copy of it lies here. */
export function noteSaved(rows: Rows, saved: EntityBase, sent: readonly string[]): Rows {
  const former = rows.find(({ entity }) => entity._id === saved._id);
  if (!former) return rows;
  const fields = former.unsent?.fields?.filter((field) => !sent.includes(field)) ?? [];
  const entity = { ...former.entity, ...saved, ...pick(former.entity, fields) };
  const unsent = fields.length ? { ...former.unsent, fields } : undefined;
  return rows.map((row) => (row === former ? { order: former.order, entity, unsent } : row));
}

/** Puts a record in the place of the one with the given id. */
export const replaceRow = (rows: Rows, id: string, entity: EntityBase): Rows =>
  rows
    .filter((row) => row.entity._id === id || row.entity._id !== entity._id)
    .map((row) => (row.entity._id === id ? { order: row.order, entity } : row));

/** Gives records of the backend the values that it does not have yet, and leaves out those that are deleted here. */
export function withUnsent<T extends Partial<EntityBase>>(records: T[], rows: Rows): T[] {
  const unsent = new Map(rows.filter((row) => row.unsent).map((row) => [row.entity._id, row]));
  if (!unsent.size) return records;
  return records
    .filter(({ _id }) => !unsent.get(_id as string)?.unsent?.isDeleted)
    .map((record) => {
      const row = unsent.get(record._id as string);
      return row ? { ...record, ...pick(row.entity, row.unsent?.fields ?? []) } : record;
    });
}

export const fieldOf = (path: string): string => path.split(/[.[]/)[0];

const pick = (record: Record<string, unknown> | undefined, names: readonly string[]): Record<string, unknown> =>
  Object.fromEntries(names.filter((name) => record && name in record).map((name) => [name, record?.[name]]));
