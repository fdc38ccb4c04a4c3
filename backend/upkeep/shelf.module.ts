/** Counts for each day and aisle how many best-before dates were due and dealt with, in a row that is written when the day is over. */
import type { EntityBase } from '@contract/wire';
import { type ShelfBatch, isDueToday, isTreatedToday } from '@design-system/foundation/helpers/batch-rules';
import type { Backend, BackendModule } from '../backend';
import { every, forEach } from '../clocks';
import { stableId } from '../database/ids';

const LOOK_EVERY_MS = 10 * 60_000;
/** Missing days before that are not made up for. */
const MOST_DAYS = 30;
const DAY = 86_400_000;
const SYSTEM = { userId: '', operation: 'shelf' };

export const shelfModule: BackendModule = {
  name: 'shelf',
  start(backend) {
    every(backend, LOOK_EVERY_MS, () => closeDays(backend), LOOK_EVERY_MS / 20);
  },
};

/** Writes the rows of the days that are over and have none yet, also of days on which the backend was not running. */
export async function closeDays(backend: Backend, now = new Date()): Promise<void> {
  const { database } = backend;
  const days = database.collection('productbatchdailydata');
  await forEach(backend, database.collection('aisles').all(), async (aisle) => {
    const missing: { _id: string; end: Date }[] = [];
    for (let back = 1; back <= MOST_DAYS; back++) {
      const end = new Date(now.getFullYear(), now.getMonth(), now.getDate() - back + 1, 0, 0, 0, -1);
      const _id = stableId(aisle._id, 'day', end.getFullYear(), end.getMonth(), end.getDate());
      if (days.get(_id)) break;
      missing.push({ _id, end });
    }
    const first = missing.at(-1)?.end;
    // An aisle without any batch has no rows.
    const ofAisle = { aisleRef: aisle._id };
    if (!first || !database.collection('productbatch').latest(ofAisle, aisle._tenantRef, 1).length) return;
    const counting = { ...ofAisle, or: [{ archived: { neq: true } }, { treatedDate: { gte: new Date(+first - DAY) } }] };
    const batches = database.collection('productbatch').find(counting, aisle._tenantRef);
    const location = database.collection('locations').get(String(aisle['locationRef'])) as ShelfBatch['location'];
    const rows: EntityBase[] = [];
    for (const { _id, end } of missing) {
      const { _tenantRef, locationRef, _acl } = aisle;
      const counts = countsOf(batches, { ...aisle, location }, end);
      rows.push({ _id, _tenantRef, _acl, locationRef, aisleRef: aisle._id, date: end, ...counts, _ect: end } as EntityBase);
    }
    if (rows.length) await days.put(rows, SYSTEM);
  });
}

/** The numbers of an aisle as they were at the end of that day. */
function countsOf(batches: EntityBase[], aisle: ShelfBatch['aisle'] & object, end: Date) {
  const then = batches.flatMap((batch): ShelfBatch[] => {
    const { _ect, treatedDate } = batch as { _ect?: Date; treatedDate?: Date };
    if (_ect && _ect > end) return [];
    const isLater = treatedDate && treatedDate > end;
    return [{ ...(batch as ShelfBatch), aisle, ...(isLater && { archived: false, treatedDate: null }) }];
  });
  const due = then.filter((batch) => isDueToday(batch, end));
  return {
    total: due.length,
    treated: due.filter((batch) => isTreatedToday(batch, end)).length,
    productbatchTotal: then.filter(({ archived }) => !archived).length,
  };
}
