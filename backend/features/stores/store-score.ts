/** How a store is doing: how much of its work was well done, was done at all, and how well its audits went. */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../../backend';

export const DAY = 86_400_000;
/** A score counts what was finished or due this long before it. */
const COUNTED = 30 * DAY;

export type Parts = Record<'review' | 'operations' | 'stock', number | null>;

const timeOf = (date: unknown): number => (date instanceof Date ? date.getTime() : NaN);
const inPercent = (part: number, whole: number): number | null => (whole ? Math.round((100 * part) / whole) : null);
const averageOf = (values: readonly number[]): number | null =>
  values.length ? Math.round(values.reduce((sum, value) => sum + value, 0) / values.length) : null;

/** The missions that count for the store's scores since then. */
export function missionsSince(database: Database, { _id, _tenantRef }: EntityBase, since: number): Promise<EntityBase[]> {
  const counts = { gte: new Date(since - COUNTED) };
  const where = { locationRef: _id, or: [{ finishedDate: counts }, { duedate: counts }] };
  return database.collection('missions').read(where, _tenantRef);
}

/** The parts as they were at that moment: what is done or judged later does not change them. */
export function partsAt(missions: readonly EntityBase[], end: number): Parts {
  const within = (field: string) =>
    missions.filter((mission) => timeOf(mission[field]) >= end - COUNTED && timeOf(mission[field]) < end);
  const finished = within('finishedDate');
  // Whoever refuses a request does not judge the work of the store.
  const judged = finished.filter(
    ({ type, validated, validatedDate }) =>
      type !== 'service' && typeof validated === 'boolean' && !(timeOf(validatedDate) >= end),
  );
  const done = missions.filter(({ status, finishedDate }) => status === 'finished' && !(timeOf(finishedDate) >= end));
  const isDone = new Set(done.map(({ _id }) => _id));
  // A mission that stays open when somebody takes it is done as his copy. Paused ones wait for nobody.
  const isCopied = new Set(done.map(({ bookedFromRef }) => bookedFromRef));
  const due = within('duedate').filter(({ _id, status }) => status !== 'archived' && !isCopied.has(_id));
  return {
    review: inPercent(judged.filter(({ validated }) => validated).length, judged.length),
    operations: inPercent(due.filter(({ _id }) => isDone.has(_id)).length, due.length),
    stock: averageOf(finished.flatMap(({ score }) => (score as { value?: number } | undefined)?.value ?? [])),
  };
}

/** The average of the parts; null without any. */
export const scoreOf = (parts: Parts): number | null => averageOf(Object.values(parts).flatMap((part) => part ?? []));

/** The difference of two scores; null when one of them is missing. */
export const changeOf = (now: number | null, before: number | null): number | null =>
  now === null || before === null ? null : now - before;
