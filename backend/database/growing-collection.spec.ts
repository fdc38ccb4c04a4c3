/*
 * Compares searches in growing collections with a plain test of every record, which serves as the
 * measure. The same list of queries runs through direct finds, finds on behalf of different
 * callers, and databases whose entries were taken away. Most tests share one backend filled before
 * the first of them, so whoever writes missions there removes them again. The tests about former
 * versions use folders of their own and change the tables of lmdb directly while the database is
 * closed.
 */
import type { EntityBase, Where } from '@contract/wire';
import { open } from 'lmdb';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestBackend, acl, startTestBackend } from '../testing/test-backend';
import { whereTest } from '../query/where';
import { LocalDatabase } from './database';

const DAY = 86_400_000;
const START = Date.parse('2026-01-01');
/**
 * The place of a record modulo 7 picks its status. With undefined the field is left out and with
 * null it is stored, so both ways of having no status occur: m0002 lacks the field, m0003 holds
 * null.
 */
const STATUS = ['finished', 'booked', undefined, null, 'archived', 'finished', 'finished'];

/** Work of two companies: each record has another mixture of state, store, owner and readers, and the later ones are not the last finished. */
const missions: EntityBase[] = Array.from({ length: 1500 }, (_, at) => ({
  _id: `m${String(at).padStart(4, '0')}`,
  _tenantRef: at % 11 ? 'garden' : 'paper',
  _acl: at % 13 ? acl([['all'], ['north'], ['north-1'], ['elsewhere']][at % 4]!, at % 5 ? 'office' : 'seller') : undefined,
  _ect: new Date(START + at * DAY),
  _lmt: new Date(START + ((at * 7) % 1500) * DAY + 1500 * DAY),
  ...(STATUS[at % 7] !== undefined && { status: STATUS[at % 7] }),
  ...(at % 7 === 0 && { finishedDate: new Date(START + ((at * 31) % 1500) * DAY) }),
  ...(at % 5 < 3 && { validated: [true, false, null][at % 5] }),
  type: at % 17 ? 'mission' : 'poll',
  locationRef: at % 3 ? `store-${at % 5}` : undefined,
  ownerRef: at % 4 ? undefined : 'seller',
  sharedWithUsersRef: at % 29 ? [] : ['seller', 'manager'],
}));

/**
 * Together they cover values that are listed, excluded, null or absent, alternatives inside and
 * outside of "and", an id that does not exist and an empty list. The bounds matter: finishedDate
 * ends at day 1499, so the condition from day 2900 on fits nothing, while _lmt runs from day 1500
 * to 2999 and leaves some records for day 2700.
 */
const QUERIES: Where[] = [
  {},
  { status: 'booked' },
  { status: { nin: ['finished', 'archived'] }, locationRef: 'store-1' },
  { and: [{ status: { inq: ['booked', null] } }, { type: { inq: ['poll'] } }] },
  {
    or: [
      { status: null, ownerRef: 'seller' },
      { and: [{ status: 'finished' }, { locationRef: { inq: ['store-2', 'store-3'] } }] },
    ],
  },
  { or: [{ locationRef: { inq: ['store-1', null] }, status: { neq: 'finished' } }, { sharedWithUsersRef: 'seller' }] },
  { status: { exists: false } },
  { status: 'finished', validated: { nin: [true, false] }, type: { inq: ['mission'] } },
  { and: [{ status: { inq: ['finished'] } }, { type: 'poll' }, { validated: false }] },
  { type: 'poll', or: [{ ownerRef: 'seller' }, { ownerRef: { inq: ['seller', 'manager'] }, status: 'finished' }] },
  { _id: { inq: ['m0003', 'm0005', 'nothing'] } },
  { ownerRef: { inq: [] } },
  { finishedDate: { gte: new Date(START + 700 * DAY) } },
  { or: [{ status: 'booked' }, { and: [{ _lmt: { gte: new Date(START + 2700 * DAY) } }, { locationRef: 'store-1' }] }] },
  {
    and: [
      { locationRef: { inq: ['store-1', 'store-2'] } },
      { or: [{ status: { ne: 'finished' } }, { finishedDate: { gte: new Date(START + 1400 * DAY) } }] },
    ],
  },
  { or: [{ finishedDate: { gte: new Date(START + 2900 * DAY) } }, { status: { inq: ['booked', null] } }] },
  { _ect: { between: [new Date(START + 40 * DAY), new Date(START + 50 * DAY)] } },
];

/**
 * Shared by the tests up to the one about long writes. Records left behind in the missions would
 * show up in the searches of others.
 */
let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
  await backend.fill({ missions });
});
afterAll(() => backend.stop());

const ids = (records: readonly EntityBase[]): string[] => records.map(({ _id }) => _id);
/**
 * The measure for the searches: every mission is tested by itself, and those of the other company
 * are left out. The result keeps the order of the list, which is that of the ids, since they are
 * padded with zeros.
 */
const fitting = (where: Where, all = missions): string[] => {
  const fits = whereTest(where);
  return ids(all.filter((record) => record._tenantRef === 'garden' && fits(record)));
};

it.each(QUERIES)('finds what a look at every record finds: %j', (where) => {
  // Nothing is sorted here, so the search must also return the records in the order of their ids.
  expect(ids(backend.database.collection('missions').find(where, 'garden'))).toEqual(fitting(where));
});

// Each field has 3001 values to choose from. A search that looked up every pair of them would need
// about nine million looks.
it('keeps nobody waiting for long lists of values', () => {
  const others = Array.from({ length: 3000 }, (_, at) => `other-${at}`);
  const where = { ownerRef: { inq: ['seller', ...others] }, type: { inq: ['poll', ...others] } };
  expect(ids(backend.database.collection('missions').find(where, 'garden'))).toEqual(fitting(where));
});

it.each(['seller', 'manager', 'office', 'admin'] as const)(
  'shows the latest first, and all that they may read, to the %s',
  (who) => {
    const caller = backend.caller(who);
    for (const where of QUERIES) {
      const all = backend.records.find(caller, 'missions', { where });
      // Who may read a record is asked for each one by itself: so nothing leads past a record.
      const readable = fitting(where).filter((id) => backend.records.get(caller, 'missions', id));
      // The search for a caller must agree with asking for each record singly, in content and in
      // order.
      expect(ids(all)).toEqual(readable);
      for (const field of ['_lmt', 'finishedDate']) {
        // Records without the date have no defined place among the latest, so they are left out of
        // the comparison.
        const dated = all.filter((record) => record[field] instanceof Date);
        // No two missions share a date: 7 and 31 have no factor in common with 1500, so the
        // remainders are all different. The order of the latest three is therefore unambiguous.
        const latest = dated.sort((a, b) => Number(b[field]) - Number(a[field])).slice(0, 3);
        const page = backend.records.find(caller, 'missions', { where, order: [`${field} DESC`], limit: 3 });
        // Where fewer than three records have the date, the page may go on with others. Just the
        // dated beginning is compared.
        expect(ids(page).slice(0, latest.length)).toEqual(ids(latest));
      }
    }
  },
);

it('finds events by the days on which they are, whenever they were written', async () => {
  const events = Array.from({ length: 1500 }, (_, at) => {
    // The days of the events run in another order than their writing. e1499 was written last, but
    // e857 starts last, because 857 * 7 = 5999 leaves 1499. A search that took one date for the
    // other would show the wrong three.
    const startDate = new Date(START + ((at * 7) % 1500) * DAY);
    return {
      _id: `e${at}`,
      _tenantRef: 'garden',
      startDate,
      endDate: new Date(+startDate + DAY),
      _lmt: new Date(START + at * DAY),
    };
  });
  await backend.fill({ calendarEvents: events as EntityBase[] });
  const find = (query: object) => ids(backend.records.find(backend.caller('admin'), 'calendarEvents', query));
  const latestBy = (field: '_lmt' | 'startDate') => ids(events.toSorted((a, b) => +b[field] - +a[field]).slice(0, 3));
  for (const field of ['_lmt', 'startDate'] as const) {
    expect(find({ order: [`${field} DESC`], limit: 3 })).toEqual(latestBy(field));
  }
  // The ends lie one day after the starts, on days 1 to 1500, so days 1498, 1499 and 1500 fit.
  expect(find({ where: { endDate: { gte: new Date(START + 1498 * DAY) } } })).toHaveLength(3);
});

it('estimates how many there are only where that is allowed, and comes near', async () => {
  const { token } = (await backend.call(null, 'POST', '/auth/login', { username: 'office', password: 'correct horse' })).body;
  const filter = encodeURIComponent(JSON.stringify({ where: { type: 'mission' }, order: ['_lmt DESC'], limit: 3 }));
  // The number is read from the header of the answer, as the body holds at most the three records
  // of the limit.
  const count = async (headers: object) =>
    Number((await backend.call({ token }, 'GET', `/api/missions?filter=${filter}`, undefined, headers)).headers['x-total-count']);
  const exact = await count({});
  expect(exact).toBe(backend.records.count(backend.caller('office'), 'missions', { where: { type: 'mission' } }));
  // With the extra header the count may be off, but by less than a tenth of the exact one.
  expect(Math.abs((await count({ 'x-loose-count': 'true' })) - exact)).toBeLessThan(exact / 10);
});

it('shows a change before the disk has it, and afterwards', async () => {
  const collection = backend.database.collection('missions');
  const [open, done] = [{ status: 'booked', ownerRef: 'gardener' }, { status: 'finished', ownerRef: 'gardener' }]; // prettier-ignore
  const found = () => [open, done].map((where) => collection.find(where, 'garden').length);
  // The promise is kept and not awaited: the look that follows must already see the change. The
  // same goes for the second write and the deletion.
  const writes = [collection.put([{ _id: 'new', _tenantRef: 'garden', ...open }])];
  const states = [found()];
  writes.push(collection.put([{ _id: 'new', _tenantRef: 'garden', ...done }]));
  states.push(found());
  await Promise.all(writes);
  states.push(found());
  const gone = collection.delete(['new']);
  states.push(found());
  await gone;
  // Traced in order: booked after the first put, finished after the second, unchanged once both
  // are stored, gone right after the call to delete, and still gone when that is stored.
  expect([...states, found()]).toEqual([[1, 0], [0, 1], [0, 1], [0, 0], [0, 0]]); // prettier-ignore
});

it('finds the same while a long write lets others be answered', async () => {
  const collection = backend.database.collection('missions');
  const where = { status: 'booked', locationRef: 'store-1' };
  const before = ids(collection.find(where, 'garden'));
  let isWriting = true;
  // These records are finished while the search asks for booked ones, so its result must stay the
  // same from the first look to the last.
  const more = Array.from({ length: 3000 }, (_, at) => ({ _id: `more-${at}`, _tenantRef: 'garden', status: 'finished' }));
  const writing = collection.put(more).finally(() => (isWriting = false));
  let looks = 0;
  while (isWriting) {
    expect(ids(collection.find(where, 'garden'))).toEqual(before);
    looks++;
    // Without this turn of the event loop the write could not go on, and the loop would never end.
    await new Promise(setImmediate);
  }
  await writing;
  // More than three looks show that the write did let others in between. The new records have no
  // locationRef and are found by null; some missions may fit as well, hence at least 3000.
  expect([looks > 3, collection.find({ status: 'finished', locationRef: null }, 'garden').length >= 3000]).toEqual([true, true]);
  // The backend is shared, so the missions are put back to what fitting expects.
  await collection.delete(more.map(({ _id }) => _id));
});

/**
 * Sorted, so that the order in which read returns the records plays no part in the comparison.
 */
const sorted = async (database: LocalDatabase, where: Where) =>
  ids(await database.collection('missions').read(where, 'garden')).sort();

// Without a place all entries are removed, as if none had ever been made. With m0700 the entries
// up to that id stay, as after a start that stopped there.
it.each([undefined, 'm0700'])('finds records of former versions, also when the first start was broken off at %s', async (at) => {
  const dataDir = mkdtempSync(join(tmpdir(), 'former-'));
  const use = async (work: (database: LocalDatabase) => unknown) => {
    const database = new LocalDatabase(dataDir, console.error);
    await work(database);
    await database.close();
  };
  await use((database) => database.seed({ missions }));
  const root = open({ path: join(dataDir, 'database'), maxDbs: 8 });
  const indexes = root.openDB<[number, string], string[]>({ name: 'ways', dupSort: true, encoding: 'ordered-binary' });
  const made = root.openDB<object, string>({ name: 'waysMade' });
  // The second part of an entry is the id of its record, so this picks the entries of the records
  // after the given place.
  const gone = [...indexes.getRange()].filter(({ value }) => !at || value[1] > at);
  // One key can hold many entries, so the value must be named too, or all entries under the key
  // would go.
  await Promise.all(gone.map(({ key, value }) => indexes.remove(key, value)));
  // Keeps the version and sets the place, from which the next start goes on. Without any progress
  // it begins with the first record.
  if (at) await made.put('missions', { ...made.get('missions'), at });
  else await made.remove('missions');
  await root.close();
  await use(async (database) => {
    const found: string[][] = [];
    // One search after the other on the newly opened database, which must first make the missing
    // entries.
    for (const where of QUERIES) found.push(await sorted(database, where));
    expect(found).toEqual(QUERIES.map((where) => fitting(where)));
  });
  rmSync(dataDir, { recursive: true });
});

it('finds what a former version wrote when somebody went back to it after an update', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'former-'));
  const booked = async (work?: (database: LocalDatabase) => unknown) => {
    const database = new LocalDatabase(dataDir, console.error);
    await work?.(database);
    const found = await sorted(database, { status: 'booked' });
    await database.close();
    return found;
  };
  const [first, second, third] = ['m1', 'm2', 'm3'].map((_id) => ({ _id, _tenantRef: 'garden', status: 'booked' }));
  // The starting point has entries that fit: m1 is booked, m2 is finished, and m3 does not exist
  // yet.
  expect(await booked((database) => database.seed({ missions: [first!, { ...second!, status: 'finished' }] }))).toEqual(['m1']);
  const root = open({ path: join(dataDir, 'database'), maxDbs: 12 });
  root.openDB({ name: 'order' });
  const records = root.openDB<EntityBase, string[]>({ name: 'records', sharedStructuresKey: Symbol.for('structures') });
  // Written straight into the table of records, so no entries change. They still lead to m1 as
  // booked and to m2 as finished, and nothing leads to m3.
  for (const record of [{ ...first!, status: 'finished' }, second!, third!]) await records.put(['missions', record._id], record);
  await root.close();
  // Asked in two separate openings: the first must notice that the entries no longer fit, and the
  // second must find the same with what the first one left.
  expect([await booked(), await booked()]).toEqual([['m2', 'm3'], ['m2', 'm3']]); // prettier-ignore
  rmSync(dataDir, { recursive: true });
});
