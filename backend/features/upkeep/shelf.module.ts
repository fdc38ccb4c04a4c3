/** Counts for each day and aisle how many best-before dates were due and dealt with, in a row that is written when the day is over. */
import type { EntityBase } from '@contract/wire';
import { type ShelfBatch, isDueToday, isTreatedToday } from '@helpers/batch-rules';
import { dayOf } from '@helpers/dates';
import type { Backend, BackendModule, Database } from '../../backend';
import { areEqual } from '../../query/values';
import { every, forEach } from '../../work/clocks';
import { oncePer } from '../../work/once-per';
import { stableId } from '../../database/ids';
import { archiveName } from '../../database/names';
import { clockOf, type StoreClock } from '../stores/store-clock';

/** Missing days before that are not made up for. */
const MOST_DAYS = 30;
const DAY = 86_400_000;
const SYSTEM = { userId: '', operation: 'shelf' };

export const shelfModule: BackendModule = {
  name: 'shelf',
  start(backend) {
    every(backend, 'shelf', () => closeDays(backend));
    backend.database.onChange('productbatch', ({ before, after }) => {
      const treated = after?.['treatedDate'];
      if (!(treated instanceof Date) || areEqual(treated, before?.['treatedDate'])) return;
      const [late, aisle] = [lateIn(backend.database), String(after?.['aisleRef'])];
      const known = late.get(aisle);
      if (!known || treated < known) late.set(aisle, treated);
    });
  },
};

/** By aisle: the first moment at which something was dealt with since its days were last closed. It may have waited for a network. */
const lateIn = oncePer((_: Database) => new Map<string, Date>());

/**
 * Writes the rows of the days that are over in each store and have none yet, also of days on which the backend was not running, and anew
 * those of days from which more has arrived since.
 */
export async function closeDays(backend: Backend, now = new Date()): Promise<void> {
  const { database } = backend;
  const days = database.collection('productbatchdailydata');
  await forEach(backend, database.collection('aisles').all(), async (aisle) => {
    const ofPlace = (stores: string) => database.collection(stores).get(String(aisle['locationRef']));
    const open = ofPlace('locations');
    const closed = open ? undefined : ofPlace(archiveName('locations'));
    const store = open ?? closed;
    const clock = clockOf(store);
    const today = clock.at(now);
    const late = lateIn(database).get(aisle._id);
    lateIn(database).delete(aisle._id);
    const again = late && clock.at(late).setHours(0, 0, 0, 0);
    const missing: { _id: string; noon: Date }[] = [];
    for (let back = 1; back <= MOST_DAYS; back++) {
      const noon = new Date(today.getFullYear(), today.getMonth(), today.getDate() - back, 12);
      const _id = stableId(aisle._id, 'day', noon.getFullYear(), noon.getMonth(), noon.getDate());
      if (days.get(_id) && !(again && noon.getTime() > again)) break;
      missing.push({ _id, noon });
    }
    const first = missing.at(-1)?.noon;
    // An aisle without any batch has no rows.
    const ofAisle = { aisleRef: aisle._id };
    if (!first || !database.collection('productbatch').latest(ofAisle, aisle._tenantRef, 1).length) return;
    const since = new Date(clock.momentOf(first).getTime() - DAY);
    const counting = { ...ofAisle, or: [{ archived: { neq: true } }, { treatedDate: { gte: since } }] };
    const batches = await database.collection('productbatch').read(counting, aisle._tenantRef);
    const location = store as ShelfBatch['location'];
    const rows: EntityBase[] = [];
    for (const { _id, noon } of missing) {
      const { _tenantRef, locationRef, _acl } = aisle;
      const counts = countsOf(batches, { ...aisle, location }, noon, clock);
      // At noon it is the same day for readers in most other places.
      const date = clock.momentOf(noon);
      // Nothing is missed while a store is closed.
      const total = closed ? counts.treated : counts.total;
      rows.push({ _id, _tenantRef, _acl, locationRef, aisleRef: aisle._id, date, ...counts, total, _ect: date } as EntityBase);
    }
    if (rows.length) await days.put(rows, SYSTEM);
  });
}

/** The numbers of an aisle as they were at the end of that day, by the clock of its store. */
function countsOf(batches: EntityBase[], aisle: ShelfBatch['aisle'] & object, day: Date, clock: StoreClock) {
  const midnight = clock.momentOf(new Date(day.getFullYear(), day.getMonth(), day.getDate() + 1));
  const then = batches.flatMap((batch): ShelfBatch[] => {
    const { _ect, treatedDate } = batch as { _ect?: Date; treatedDate?: Date };
    if (_ect && _ect >= midnight) return [];
    const isLater = treatedDate && treatedDate >= midnight;
    return [{ ...onClock(batch, clock), aisle, ...(isLater && { archived: false, treatedDate: null }) }];
  });
  const due = then.filter((batch) => isDueToday(batch, day));
  return {
    total: due.length,
    treated: due.filter((batch) => isTreatedToday(batch, day)).length,
    productbatchTotal: then.filter(({ archived }) => !archived).length,
  };
}

/** The batch with its dates as the clock of the store shows them: the rules for batches go by the clock of this machine. */
function onClock(batch: EntityBase, clock: StoreClock): ShelfBatch {
  const dates = ['treatedDate', 'outOfStockInitialDate'].flatMap((name) => {
    const value = batch[name];
    return value instanceof Date ? [[name, clock.at(value)]] : [];
  });
  return { ...batch, ...Object.fromEntries(dates), date: dayOf(batch['date'], (moment) => clock.at(moment)) } as ShelfBatch;
}
