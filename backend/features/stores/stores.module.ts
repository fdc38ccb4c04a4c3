/** How a store is doing beside the others of its tenant, and which groups stand above and below each other. */
import { storeRoutes } from '@contract/stores';
import type { HealthscoreEntry, ScoreChange, ScoreEvolution } from '@contract/stores';
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Caller } from '../../backend';
import { forbidden, invalid, notFound } from '../../http/errors';
import { checkShape } from '../../http/shapes';
import { DAY, changeOf, missionsSince, partsAt, scoreOf } from './store-score';

const POINTS = 12;
const BANDS = { startPoint: 0, groupRange: 10, numberOfGroups: 10 };
const LONGEST = 3 * 366;

export const storesModule: BackendModule = {
  name: 'stores',
  start(backend) {
    backend.serve(storeRoutes.healthScore, async (_, { caller, query }) => {
      const { storeId = '', days = '[7,30,90]' } = query;
      if (!caller.isAdmin && !hasPermission(caller.roles, 'canViewHealthscore')) throw forbidden();
      // Whoever may not read the store learns nothing of it.
      const store = backend.records.get(caller, 'locations', storeId);
      if (!store) throw notFound();
      return { data: await Promise.all(daysOf(days).map((length) => entryOf(backend, store, length))) };
    });
    backend.serve(storeRoutes.groupAncestry, (body, { caller }) => {
      checkShape(body, { groupIds: 'texts' });
      return ancestryOf(backend, caller, body.groupIds);
    });
  },
};

function daysOf(text: string): number[] {
  const days = text.replace(/[[\]]/g, '').split(',').map(Number);
  if (days.some((length) => !Number.isInteger(length) || length < 1 || length > LONGEST) || days.length > 10)
    throw invalid('"days" is a list of numbers of days');
  return days;
}

/** The store's score as its record keeps it, and lists show it. */
const keptScore = (store: EntityBase): number | undefined =>
  (store['kpiData'] as Record<string, { value?: number }> | undefined)?.['healthscore']?.value;

async function entryOf({ database }: Backend, store: EntityBase, days: number): Promise<HealthscoreEntry> {
  const now = Date.now();
  const missions = await missionsSince(database, store, now - days * DAY);
  const [parts, before] = [partsAt(missions, now), partsAt(missions, now - days * DAY)];
  const changed = (today: number | null, earlier: number | null): ScoreChange => ({ today, change: changeOf(today, earlier) });
  const score = scoreOf(parts);
  const step = (days * DAY) / POINTS;
  const evolution = Array.from({ length: score === null ? 0 : POINTS }, (_, at) => {
    const end = now - (POINTS - 1 - at) * step;
    const value = scoreOf(partsAt(missions, end));
    return value === null ? [] : { date: new Date(end).toISOString(), value };
  });
  return {
    healthscore: changed(score, scoreOf(before)),
    ...Object.fromEntries(
      Object.entries(parts).map(([name, today]) => [name, changed(today, before[name as keyof typeof before])]),
    ),
    evolution: { evolution: evolution.flat(), comparison: comparisonOf(database, store, score) },
  };
}

/** In which band of scores a store is, and how many stores of its tenant are in each band. The others are not named. */
function comparisonOf(database: Backend['database'], store: EntityBase, score: number | null): ScoreEvolution['comparison'] {
  const { startPoint, groupRange, numberOfGroups } = BANDS;
  /** Groups are numbered from 1, as charts do: a score of no points is in the first group, one of all points in the last. */
  const groupNumber = (value: number) => Math.min(numberOfGroups, Math.max(1, Math.floor((value - startPoint) / groupRange) + 1));
  const stores = database.collection('locations').all(store._tenantRef);
  const values = stores.flatMap((each) => (each._id === store._id ? score : keptScore(each)) ?? []);
  const average = values.length ? Math.round(values.reduce((sum, value) => sum + value, 0) / values.length) : null;
  const bandOf = (value: number | null = null) => ({ value, groupNumber: value === null ? null : groupNumber(value) });
  return {
    average: bandOf(average),
    myStore: bandOf(score),
    numberOfStoresInGroup: Array.from({ length: numberOfGroups }, (_, group) => ({
      groupNumber: group + 1,
      value: values.filter((value) => groupNumber(value) === group + 1).length,
    })),
    chartSettings: BANDS,
  };
}

/** The groups above and below these, as far as the caller may read them. A group's record names those that it belongs to. */
function ancestryOf({ records }: Backend, caller: Caller, groupIds: string[]): { descendants: string[]; groups: string[] } {
  const above = new Map<string, string[]>();
  const below = new Map<string, string[]>();
  for (const { _id, groups } of records.find(caller, 'groups', { fields: ['_id', 'groups'] })) {
    above.set(_id, (groups as string[] | undefined) ?? []);
    for (const id of above.get(_id) ?? []) below.set(id, [...(below.get(id) ?? []), _id]);
  }
  const allFrom = (related: Map<string, string[]>): string[] => {
    const found = new Set(groupIds.flatMap((id) => related.get(id) ?? []));
    for (const id of found) for (const next of related.get(id) ?? []) found.add(next);
    return [...found].filter((id) => above.has(id));
  };
  return { descendants: allFrom(below), groups: allFrom(above) };
}
