/** How a store is doing beside the others of its tenant, and which groups stand above and below each other. */
import { storeRoutes } from '@contract/stores';
import type { HealthscoreEntry, ScoreChange, ScoreEvolution } from '@contract/stores';
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Caller } from '../backend';
import { forbidden, invalid, notFound } from '../errors';
import { checkShape } from '../shapes';

const DAY = 86_400_000;
const POINTS = 12;
const BANDS = { startPoint: 0, groupRange: 10, numberOfGroups: 10 };
const LONGEST = 3 * 366;

export const storesModule: BackendModule = {
  name: 'stores',
  start(backend) {
    backend.serve(storeRoutes.healthScore, (_, { caller, query }) => {
      const { storeId = '', days = '[7,30,90]' } = query;
      if (!caller.isAdmin && !hasPermission(caller.roles, 'canViewHealthscore')) throw forbidden();
      // Whoever may not read the store learns nothing of it.
      const store = backend.records.get(caller, 'locations', storeId);
      if (!store) throw notFound();
      return { data: daysOf(days).map((length) => entryOf(backend, store, length)) };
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

interface KeptScore {
  value?: number;
  /** In a week. */
  variation?: number;
  /** Where they are missing they are counted from the missions. */
  parts?: Record<string, KeptScore>;
}

const scoreOf = (store: EntityBase): KeptScore =>
  (store['kpiData'] as Record<string, KeptScore> | undefined)?.['healthscore'] ?? {};
const timeOf = (date: unknown): number => (date instanceof Date ? date.getTime() : NaN);
const inPercent = (part: number, whole: number): number | null => (whole ? Math.round((100 * part) / whole) : null);

function entryOf({ database }: Backend, store: EntityBase, days: number): HealthscoreEntry {
  const now = Date.now();
  const missions = database.collection('missions').find({ locationRef: store._id }, store._tenantRef);
  const between = (field: string, start: number, end: number) =>
    missions.filter((mission) => timeOf(mission[field]) >= start && timeOf(mission[field]) < end);
  const partsOf = (start: number, end: number): Record<'review' | 'operations' | 'stock', number | null> => {
    const finished = between('finishedDate', start, end);
    const judged = finished.filter(({ validated }) => typeof validated === 'boolean');
    const due = between('duedate', start, end);
    const scores = finished.flatMap(({ score }) => (score as { value?: number } | undefined)?.value ?? []);
    return {
      review: inPercent(judged.filter(({ validated }) => validated).length, judged.length),
      operations: inPercent(due.filter(({ status }) => status === 'finished').length, due.length),
      stock: scores.length ? Math.round(scores.reduce((sum, score) => sum + score, 0) / scores.length) : null,
    };
  };
  const [current, before] = [partsOf(now - days * DAY, now), partsOf(now - 2 * days * DAY, now - days * DAY)];
  const kept = scoreOf(store);
  // In a longer time more has changed, but not every week as much.
  const changed = ({ value, variation }: KeptScore): ScoreChange => ({
    today: value ?? null,
    change: variation === undefined ? null : Math.round(variation * Math.sqrt(days / 7)),
  });
  const parts = Object.entries(current).map(([name, today]): [string, ScoreChange] => {
    const part = kept.parts?.[name];
    const earlier = before[name as keyof typeof before];
    return [name, part ? changed(part) : { today, change: today === null || earlier === null ? null : today - earlier }];
  });
  const { today: value, change } = changed(kept);
  const step = (days * DAY) / POINTS;
  const evolution = Array.from({ length: value === null ? 0 : POINTS }, (_, at) => {
    const end = now - (POINTS - 1 - at) * step;
    const { operations } = partsOf(end - step, end);
    // The score came here from what it was, with the ups and downs of the work.
    const trend = (value ?? 0) - (change ?? 0) * (1 - at / (POINTS - 1));
    const swing = at === POINTS - 1 || operations === null ? 0 : (operations - (current.operations ?? operations)) / 10;
    return { date: new Date(end).toISOString(), value: Math.round(Math.min(100, Math.max(0, trend + swing))) };
  });
  return {
    healthscore: { today: value, change },
    ...Object.fromEntries(parts),
    evolution: { evolution, comparison: comparisonOf(database, store) },
  };
}

/** Where the store stands among all of its tenant; no other store is named. */
function comparisonOf(database: Backend['database'], store: EntityBase): ScoreEvolution['comparison'] {
  const { startPoint, groupRange, numberOfGroups } = BANDS;
  /** From 1, as charts number them: no points stand in the first group, all of them in the last. */
  const groupNumber = (value: number) => Math.min(numberOfGroups, Math.max(1, Math.floor((value - startPoint) / groupRange) + 1));
  const stores = database.collection('locations').all(store._tenantRef);
  const values = stores.flatMap((each) => scoreOf(each).value ?? []);
  const average = values.length ? Math.round(values.reduce((sum, value) => sum + value, 0) / values.length) : null;
  const bandOf = (value: number | null = null) => ({ value, groupNumber: value === null ? null : groupNumber(value) });
  return {
    average: bandOf(average),
    myStore: bandOf(scoreOf(store).value),
    numberOfStoresInGroup: Array.from({ length: numberOfGroups }, (_, group) => ({
      groupNumber: group + 1,
      value: values.filter((value) => groupNumber(value) === group + 1).length,
    })),
    chartSettings: BANDS,
  };
}

/** Groups name those that they belong to. The caller hears only of groups that they may read. */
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
