/*
 * Checks that figures taken from the census equal those found by reading the records, and that
 * they survive changes and restarts. The first three tests call one shared backend as an
 * administrator and a seller, and run the counting to its end with `atOnce` or stop it midway to
 * let others write. The tests after a restart need no backend: each opens a database in a
 * directory of its own, saves a snapshot of the counts, changes records, and compares what a new
 * start makes of both with a fresh count.
 */
import type { EntityBase } from '@contract/wire';
import { open } from 'lmdb';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { LocalDatabase } from '../database/database';
import { newId } from '../database/ids';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';
import { atOnce } from '../work/turns';
import { usageOf } from '../work/usage';
import { censusOf, countAhead } from './census';

let backend: TestBackend;
beforeAll(async () => (backend = await startTestBackend()));
afterAll(() => backend.stop());

/** More than are read rather than looked up. */
const MANY = 4000;

it('knows how many records each person reads, whatever becomes of them', async () => {
  const { database } = backend;
  const missions = database.collection('missions');
  const made = Array.from({ length: MANY }, (_, at) => ({
    _id: `m${at}`,
    _tenantRef: 'garden',
    type: at % 2 ? 'mission' : 'todo',
    locationRef: `store-${at % 3}`,
    _acl: acl([at % 5 ? 'north-1' : 'all']),
    _ect: new Date(at),
  }));
  await backend.fill({ missions: made });
  const count = async (who: 'admin' | 'seller', where: object) =>
    (await backend.call(who, 'POST', '/api/missions/count', { where, subQuery: [] })).body as number;
  // The position matters below: the administrator is asked first, so `known[0]` is his count of
  // everything and `known[3]` his count of the title `Sweep`.
  const questions = [{}, { type: 'mission' }, { or: [{ locationRef: 'store-1' }, { status: 'finished' }] }, { title: 'Sweep' }];
  const counts = async () => {
    const found: number[] = [];
    for (const who of ['admin', 'seller'] as const) for (const where of questions) found.push(await count(who, where));
    return found;
  };
  const read = await counts();

  // Some change while they are counted, and one is deleted before its turn.
  const work = countAhead(database, () => false);
  // Stops partway, so that the changes below meet a census that has begun but is not complete.
  for (let step = 0; step < 100; step++) work.next();
  // Awaited only after the counting is over, so the deletion is under way while the rest is
  // counted.
  const going = missions.delete(['m3900']);
  // One record is from the beginning and one from near the end. Each has to be counted once, with
  // its new title, whether or not the counting had already passed it.
  await missions.put([3, 3800].map((at) => ({ ...missions.get(`m${at}`)!, status: 'finished', title: 'Sweep' })));
  atOnce(work);
  await going;
  expect(atOnce(censusOf(database, 'missions').isReady('garden'))).toBe(true);
  const known = await counts();
  expect(known[0]).toBe(read[0]! - 1);
  expect(known[3]).toBe(2);
  // Without the running counts the answers have to come from the records as they are now, and must
  // be the same.
  censusOf(database, 'missions').forget();
  expect(await counts()).toEqual(known);
});

it('adds up charts as if the records were read', async () => {
  const { database } = backend;
  // Fields are missing on purpose, since spreading 0 adds nothing. `chart1` is finished on 2
  // February, validated, with a score of 1; `chart4` has neither status nor date; `chart9` is
  // finished, but without a verdict.
  const missions = Array.from({ length: MANY }, (_, at) => ({
    _id: `chart${at}`,
    _tenantRef: 'garden',
    ...(at % 4 && {
      status: 'finished',
      finishedDate: new Date(2026, at % 12, 1 + (at % 28), 23),
      ...(at % 3 && { validated: at % 3 === 1 }),
    }),
    locationRef: `store-${at % 7}`,
    ...(at % 6 && { score: { value: at % 11, of: 10 } }),
    _acl: acl([at % 5 ? 'north-1' : 'all']),
  }));
  await backend.fill({ missions });
  const sum = { value: { $sum: 1 } };
  const day = { $dateToString: { date: '$finishedDate', format: '%Y-%m', timezone: 'UTC' } };
  const verdict = { $cond: [{ $eq: ['$validated', true] }, 'good', { $ifNull: ['$status', 'open'] }] };
  const year = { and: [{ finishedDate: { gte: '2026-03-05T00:00:00.000Z' } }, { locationRef: { neq: 'store-3' } }] };
  // The first four ask only for what the census holds of missions: its fields, `finishedDate` and
  // `score.value`. The last three need `score.of`, `_id` and `_ect`, which it does not hold.
  const charts: [where: object, pipeline: object[]][] = [
    [{}, [{ $project: { locationRef: 1, verdict } }, { $group: { _id: { of: '$locationRef', verdict: '$verdict' }, ...sum } }]],
    [
      year,
      [
        { $match: { status: 'finished', finishedDate: { $type: 9 } } },
        { $project: { day } },
        { $group: { _id: '$day', ...sum } },
      ],
    ],
    [year, [{ $group: { _id: null, latest: { $max: '$finishedDate' }, ...sum } }]],
    [{}, [{ $group: { _id: '$locationRef', score: { $avg: '$score.value' }, ...sum } }]],
    // These have to be read.
    [{}, [{ $project: { score: { of: 1 } } }, { $group: { _id: '$score.of', ...sum } }]],
    [{}, [{ $match: { _id: { $in: ['chart1', 'chart2'] } } }, { $group: { _id: '$status', ...sum } }]],
    [{}, [{ $group: { _id: '$_ect', ...sum } }, { $count: 'days' }]],
  ];
  const all = async () => {
    const answers: unknown[] = [];
    for (const who of ['admin', 'seller'] as const)
      for (const [where, options] of charts) {
        const params = { collectionName: 'missions', where, options };
        const { body } = await backend.call(who, 'POST', '/api/businesslogic/aggregateQuery', { params });
        // Sorted as text, because the order of the groups does not matter here.
        answers.push(body.data.map((row: unknown) => JSON.stringify(row)).sort());
      }
    return answers;
  };
  censusOf(database, 'missions').forget();
  const read = await all();
  atOnce(countAhead(database, () => false));
  const looked = vi.spyOn(database.collection('missions'), 'search');
  expect(await all()).toEqual(read);
  // Three charts that need the records, for two people each, make 6 searches. A higher number
  // would mean that a chart the census can answer was read after all.
  expect(looked).toHaveBeenCalledTimes(6);
  // The collection is shared with the next test, which must not go on with the spy.
  looked.mockRestore();
});

it('counts long values for whoever has written them, since they stay in memory', async () => {
  // The existing records are counted before the first measurement, so that this work is not taken
  // for a part of what the seller adds.
  atOnce(censusOf(backend.database, 'missions').kinds('garden'));
  const used = () => usageOf(backend.caller('seller')).usedOf({ name: 'database', most: 0, every: 0 });
  // Each mission carries 100 values of 1000 characters, 100,000 in all.
  const [before, usersRef] = [used(), Array.from({ length: 100 }, (_, at) => `${at}`.padEnd(1000, 'x'))];
  // The second mission repeats the values of the first, so both new and known values are covered.
  for (const _ of ['new', 'known']) {
    expect((await backend.call('seller', 'POST', '/api/missions', { type: 'todo', title: 'Sweep', usersRef })).status).toBe(200);
  }
  const counted = (used() - before) / 50 / 100_000;
  // Rounding leaves room for the small fields: a use between 7.5 and just under 12.5 million
  // passes.
  expect(Math.round(counted)).toBe(2);
});

describe('After a restart', () => {
  let dataDir: string;
  let database: LocalDatabase;
  // Replaces the shared variable, so that the helpers below work with the database opened last.
  const start = () => (database = new LocalDatabase(join(dataDir, 'data'), console.error));
  const copy = (from: string, to: string) => cpSync(join(dataDir, from), join(dataDir, to), { recursive: true, force: true });

  /** How many missions each company has of each kind, and on which days they were finished. */
  const figures = () => {
    const census = censusOf(database, 'missions');
    // Lists are sorted, since restored counts may hold their kinds and rows in another order than
    // fresh ones.
    return ['garden', 'paper'].map((tenantId) => {
      const days: unknown[] = [];
      atOnce(census.each(tenantId, {}, () => true, ({ title }, moment, score) => days.push([title, moment, score]))); // prettier-ignore
      return [[...atOnce(census.kinds(tenantId))].map(({ record, count }) => JSON.stringify([record, count])), days.map(String)].map((list) => list.sort()); // prettier-ignore
    });
  };
  const change = async (title: string) => {
    const missions = database.collection('missions');
    // `m2` exists and keeps its other fields. `m30` and `m31` are beyond the 30 stored at first,
    // so the first call creates them with nothing but these three fields.
    await missions.put([2, 30, 31].map((at) => ({ ...missions.get(`m${at}`), _id: `m${at}`, _tenantRef: 'garden', title })));
    await missions.delete(['m4']);
    await database.seed({ missions: [{ ...missions.get('m7')!, title: 'Seeded' }] });
  };

  beforeEach(async () => {
    dataDir = mkdtempSync(join(tmpdir(), 'census-'));
    const missions = Array.from({ length: 30 }, (_, at) => ({
      _id: `m${at}`,
      _tenantRef: at % 5 ? 'garden' : 'paper',
      // Some long titles are forgotten with their last record.
      title: `${'Title '.repeat(50)}${at % 3 && at}`,
      ...(at % 2 && { status: 'finished', finishedDate: new Date(at), score: { value: at } }),
    }));
    await start().seed({ missions });
    // Counts both companies first, since `save` does nothing before the census is loaded.
    figures();
    // The 30 records are far fewer than the changes that `save` waits for by default, hence the 1.
    await censusOf(database, 'missions').save(1);
    // Comes after the snapshot, so each test starts with writes that the saved figures lack.
    await change('Changed');
  });
  afterEach(async () => {
    await database.close();
    rmSync(dataDir, { recursive: true });
  });

  // Fails after its first part, so that a snapshot is left half written.
  const cutOff = function* () {
    yield { tenantId: 'garden', values: [] };
    throw new Error('cut off');
  };
  const restart = async () => {
    await database.close();
    start();
  };
  it.each<[what: string, happens: () => unknown, isCountedAnew?: boolean]>([
    ['the figures hold what was written since they were saved', () => undefined],
    ['they hold what was written during that', () => Promise.all([censusOf(database, 'missions').save(1), change('Meanwhile')])],
    [
      'they do so when the next saving was cut off',
      async () => {
        await expect(database.snapshots.save('missions', 'next', cutOff)).rejects.toThrow('cut off');
        await change('Changed again');
      },
    ],
    [
      'an older copy of the data has the figures of then',
      async () => {
        // Closed before each copying, as the files are replaced as a whole. The later change and
        // its snapshot are then overwritten by the older files, and neither may show in the
        // figures.
        await database.close();
        copy('data', 'older');
        start();
        figures();
        await change('Later');
        await censusOf(database, 'missions').save(1);
        await database.close();
        copy('older', 'data');
        start();
      },
    ],
    ['what was counted in another way is counted anew', () => database.snapshots.save('missions', 'other', () => []), true],
  ])('%s', async (_, happens, isCountedAnew = false) => {
    await happens();
    await restart();
    // The census goes through the records with `each` only when it counts them, so a call shows
    // that the snapshot was not used.
    const reading = vi.spyOn(database.collection('missions'), 'each');
    const found = figures();
    expect(reading.mock.calls.length > 0).toBe(isCountedAnew);
    // With no snapshot left, the next start has to count the records themselves, which gives the
    // figures to compare with.
    database.snapshots.forget();
    await restart();
    expect(found).toEqual(figures());
  });

  it('all are counted anew when a former version has written meanwhile', async () => {
    await database.close();
    // Writes past `LocalDatabase`, straight into its files. `m1` is a record that `change` leaves
    // alone, so its new title can only come from this write.
    const root = open({ path: join(dataDir, 'data/database'), maxDbs: 12 });
    const records = root.openDB<EntityBase, string[]>({ name: 'records', sharedStructuresKey: Symbol.for('structures') });
    await records.put(['missions', 'm1'], { ...records.get(['missions', 'm1'])!, title: 'Gone back' });
    await root.openDB<string, string[]>({ name: 'versions' }).put(['missions', `${newId()}-m1`], 'garden');
    await root.close();
    start();
    await change('Changed since');
    // The second round shows that the outdated snapshot does not come back at a later start.
    for (const _ of ['now', 'after the next restart']) {
      expect(JSON.stringify(figures())).toContain('Gone back');
      await restart();
    }
  });
});
