/** Keeps in each store's record the figures that lists and charts show: its score, and the latest of what the company measures there. */
import type { EntityBase } from '@contract/wire';
import { isDeepStrictEqual } from 'node:util';
import { DAY, changeOf, missionsSince, partsAt, scoreOf } from './store-score';
import type { BackendModule, Database, EntityInput } from '../../backend';
import { every, forEach } from '../../work/clocks';
import { stableId } from '../../database/ids';
import { clockOf } from './store-clock';

const WEEK = 7 * DAY;
/** Charts of the past have a score for each of the last weeks, and for one week in four before that. */
const [EACH_WEEK, MOST_WEEKS] = [9, 57];
/** Written silently: nobody has changed the store itself. */
const COUNTING = { operation: 'figures', isSilent: true };
const SCORE = 'healthscore';
/** So many of the latest figures of a store hold the last of each kind, and the one of a week before. */
const MOST_SALES = 1000;

interface Figure {
  value: number;
  /** The change within a week: in points for the score, in per cent for all other figures. */
  variation: number | null;
  reporting_date: Date;
}
type Sale = EntityBase & { category?: string; value?: number; reporting_date?: Date };

export const storeFiguresModule: BackendModule = {
  name: 'store-figures',
  start(backend) {
    const { database } = backend;
    const due = new Set<unknown>();
    for (const name of ['missions', 'salesdata']) {
      database.onChange(name, ({ before, after, by }) => {
        if (by?.operation !== COUNTING.operation) for (const record of [before, after]) due.add(record?.['locationRef']);
      });
    }
    const work = (stores: unknown[]) => forEach(backend, stores, (id) => keepFigures(database, String(id)));
    every(backend, 'figures', () => {
      const stores = [...due];
      due.clear();
      return work(stores);
    });
    // Scores change with the days, even where nothing happens.
    every(backend, 'scores', () => work(storeIds(database)));
  },
};

/** Works out the figures of all stores at once, before anybody reads them. */
export async function keepAllFigures(database: Database): Promise<void> {
  for (const id of storeIds(database)) await keepFigures(database, id);
}

const storeIds = (database: Database): string[] => database.collection('locations').all().map(({ _id }) => _id); // prettier-ignore

async function keepFigures(database: Database, id: string, now = Date.now()): Promise<void> {
  const stores = database.collection('locations');
  const store = stores.get(id);
  if (!store) return;
  const missions = await missionsSince(database, store, now - WEEK);
  const scoreAt = (moment: number): number | null => scoreOf(partsAt(missions, moment));
  const score = scoreAt(now);
  const today = clockOf(store).midnight(new Date(now));
  const sales = await database.collection('salesdata').readLatest({ locationRef: id }, store._tenantRef, MOST_SALES);
  const kpiData: Record<string, Figure> = {
    ...(score !== null && { [SCORE]: { value: score, variation: changeOf(score, scoreAt(now - WEEK)), reporting_date: today } }),
    ...latestOf(sales),
  };
  // Somebody may have changed the store meanwhile.
  const latest = stores.get(id);
  if (!latest) return;
  const isMeasured = Object.keys(kpiData).length > 0 || latest['kpiData'] !== undefined;
  if (isMeasured && !isDeepStrictEqual(latest['kpiData'], kpiData)) await stores.put([{ ...latest, kpiData }], COUNTING);
  await keepPastScores(database, store, now);
}

/** The latest figure of each kind, with its change since a week before. */
function latestOf(sales: readonly Sale[]): Record<string, Figure> {
  const told = sales.filter(({ category, value, reporting_date }) => category && value !== undefined && reporting_date);
  const sorted = (told as Required<Sale>[]).sort((one, other) => +other.reporting_date - +one.reporting_date);
  const categories = new Set(sorted.flatMap(({ category }) => (category === SCORE ? [] : category)));
  return Object.fromEntries(
    [...categories].map((category) => {
      const own = sorted.filter((sale) => sale.category === category);
      const { value, reporting_date } = own[0]!;
      const before = own.find((sale) => +reporting_date - +sale.reporting_date > WEEK - DAY)?.value;
      const variation = before ? Math.round((100 * (value - before)) / Math.abs(before)) : null;
      return [category, { value: Math.round(value), variation, reporting_date }];
    }),
  );
}

/** Keeps the scores of past weeks for charts, in companies that show the score. */
async function keepPastScores(database: Database, store: EntityBase, now: number): Promise<void> {
  const company = database.collection('tenants').get(String(store._tenantRef));
  const figures = (company?.['locationKpis'] ?? []) as { category?: string }[];
  if (!figures.some(({ category }) => category === SCORE)) return;
  const kept = database.collection('salesdata');
  const thisWeek = Math.floor(now / WEEK);
  const rows: EntityInput[] = [];
  // What is missing further back was missing when the week was new: there was nothing to count.
  const isUpToDate = Boolean(kept.get(stableId(store._id, SCORE, thisWeek)));
  const weeks = Array.from({ length: isUpToDate ? 0 : MOST_WEEKS }, (_, back) => thisWeek - back).filter(
    (week) => (thisWeek - week < EACH_WEEK || !(week % 4)) && !kept.get(stableId(store._id, SCORE, week)),
  );
  const missions = weeks.length ? await missionsSince(database, store, weeks.at(-1)! * WEEK) : [];
  for (const week of weeks) {
    const _id = stableId(store._id, SCORE, week);
    const date = new Date(week * WEEK);
    const value = scoreOf(partsAt(missions, +date));
    if (value === null) continue;
    const what = { title: 'HEALTHSCORE', category: SCORE, value, value_frequency: 'weekly', reporting_date: date };
    const { _tenantRef, _acl } = store;
    rows.push({ _id, _tenantRef, locationRef: store._id, ...what, _acl: { creator: null, groups: { r: _acl?.groups?.r ?? [], w: [] } }, _ect: date }); // prettier-ignore
  }
  if (rows.length) await kept.put(rows, COUNTING);
}
