/** The row that a write leaves in the history of its record. */
import type { EntityBase } from '@contract/wire';
import type { HistoryRow, WriteOrigin } from '../backend';
import { areEqual } from '../query/values';
import { newId } from './ids';

export function historyRow(before: EntityBase | undefined, after: EntityBase | undefined, by: WriteOrigin): HistoryRow {
  const doc = (after ?? before) as EntityBase;
  const now = new Date();
  return {
    _id: `${newId()}-${doc._id}`,
    _ect: now,
    _lmt: now,
    ...(doc._tenantRef === undefined ? {} : { _tenantRef: doc._tenantRef }),
    doc,
    operation: {
      ctxData: JSON.stringify({ userId: by.userId ?? null }),
      currentInstance: JSON.stringify(before && after ? changedValues(before, after) : (before ?? null)),
      where: JSON.stringify(by.where ?? { _id: doc._id }),
      daoMethodName: by.operation ?? (after ? (before ? 'update' : 'create') : 'delete'),
    },
  };
}

/** The first row of a record without history, such as one of the demo: as it was, so that its first change can be undone. */
export function formerRow(before: EntityBase): HistoryRow {
  const date = new Date((before._lmt ?? before._ect ?? Date.now()) as Date | number);
  return { ...historyRow(undefined, before, { userId: before._acl?.creator ?? undefined }), _ect: date, _lmt: date };
}

/** The record that a row of the history belongs to. */
export const recordIdOfRow = (rowId: string): string => rowId.slice(rowId.indexOf('-') + 1);

/** The fields that the write changed, with what stood there before; null where nothing did. */
function changedValues(before: EntityBase, after: EntityBase): Record<string, unknown> {
  const changed = Object.keys({ ...before, ...after }).filter((field) => !areEqual(before[field], after[field]));
  return Object.fromEntries(changed.map((field) => [field, before[field] ?? null]));
}
