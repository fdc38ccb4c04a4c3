/** Compares two versions of a list. Answers the changed rows by the ids of their records, and undefined for removed ones. */
import type { Row } from './local-records';

export type Changes = ReadonlyMap<string, Row | undefined>;

export function changesOf(before: readonly Row[], after: readonly Row[]): Changes {
  const known = new Set(before);
  const staying = new Set(after.map(({ entity }) => entity._id));
  return new Map([
    ...before.flatMap(({ entity: { _id } }) => (staying.has(_id) ? [] : [[_id, undefined] as const])),
    ...after.flatMap((row) => (known.has(row) ? [] : [[row.entity._id, row] as const])),
  ]);
}

/** Changed rows come last. */
export const withChanges = (rows: readonly Row[], changes?: Changes): readonly Row[] =>
  changes?.size
    ? [...rows.filter(({ entity }) => !changes.has(entity._id)), ...[...changes.values()].filter((row) => row !== undefined)]
    : rows;
