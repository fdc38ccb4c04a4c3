/** What each setting of a campaign's editor does for the people who get the missions. */
import type { GenerationProgress } from '@contract/campaigns';
import type { EntityBase } from '@contract/wire';
import type { SeedContext } from '../../backend';
import { stableId } from '../../database/ids';
import { seed as campaigns } from '../../seed/campaigns';
import { seed as places } from '../../seed/locations';
import { seed as people } from '../../seed/people';
import { acl, DAILY, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { lookAtCalendar } from './campaigns.module';

/**
 * `publish` sends this name along and listens for the same one, so progress on another channel
 * does not end its wait.
 */
const CHANNEL = 'missiongeneratenowait_1';
const HOUR = 3_600_000;
const DAY = 24 * HOUR;
/**
 * Midnight UTC, more than six and at most seven days ahead: at noon of day 20,000 the sum is
 * 20,007.5, which is cut to day 20,007, six and a half days away.
 */
const NEXT_WEEK = new Date(Math.floor(Date.now() / DAY + 7) * DAY);
const own = { _tenantRef: 'garden', _acl: acl(['all'], 'office') };
const person = (_id: string, locationRef: string, role: string): EntityBase => ({
  ...own,
  _id,
  firstName: _id,
  locationRef,
  role,
});
/**
 * The store is part of the id, so bread in Lyon and bread in Nice stay two records.
 */
const aisle = (title: string, locationRef: string, tags: string[]): EntityBase => ({ ...own, _id: `${locationRef}-${title}`, locationRef, tags }); // prettier-ignore

describe('A setting of a campaign', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    // One of the three people has another role and one of the three aisles has no tags, so a
    // filter by role or by tag leaves two of three and shows that it works.
    await backend.fill({
      locations: ['lyon', 'nice'].map((_id) => ({ ...own, _id, title: _id, group: ['north-1'] })),
      user: [person('ann', 'lyon', 'SELLER'), person('bob', 'lyon', 'MANAGER'), person('cid', 'nice', 'SELLER')],
      aisles: [aisle('bread', 'lyon', ['fresh']), aisle('wine', 'lyon', []), aisle('bread', 'nice', ['fresh'])],
    });
  });
  afterEach(() => backend.stop());

  const all = () => backend.database.collection('missions').find({}, 'garden');
  // The settings of a test come last, so they can replace the type as well. The id stays `window`,
  // which `publish` asks for.
  const write = (campaign: object) =>
    backend.fill({ missiondescriptions: [{ ...own, _id: 'window', title: 'Window', type: 'mission', ownerRef: 'office', ...campaign }] }); // prettier-ignore
  /** Publishes as the client does, with the campaign's own settings. */
  const publish = async (locationQuery: object = { where: {} }): Promise<unknown> => {
    // The campaign is read anew for each publication, so what a test has changed since, such as a
    // price, is sent too.
    const { _acl, ...missionGenerate } = backend.database.collection('missiondescriptions').get('window')!;
    const params = { missionDescriptionIds: ['window'], missionGenerate, locationQuery, channel: CHANNEL };
    // Listening starts before the request goes out, as progress may be told before the answer is
    // there. The end is reached when the count equals the total; a message without a count stands
    // at -1 and cannot match by accident.
    const published = new Promise((resolve) => {
      backend.realtime.publish = (_, channel, message) => {
        const { count = -1, total } = message as GenerationProgress;
        if (channel === CHANNEL && count === total) resolve(total);
      };
    });
    const { body } = await backend.call('office', 'POST', '/api/businesslogic/generateMissions', { params });
    // A refused publication gives the name of its error at once, rather than waiting for progress
    // that may never come.
    return body.error?.name ?? published;
  };

  // prettier-ignore
  it.each<[does: string, settings: object, fields: string[], found: unknown[][]]>([
    ['gives each store a mission', {}, ['locationRef', 'ownerRef'], [['lyon', undefined], ['nice', undefined]]],
    ['gives each person there one', { publishOnUsers: true }, ['locationRef', 'ownerRef'], [['lyon', 'ann'], ['lyon', 'bob'], ['nice', 'cid']]],
    ['gives each person of some roles one', { publishOnUsers: true, roles: ['SELLER'] }, ['ownerRef'], [['ann'], ['cid']]],
    ['gives each aisle one', { publishOnAisles: true }, ['aisleRef'], [['lyon-bread'], ['lyon-wine'], ['nice-bread']]],
    ['gives each aisle with some tags one', { publishOnAisles: true, aislesTags: ['fresh'] }, ['aisleRef'], [['lyon-bread'], ['nice-bread']]],
    ['numbers the missions', { uniqueKeyPrefix: 'WIN' }, ['uniqueKeySuffix'], [[1], [2]]],
    ['lets them wait for their day', { validFrom: NEXT_WEEK }, ['status'], [['scheduled'], ['scheduled']]],
    ['says until when', { duedate: NEXT_WEEK }, ['duedate'], [[NEXT_WEEK], [NEXT_WEEK]]],
    ['says until when there is something to do', { type: 'todo', todo: { duedate: NEXT_WEEK } }, ['duedate'], [[NEXT_WEEK], [NEXT_WEEK]]],
    ['lets what comes again forget a date of its own', { recurrenceType: 'recurring', recurrence: DAILY, duedate: new Date(0), validUntil: new Date(0), validFrom: NEXT_WEEK }, ['duedate', 'validUntil', 'status'], [[undefined, undefined, undefined], [undefined, undefined, undefined]]],
  ])('%s', async (_, settings, fields, found) => {
    await write(settings);
    expect(await publish()).toBe(found.length);
    // Sorting compares the rows as text, so the order in which missions were made does not matter,
    // but the expected rows must stand in that order.
    expect(all().map((mission) => fields.map((field) => (mission as EntityBase)[field])).sort()).toEqual(found);
  });

  it('counts people where each gets one, and neither those who have left nor what follows from an answer', async () => {
    const missions = backend.database.collection('missions');
    const by = { userId: 'ann', operation: 'test' };
    const numbers = async (): Promise<unknown> => {
      const { body } = await backend.call('office', 'POST', '/api/businesslogic/getCampaignStats', {
        params: { ids: ['window'] },
      });
      return body.data[0].campaignStats;
    };
    await write({ publishOnUsers: true, recurrenceType: 'permanent' });
    await publish();
    const [own] = missions.find({ ownerRef: 'ann' }, 'garden');
    // The to-do is a copy of Ann's mission without the mark that each person gets one, and it
    // names that mission as its origin.
    const { publishOnUsers: _, ...todo } = own!;
    await missions.put(
      [
        { ...own!, status: 'finished' },
        { ...todo, _id: 'todo', type: 'todo', originalMissionId: own!._id },
      ],
      by,
    );
    // One of three people has finished, which makes 1/3; counted by stores it would be one of two.
    // Bob and Cid are the two available, so the open to-do is left out.
    expect(await numbers()).toMatchObject({ completionRate: 1 / 3, availableCount: 2 });
    await backend.call('office', 'POST', '/api/businesslogic/campaignPause', { params: { ids: ['window'] } });
    // Pausing archives the two open missions. The finished one keeps its status, and so does the
    // to-do, which somebody still has to do.
    expect([missions.get('todo')?.['status'], await numbers()]).toMatchObject([undefined, { archivedCount: 2 }]);
    // This one is booked by Bob but was not made for him. When he is gone it is open again, while
    // his own archived mission no longer counts: two archived become one.
    await missions.put([{ ...own!, _id: 'shared', publishOnUsers: undefined, ownerRef: 'bob', status: 'booked' }], by);
    await backend.database.collection('user').delete(['bob']);
    // What follows from a deletion may still be under way when `delete` returns, so the figures
    // are asked for until they fit.
    await vi.waitFor(async () => expect(await numbers()).toMatchObject({ archivedCount: 1, availableCount: 1, bookedCount: 0 }));
  });

  // Made for the next Mondays, or for those of later years. On Fridays, the Thursday of the week is over.
  it.each([0, 1, 200].flatMap((weeks) => [[weeks, 'Monday'] as const, [weeks, 'Friday'] as const]))(
    'gives a to-do of each round the day and hour that its author wrote, %s weeks before the first, on a %s',
    async (weeks, day) => {
      const monday = new Date(Date.UTC(2026, 0, 5, 8));
      // The time that has passed since the latest Monday at eight. Without it, the faked clock
      // below would depend on the weekday on which the test runs.
      const since = (Date.now() - +monday) % (7 * DAY);
      // The clock is set to nine o'clock on the coming Monday or Friday, an hour after the round
      // begins. Only `Date` is faked, so that timers, which the backend may wait for, still run.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - since + (day === 'Friday' ? 11 : 7) * DAY + HOUR });
      onTestFinished(() => void vi.useRealTimers());
      // With 0 weeks the start lies a week back, with 1 it is the faked present, and with 200 it
      // is 199 weeks ahead.
      const date = new Date(Math.max(+monday, Date.now()) + (weeks - 1) * 7 * DAY);
      const options = { frequency: 'ZUVEXAWEEK', interval: 1, byhour: 8, weekOptions: { byweekday: ['MONDAY'] } };
      const recurrence = { options, schedule: { start: { date } }, timeZone: 'UTC' };
      // A Thursday at six.
      const duedate = new Date(+monday + 3 * DAY + 10 * HOUR);
      // The row has the same date as the to-do itself, as both must be moved to the round.
      const values = [{ text: { value: 'Clean' }, duedate: { value: duedate } }];
      await write({ type: 'todo', recurrenceType: 'recurring', recurrence, todo: { duedate, values } });
      await publish();
      const { todo } = all()[0] as unknown as { todo: { duedate: Date; values: { duedate: { value: Date } }[] } };
      const due = todo.duedate;
      expect([due.getUTCDay(), due.getUTCHours(), due.getUTCMinutes()]).toEqual([4, 18, 0]);
      // From Monday at nine, Thursday at six in the evening is 3 days and 9 hours away; from
      // Friday at nine, it is 6 days and 9 hours. Within eight days there is just one such
      // Thursday, so these bounds settle which week is meant.
      expect(+due - Date.now()).toBeGreaterThan(0);
      expect(+due - Date.now()).toBeLessThan(8 * DAY);
      expect(todo.values[0]!.duedate.value).toEqual(due);
    },
  );

  it.each([
    ['at once', undefined],
    ['on its day', NEXT_WEEK],
  ])('tells those who may do it, %s and once, also after a second publication', async (_, notifyScheduledDate) => {
    const told = () => {
      // Taking the mails out empties the list, so each call tells only what was sent since the
      // call before.
      const notices = backend.mails.splice(0).filter(({ subject }) => subject === 'Window');
      return notices.flatMap(({ to }) => to).sort();
    };
    // Dan has no store and, like Bob, a role that the campaign leaves out, so neither may be told.
    await backend.fill({ user: [{ ...own, _id: 'dan', role: 'MANAGER' }] });
    await write({ notify: true, notifyScheduledDate, roles: ['SELLER'] });
    // Each publication reaches one store and so one seller. Looking at the calendar for the same
    // day twice must not tell anybody again.
    await publish({ where: { _id: 'lyon' } });
    await publish({ where: { _id: 'nice' } });
    await lookAtCalendar(backend);
    const atOnce = told();
    await lookAtCalendar(backend, NEXT_WEEK);
    const later = told();
    await lookAtCalendar(backend, NEXT_WEEK);
    expect(told()).toEqual([]);
    const sellers = ['ann', 'cid'];
    expect([atOnce, later]).toEqual(notifyScheduledDate ? [[], sellers] : [sellers, []]);
  });

  it('says what a mission earns by the hand of an administrator alone', async () => {
    const price = async (who: 'manager' | 'admin', amount: number): Promise<unknown> => {
      await backend.call(who, 'PATCH', '/api/missiondescriptions/window', { price: amount });
      // The stored price is what counts, whatever the request was answered with.
      return backend.database.collection('missiondescriptions').get('window')?.['price'];
    };
    // The manager is an editor here, so it is the price alone that is kept from him, not the
    // campaign.
    await write({ editorsRef: ['manager'] });
    expect([await price('manager', 90), await price('admin', 5), await price('manager', 90)]).toEqual([undefined, 5, 5]);
    await publish();
    expect(all().map((mission) => mission['price'])).toEqual([5, 5]);
  });

  it('shows a poll once, however often it is published, and none while it is paused', async () => {
    const open = () => all().filter(({ status }) => !status).length;
    await write({ type: 'poll', recurrenceType: 'recurring', recurrence: DAILY, active: true, recurring: true });
    await publish();
    // Somebody has asked for this in his answer, and it is still to be done.
    const todo = { _id: 'todo', type: 'todo', descriptionRef: 'window', originalMissionId: 'answer', ownerRef: 'seller' };
    await backend.fill({ missions: [{ ...todo, _tenantRef: 'garden' }] });
    await publish();
    await lookAtCalendar(backend);
    for (let day = 1; day <= 3; day++) await lookAtCalendar(backend, new Date(Date.now() + day * DAY));
    // Open are the to-do and the latest poll. The other four of the six are earlier polls, which
    // were closed when the next one came.
    expect([open(), all().length]).toEqual([2, 6]);
    await backend.call('office', 'PATCH', '/api/missiondescriptions/window', { archived: true });
    expect(await publish()).toBe('CAMPAIGNISPAUSED');
  });

  it('stops when whoever asked for it is gone, which its editors hear, and goes on for whoever activates it again', async () => {
    const stored = () => backend.database.collection('missiondescriptions').get('window');
    const nextDay = async (day: number) => {
      await lookAtCalendar(backend, new Date(Date.now() + day * DAY));
      return all().map(({ creatorRef }) => creatorRef);
    };
    await write({
      type: 'poll',
      recurrenceType: 'recurring',
      recurrence: DAILY,
      active: true,
      recurring: true,
      editorsRef: ['ann'],
    });
    await nextDay(0);
    await backend.database.collection('user').delete(['office']);
    // The round of this day is left out because its owner no longer exists.
    expect(await nextDay(1)).toEqual([]);
    expect(stored()).toMatchObject({ recurring: false, recurrenceStopped: true });
    expect(backend.mails).toMatchObject([{ kind: 'push', subject: 'Window' }]);
    await backend.call('admin', 'PATCH', '/api/missiondescriptions/window', { recurring: true, recurrenceStopped: null });
    // The same day is looked at again: the round that was left out can still be made, now in the
    // name of whoever switched it on.
    expect(await nextDay(1)).toEqual(['admin']);
  });

  it('keeps the promise of the demo for a month: nothing is late when it appears', async () => {
    const tenant = { _id: 'a'.repeat(24), name: 'marigold', domain: 'marigold.example', edition: 'tolvarin' } as const;
    const today = new Date();
    const id = (...words: (string | number)[]) => stableId(tenant._id, ...words);
    // A fixed `random` and ids derived from words give the same demo at each run.
    const context: SeedContext = { tenant, scale: 0.5, today, id, random: () => 0.5, demoPassword: '' };
    const { missiondescriptions } = campaigns(context);
    const demo = Object.entries({ ...people(context), locations: places(context)['locations'], missiondescriptions });
    const own = (records: EntityBase[] = []) => records.map((record) => ({ _tenantRef: tenant._id, ...record }));
    await backend.fill(Object.fromEntries(demo.map(([name, records]) => [name, own(records as EntityBase[])])));
    // The demo is filled in by the real clock first, and only then do the days pass, one look at
    // the calendar for each.
    vi.useFakeTimers({ toFake: ['Date'] });
    try {
      for (let day = 0; day <= 31; day++) {
        vi.setSystemTime(today.getTime() + day * DAY);
        await lookAtCalendar(backend);
      }
    } finally {
      vi.useRealTimers();
    }
    const made = backend.database.collection('missions').all(tenant._id);
    // Missions of at least two titles must exist, as the next check would also pass with none at
    // all.
    expect(new Set(made.map(({ title }) => title)).size).toBeGreaterThan(1);
    expect(made.filter(({ duedate, _ect }) => duedate && (duedate as Date) < (_ect as Date))).toEqual([]);
  });
});
