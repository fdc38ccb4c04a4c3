/** What the backend does unasked goes on, whatever somebody has stored. */
import type { EntityBase } from '@contract/wire';
import { rmSync } from 'node:fs';
import { connect } from '../testing/listener';
import { acl, DAILY, startTestBackend } from '../testing/test-backend';
import { EVERY_COMPANY } from '../database/companies';

/**
 * Each breaks another careless assumption: the first throws as soon as it is turned into a string
 * or a number, `null` has no properties, `[[]]` is a list without a usable entry, and -5 is a
 * number out of range. 'circle' is only a mark, which `sillyRecords` replaces.
 */
const SILLY: unknown[] = [{ toString: 1, valueOf: 1 }, null, [[]], {}, -5, 'circle'];
const [MINUTE, DAY] = [60_000, 86_400_000];

/** Records with all fields that clocks and listeners read, each with the same value. Records that can lie in others lie in themselves. */
function sillyRecords(value: unknown, at: number): Record<string, EntityBase[]> {
  // The position of the value makes the id, so that records of different values stand side by side
  // instead of replacing each other.
  const _id = `silly-${at}`;
  // For 'circle' each field holds the record's own id: a comment with `parentRef` 'silly-5' is
  // itself 'silly-5', and whoever follows such references comes back to where he was.
  const silly = value === 'circle' ? _id : value;
  const own = { _id, _tenantRef: 'garden', _acl: acl(['all'], 'seller') };
  const all = (...names: string[]) => Object.fromEntries(names.map((name) => [name, silly]));
  return {
    feeds: [{ ...own, postType: 'schedule', ...all('startDate', 'group', 'pollRef', 'broadcastRef') }],
    missions: [
      { ...own, status: 'scheduled', hasWorkflow: true, ...all('validFrom', 'workflowState', 'descriptionRef', 'ownerRef') },
    ],
    missiondescriptions: [
      {
        ...own,
        type: 'mission',
        recurrenceType: 'recurring',
        active: true,
        recurring: true,
        ...all('recurrence', 'storesQuery', 'slides', 'workflow', 'plansRef', 'order', 'points', 'publishedDate'),
      },
      { ...own, _id: `${_id}-lesson`, type: 'lesson', plansRef: [_id], ...all('points', 'pointsPerQuestion', 'order', 'slides') },
    ],
    plans: [{ ...own, ...all('planRef', 'missiondescriptionsRef', 'autoAssignmentGroups', 'group', 'users', 'availableFor') }],
    courses: [{ ...own, planRef: _id, ownerRef: 'seller', ...all('missiondescriptionsRef', 'assignmentDate') }],
    lessons: [{ ...own, planRef: _id, ownerRef: 'seller', validated: true, descriptionRef: `${_id}-lesson`, ...all('points') }],
    locations: [
      {
        ...own,
        activateWaitlist: true,
        ...all('openingHours', 'maxServing', 'defaultServeDuration', 'bookingTimeSlotIncr', 'listChanges', 'group', 'title'),
      },
    ],
    aisles: [{ ...own, ...all('locationRef', 'withdrawalDelay', 'markdownDelay', 'stockDelay') }],
    productbatch: [{ ...own, aisleRef: _id, ...all('date', 'treatedDate', 'outOfStockInitialDate', 'archived') }],
    folders: [{ ...own, ...all('parent') }],
    files: [{ ...own, folder: _id, ...all('parent') }],
    comments: [{ ...own, ...all('parentRef', 'entityRef', 'entityType') }],
    questionsAnswers: [{ ...own, isVerified: true, ...all('questionRef') }],
    incentives: [{ ...own, ...all('participants') }],
    broadcasts: [{ ...own, ...all('userRef', 'channelId') }],
  };
}

/** Records of the other company that are due within two days, one of which is over. */
const own = { _tenantRef: 'paper', _acl: acl(['paper-all'], 'stranger') };
/**
 * The two start dates lie half a minute after this file is loaded, so the backend must be up
 * before its clocks can find them due. `milk` has been on the shelf for three days, so there are
 * days that are over to count.
 */
const DUE: Record<string, EntityBase[]> = {
  feeds: [{ _id: 'news', ...own, postType: 'schedule', startDate: new Date(Date.now() + MINUTE / 2) }],
  missions: [{ _id: 'opens', ...own, status: 'scheduled', validFrom: new Date(Date.now() + MINUTE / 2) }],
  locations: [{ _id: 'shop', ...own, title: 'Shop', activateWaitlist: true }],
  missiondescriptions: [
    {
      _id: 'daily',
      ...own,
      type: 'mission',
      recurrenceType: 'recurring',
      recurrence: DAILY,
      active: true,
      recurring: true,
      storesQuery: { query: { where: {} } },
    },
  ],
  aisles: [{ _id: 'shelf', ...own, locationRef: 'shop', withdrawalDelay: 0 }],
  productbatch: [{ _id: 'milk', ...own, aisleRef: 'shelf', date: new Date(), _ect: new Date(Date.now() - 3 * DAY) }],
};

describe('one record stops nobody', () => {
  // Stays registered for both tests. It collects errors that nobody caught, such as those thrown
  // in a timer, which would not reach the test by themselves.
  const failed = vi.fn();
  beforeAll(() => process.on('uncaughtException', failed));
  afterAll(() => process.off('uncaughtException', failed));
  afterEach(() => {
    // Before the check, so that the real clock is back even if the check fails.
    vi.useRealTimers();
    expect(failed.mock.calls).toEqual([]);
  });

  // The silly records belong to one company and the due ones to another. A clock that gave up at
  // the first record that fails would leave some of the due work undone, and one of the waits
  // below would run out.
  it('neither the start nor a clock: in the other company is done what is due', async () => {
    const first = await startTestBackend();
    for (const [at, value] of SILLY.entries()) await first.fill(sillyRecords(value, at));
    await first.fill(DUE);
    // The data stays on the disk for the second backend, which thus meets all these records while
    // it starts, not only afterwards.
    await first.app.close();

    // Only intervals and the date are faked. `setTimeout` and the network go on in real time,
    // which the connection of the reader needs.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
    const backend = await startTestBackend({ dataDir: first.settings.dataDir });
    const stored = (name: string) => backend.database.collection(name);
    const reader = await connect(backend, 'stranger');
    await reader.ask({ join: 'feeds_stranger' });
    /** Waits in steps in which the reader gives signs of life. */
    const until = (isDone: () => unknown) =>
      vi.waitFor(
        async () => {
          // Five such steps take the clock past the start dates, which are at most 30 seconds
          // away.
          await vi.advanceTimersByTimeAsync(6_000);
          await reader.settle();
          expect(isDone()).toBeTruthy();
        },
        { timeout: 20_000, interval: 1 },
      );
    // The news has reached the reader, and the mission is no longer 'scheduled'.
    await until(() => reader.received.length && !stored('missions').get('opens')!['status']);
    // Open or closed does not matter here: that the field is there shows that the clock has come
    // as far as this store.
    await until(() => stored('locations').get('shop')!['isOpen'] !== undefined);
    await until(() => stored('publicationDates').get('daily'));
    // This moves the date but fires no timer. The intervals run again in the steps of the next
    // `until`, and then see a day on which `daily` is due again.
    vi.setSystemTime(Date.now() + 2 * DAY);
    await until(() => stored('missions').find({ descriptionRef: 'daily' }, EVERY_COMPANY).length);
    await until(() => stored('productbatchdailydata').find({ aisleRef: 'shelf' }, EVERY_COMPANY).length);
    // `opens` and the one made from `daily` for the only store of this company. A third would be a
    // repetition, or a mission of the other company.
    expect((await backend.call('stranger', 'POST', '/api/missions/query', { where: {} })).body).toHaveLength(2);
    await backend.stop();
    // After the end of the backend that works in this directory.
    rmSync(first.settings.dataDir, { recursive: true });
  });

  // Here the listeners of `onChange` are tested instead of the clocks: each record is changed and
  // later deleted, and what they write in answer must cease.
  it('nor whoever answers a change, and he comes to an end', async () => {
    const backend = await startTestBackend();
    for (const [at, value] of SILLY.entries()) {
      const records = sillyRecords(value, at);
      await backend.fill(records);
      for (const [name, list] of Object.entries(records)) {
        const collection = backend.database.collection(name);
        await collection.put(
          list.map((record) => ({ ...record, title: 'Touched' })),
          { userId: 'seller' },
        );
        // The change has to be in the history before the next collection has its turn.
        await vi.waitFor(() => expect([...collection.history()].length).toBeGreaterThan(0));
      }
      // Gives the listeners time for their answers, which may themselves be changes that others
      // answer.
      await new Promise((done) => setTimeout(done, 100));
      const count = () =>
        Object.keys(records).reduce((sum, name) => sum + [...backend.database.collection(name).history()].length, 0);
      const before = count();
      await new Promise((done) => setTimeout(done, 200));
      // A listener that answers its own changes would go on writing, and the count would grow
      // during the 200 milliseconds. The value is compared with itself only so that a failure
      // shows which one it was.
      expect([value, count()]).toEqual([value, before]);
      for (const [name, list] of Object.entries(records)) {
        // Listeners such as that of the comments act only when a record goes, with `before` but no
        // `after`, so the change above has not reached that part of them.
        await backend.database.collection(name).delete(list.map(({ _id }) => _id), { userId: 'seller' }); // prettier-ignore
      }
    }
    // After all that, the listeners must still do their work for the other company.
    const folder = { _id: 'plans', name: 'Plans', _tenantRef: 'paper' };
    await backend.fill({ folders: [folder], files: [{ ...folder, _id: 'plan', folder: 'plans' }] });
    await backend.call('stranger', 'DELETE', '/api/folders/plans');
    // The folder lay in no other, so `moveUp` writes the file back without the field. The listener
    // does not hand on its promise, so the answer to the request may come before this is done.
    await vi.waitFor(() => expect(backend.database.collection('files').get('plan')).not.toHaveProperty('folder'));
    await backend.stop();
  });
});
