/*
 * Drives campaigns through the HTTP API of a test backend: publishing missions into stores,
 * counting their progress, pausing, resuming, reminding and repeating them. Before each test three
 * stores and the form 'window' are filled in, and the realtime publisher is replaced by one that
 * collects progress messages. The helper publish starts the generation and waits until the last
 * message reports that all is done, so the missions can be examined right after it. What a person
 * may see is asked through the API; what is stored is read from the database.
 */
import type { GenerationProgress } from '@contract/campaigns';
import type { EntityBase } from '@contract/wire';
import { lookAtCalendar } from '../features/campaigns/campaigns.module';
import { stableId } from '../database/ids';
import { acl, DAILY, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

const CHANNEL = 'missiongeneratenowait_1';
const DAY = 86_400_000;

describe('campaigns', () => {
  let backend: TestBackend;
  // Progress messages of the current publication. It is emptied before each one, or the last
  // message of an earlier publication would make the next look finished at once.
  let heard: GenerationProgress[];
  beforeEach(async () => {
    backend = await startTestBackend();
    heard = [];
    // Takes the place of the real publisher. Messages on other channels are dropped, and void
    // hides the number that push returns.
    backend.realtime.publish = (_, channel, message) => void (channel === CHANNEL && heard.push(message as GenerationProgress));
    // Lyon and Nice are open to north-1 and the office, Brest to the office alone. Hence the
    // office counts three stores in these tests where the seller counts two.
    await backend.fill({
      locations: ['lyon', 'nice', 'brest'].map((_id) => ({
        _id,
        title: _id,
        address: `1 Main Street, ${_id}`,
        group: ['north-1'],
        _tenantRef: 'garden',
        _acl: acl([_id === 'brest' ? 'office' : 'north-1', 'office']),
      })),
      missiondescriptions: [
        { _id: 'window', title: 'Window', type: 'mission', ownerRef: 'office', _tenantRef: 'garden', _acl: acl(['all']) },
      ],
    });
  });
  afterEach(() => {
    // One test fakes the date; the real clock must be back before the backend stops and the next
    // test starts.
    vi.useRealTimers();
    return backend.stop();
  });

  // Gives back the data, or the name of the error if the status is not 200. A key that is
  // undefined does not disturb toEqual, so a success can be compared with the data alone.
  const call = async (who: PersonName, name: string, params: object) => {
    const { body, status } = await backend.call(who, 'POST', `/api/businesslogic/${name}`, { params });
    return { data: body.data, refusal: status === 200 ? undefined : (body.error?.name as string) };
  };
  // Reads the missions past all access rights, including those that the person under test may not
  // see.
  const all = () => backend.database.collection('missions').find({}, 'garden');
  const finishedHearing = () =>
    vi.waitFor(() => {
      expect(heard.at(-1)?.count).toBe(heard.at(-1)?.total);
      // Before the first message both sides of the comparison above are undefined and therefore
      // equal, so it also takes a message to be finished.
      expect(heard.length).toBeGreaterThan(0);
    });
  const publish = async (who: PersonName, settings: object = {}, locationQuery: object = {}) => {
    heard = [];
    const params = { missionDescriptionIds: ['window'], missionGenerate: settings, locationQuery, channel: CHANNEL };
    const answer = await call(who, 'generateMissions', params);
    // A refused call is not waited for: it reports no progress, and the wait would run into its
    // time limit.
    if (!answer.refusal) await finishedHearing();
    return answer;
  };

  it('puts a mission into each store, which only its people see', async () => {
    expect(await publish('office', { title: 'Winter window' })).toEqual({ data: { total: 3 } });
    expect(all().map(({ title, locationRef }) => [title, locationRef])).toHaveLength(3);
    // Brest is missing here because its access list does not contain the seller's group, and the
    // mission follows its store.
    const seen = await backend.call('seller', 'GET', '/api/missions');
    expect(seen.body.map((mission: EntityBase) => mission['locationRef']).sort()).toEqual(['lyon', 'nice']);
    expect((await backend.call('office', 'GET', '/api/missiondescriptions/window')).body).toMatchObject({
      active: true,
      campaignStats: { storesCount: 3, finishedMissionsCount: 0, completionRate: 0 },
    });
  });

  it('opens the form to whoever gets a mission of it', async () => {
    const form = { _id: 'window', type: 'mission', ownerRef: 'office', _tenantRef: 'garden', _acl: acl(['office']) };
    // Replaces the form from beforeEach, which everybody may read, by one for the office alone.
    // Without this the seller could read it before any mission exists.
    await backend.fill({ missiondescriptions: [form] });
    const read = async () => (await backend.call('seller', 'GET', '/api/missiondescriptions/window')).status;
    expect(await read()).toBe(404);
    await publish('office');
    expect(await read()).toBe(200);
  });

  // Lyon was finished 1 day ago, Nice 40 days ago, and Brest is still open. The figures are
  // stores, available and finished missions, in this order.
  it('counts for each reader what his lists hold, of all time or of some days', async () => {
    await publish('office');
    const [lyon, nice] = all().filter(({ locationRef }) => locationRef !== 'brest');
    const finished = (mission: EntityBase, days: number) => ({
      ...mission,
      status: 'finished',
      finishedDate: new Date(Date.now() - days * DAY),
    });
    await backend.database.collection('missions').put([finished(lyon!, 1), finished(nice!, 40)]);
    const statsOf = async (who: PersonName, dates = {}) => {
      const { data } = await call(who, 'getCampaignStats', { ids: ['window'], ...dates });
      const { body } = await backend.call(who, 'GET', '/api/missiondescriptions/window');
      // The form shows the figures of all time, so it can be compared with the procedure only if
      // no start date was given.
      if (!('startDate' in dates)) expect(body.campaignStats).toEqual(data[0].campaignStats);
      const { storesCount, availableCount, finishedMissionsCount } = data[0].campaignStats;
      return [storesCount, availableCount, finishedMissionsCount];
    };
    expect(await statsOf('office')).toEqual([3, 1, 2]);
    // The seller cannot see Brest, so the open mission there is missing from both the stores and
    // the available ones.
    expect(await statsOf('seller')).toEqual([2, 0, 2]);
    const startDate = new Date(Date.now() - 30 * DAY).toISOString();
    // Within 30 days the mission in Nice drops out altogether, which leaves Lyon finished and
    // Brest open.
    expect(await statsOf('office', { startDate })).toEqual([2, 1, 1]);
  });

  it('expects nothing more of a store that is closed', async () => {
    const forms = backend.database.collection('missiondescriptions');
    const isDone = async () => (await backend.call('office', 'GET', '/api/missiondescriptions/window')).body.campaignStats;
    await publish('office');
    // Leaves the first mission open and finishes the other two, so that 2 of 3 stores are done.
    for (const done of all().slice(1)) await backend.database.collection('missions').put([{ ...done, status: 'finished' }]);
    expect(await isDone()).toMatchObject({ storesCount: 3, availableCount: 1, completionRate: 2 / 3 });
    // Closes the one store whose mission is open. Two stores remain, both done, so the rate rises
    // from 2/3 to 1 although nobody finished anything.
    await backend.call('admin', 'POST', '/api/locations/archive', { ids: [all()[0]!['locationRef']] });
    const closed = { storesCount: 2, availableCount: 0, completionRate: 1 };
    expect(await isDone()).toMatchObject(closed);
    // Always open: each place counts once.
    await forms.put([{ ...forms.get('window')!, recurrenceType: 'permanent' }]);
    expect(await isDone()).toMatchObject(closed);
    // Opening the store again brings back its unfinished mission and the old rate, so closing must
    // not have discarded anything.
    await backend.call('admin', 'POST', '/api/locations/unarchive', { ids: [all()[0]!['locationRef']] });
    expect(await isDone()).toMatchObject({ storesCount: 3, completionRate: 2 / 3 });
  });

  // Both requests belong to Lyon. 'flood' names service groups that can still see to it while the
  // store is closed; 'painting' depends on the store alone and is no longer counted.
  it('counts requests that others see to while their store is closed', async () => {
    const request = { _tenantRef: 'garden', type: 'service', descriptionRef: 'repairs', locationRef: 'lyon' };
    await backend.fill({
      missiondescriptions: [{ _id: 'repairs', _tenantRef: 'garden', type: 'service' }],
      missions: [
        { ...request, _id: 'flood', serviceGroups: ['all'] },
        { ...request, _id: 'painting' },
      ],
    });
    await backend.call('admin', 'POST', '/api/locations/archive', { ids: ['lyon'] });
    const stats = async () => (await call('admin', 'getCampaignStats', { ids: ['repairs'] })).data[0].campaignStats;
    // Asked repeatedly, as the effects of closing the store may come later than the answer to the
    // request.
    await expect.poll(stats).toMatchObject({ openedRequestsCount: 1 });
    expect((await call('admin', 'getMissionReminderUserIds', { descriptionRef: 'repairs' })).data).toContain('seller');
  });

  it('counts a rejected mission that is done again only once', async () => {
    await publish('office');
    // Finishes whatever mission is still unfinished in Lyon. On the second call that is the one
    // published again after the rejection, since the rejected one keeps the status 'finished'.
    const finish = () => {
      const mission = all().find(({ locationRef, status }) => locationRef === 'lyon' && status !== 'finished')!;
      return backend.database.collection('missions').put([{ ...mission, status: 'finished', finishedDate: new Date() }]);
    };
    const stats = async () => (await call('office', 'getCampaignStats', { ids: ['window'] })).data[0].campaignStats;
    await finish();
    const [first] = all().filter(({ status }) => status === 'finished');
    await call('office', 'missionValidate', { id: first!._id, status: false, reason: 'Too dark', republish: true });
    // The rejected mission no longer counts as finished, so the rate falls back to 0 until its
    // successor is done.
    expect(await stats()).toMatchObject({ finishedMissionsCount: 0, completionRate: 0, rejectedCount: 1 });
    await finish();
    // Lyon now has two missions with the status 'finished' but counts once, as 1 of 3 stores. The
    // rejection stays in the figures.
    expect(await stats()).toMatchObject({ finishedMissionsCount: 1, completionRate: 1 / 3, rejectedCount: 1 });
  });

  // One card counts as open at first: 'done' lies in the column for what is done, and 'aside' and
  // 'finished' are ruled out by their status, although they lie in the same column as 'open'.
  it('counts the cards of a board as open until they are put aside, finished, or in its column for what is done', async () => {
    const own = { _tenantRef: 'garden', type: 'kanban' };
    const column = (_id: string, title: string) => ({ _id, title });
    const card = (_id: string, kanbanColumnId: string, status?: string) => ({ ...own, _id, descriptionRef: 'board', kanbanColumnId, status }); // prettier-ignore
    await backend.fill({
      missiondescriptions: [{ ...own, _id: 'board', kanbanColumns: [column('a', 'TODO2'), column('b', 'ZUVEXADONE')] }],
      missions: [card('open', 'a'), card('done', 'b'), card('aside', 'a', 'archived'), card('finished', 'a', 'finished')],
    });
    const count = async () =>
      (await call('admin', 'getCampaignStats', { ids: ['board'] })).data[0].campaignStats.openedRequestsCount;
    expect(await count()).toBe(1);
    // Keeps the id of column b and changes its title. Its card then counts as open as well, so the
    // title decides and not the position of the column.
    await backend.call('admin', 'PATCH', '/api/missiondescriptions/board', { kanbanColumns: [column('a', 'TODO2'), column('b', 'To check')] }); // prettier-ignore
    expect(await count()).toBe(2);
  });

  it('publishes several in one call, each with its own settings and stores', async () => {
    await backend.fill({
      missiondescriptions: [
        { _id: 'poll', title: 'Mood', type: 'poll', ownerRef: 'office', _tenantRef: 'garden', _acl: acl(['all']) },
      ],
    });
    const request = (id: string, title: string, locationQuery?: object) => ({
      missionDescriptionIds: [id],
      missionGenerate: { title },
      locationQuery,
    });
    // The first request is limited to Lyon and gives one mission instead of three. The poll gives
    // one mission without any store, which makes a total of 2.
    const requests = [request('window', 'Winter', { where: { _id: 'lyon' } }), request('poll', 'How are you?')];
    expect(await call('office', 'generateCampaigns', { requests, channel: CHANNEL })).toEqual({ data: { total: 2 } });
    await finishedHearing();
    expect(all().map(({ title, locationRef }) => [title, locationRef])).toEqual([
      ['Winter', 'lyon'],
      ['How are you?', undefined],
    ]);
  });

  // Lyon has an open mission, Nice a finished one and Brest none, so that the three options lead
  // to three different totals.
  it.each([
    ['REPUBLISHONALLSTORES', 3],
    ['REPUBLISHONAVAILABLESTORES', 2],
    ['REPUBLISHONSELECTEDSTORES', 1],
  ])('published again with %s reaches %i stores', async (locationOptions, total) => {
    const mission = { type: 'mission', descriptionRef: 'window', _tenantRef: 'garden', _acl: acl(['all']) };
    await backend.fill({
      missions: [
        { ...mission, _id: 'open', locationRef: 'lyon' },
        { ...mission, _id: 'done', locationRef: 'nice', status: 'finished' },
      ],
    });
    expect((await publish('office', { locationOptions })).data).toEqual({ total });
  });

  it('ends at once where there is nothing to do, and keeps others out', async () => {
    expect((await publish('office', {}, { where: { _id: 'nowhere' } })).data).toEqual({ total: 0 });
    // Even if no store matches, one message is sent. Without it, whoever listens on the channel
    // would wait for an end that never comes.
    expect(heard).toEqual([{ count: 0, total: 0 }]);
    expect((await publish('manager')).refusal).toBe('AuthorizationRequired');
    await publish('office');
    const ids = [all().find(({ locationRef }) => locationRef === 'lyon')!._id];
    for (const [name, params] of Object.entries({
      campaignPause: { ids: ['window'] },
      campaignResume: { ids: ['window'] },
      missionPause: { ids },
      missionResume: { ids },
      getMissionReminderUserIds: { descriptionRef: 'window' },
      sendMissionReminders: { descriptionRef: 'window' },
      getMissionReminders: { descriptionRef: 'window' },
    })) {
      // The parameters go both under params and into the body itself, because the procedures do
      // not all read them from the same place: sendMissionReminders is called elsewhere with a
      // plain body.
      const { status } = await backend.call('manager', 'POST', `/api/businesslogic/${name}`, { params, ...params });
      // The name stands on both sides so that a failure shows which procedure let the manager in.
      expect([name, status]).toEqual([name, 403]);
    }
    // To a stranger the campaign does not seem to exist, whereas the manager is told that he lacks
    // the right.
    expect((await call('stranger', 'campaignPause', { ids: ['window'] })).refusal).toBe('NotFound');
  });

  // Both ways of going on must have the same effect, so the whole test runs once with each.
  it.each([
    ['is resumed', (id: string) => call('office', 'campaignResume', { ids: [id] })],
    [
      'is activated in its editor',
      (id: string) => backend.call('office', 'PATCH', `/api/missiondescriptions/${id}`, { archived: false }),
    ],
  ])('takes the missions of a paused campaign away until it %s, without whoever has left', async (_, goOn) => {
    await publish('office');
    const mission = all().find(({ locationRef }) => locationRef === 'lyon')!;
    await call('seller', 'missionBook', { id: mission._id });
    // A mission that nobody has taken has no status and appears as 'undefined' in these lists.
    const states = () => all().map(({ status }) => String(status)).sort(); // prettier-ignore
    await call('office', 'campaignPause', { ids: ['window'] });
    expect(states()).toEqual(['archived', 'archived', 'archived']);
    // Even the seller who had booked the mission cannot book it while it is paused.
    expect(await call('seller', 'missionBook', { id: mission._id })).toMatchObject({ refusal: 'MISSIONPAUSED' });
    await goOn('window');
    // Each mission gets back the state from before the pause: the one that the seller booked is
    // booked again, the other two are open.
    await vi.waitFor(() => expect(states()).toEqual(['booked', 'undefined', 'undefined']));
    expect((await call('office', 'getMissionReminderUserIds', { descriptionRef: 'window' })).data).toEqual(['seller']);
    await call('office', 'campaignPause', { ids: ['window'] });
    // The seller leaves while the booked mission is paused. Its remembered state must change from
    // booked to open, or resuming would give the mission back to somebody who no longer exists.
    await backend.database.collection('user').delete(['seller']);
    await vi.waitFor(() => expect(all().map(({ pausedStatus }) => pausedStatus)).toEqual(['open', 'open', 'open']));
    await goOn('window');
    await vi.waitFor(() => expect(states()).toEqual(['undefined', 'undefined', 'undefined']));
  });

  it('loses nothing that is finished while many are paused or resumed, and pauses what is published meanwhile', async () => {
    const own = { _tenantRef: 'garden', _acl: acl(['all']) };
    // So many that pausing and resuming take a while, during which other requests get their turn.
    const ids = Array.from({ length: 1500 }, (_, at) => `booked-${at}`);
    const booked = { ...own, type: 'mission', descriptionRef: 'large', status: 'booked', ownerRef: 'seller' };
    await backend.fill({
      locations: Array.from({ length: 400 }, (_, at) => ({ ...own, _id: `store-${at}` })),
      missiondescriptions: [{ ...own, _id: 'large', title: 'Large', type: 'mission', ownerRef: 'office' }],
      missions: ids.map((_id) => ({ ...booked, _id })),
    });
    const finished: string[] = [];
    const finishDuring = async (name: string) => {
      let isDone = false;
      // Deliberately not awaited here: the loop below finishes missions for as long as this call
      // is under way.
      const answer = call('office', name, { ids: ['large', 'window'] }).finally(() => (isDone = true));
      while (!isDone) {
        // Steps through the missions in scattered order: 0, 677, 1354, 531 and so on. As 677 and
        // 1500 have no common factor, no mission comes twice within 1500 steps. The list of
        // finished ones is kept between both runs, so the second goes on where the first ended.
        const id = ids[(finished.length * 677) % ids.length]!;
        // Finishing has to succeed whether the pause has already reached this mission or not.
        expect((await call('seller', 'missionFinish', { id, missiondata: {} })).refusal).toBeUndefined();
        finished.push(id);
      }
      expect((await answer).data).toBe(2);
      const missions = backend.database.collection('missions');
      // Pausing or resuming from an outdated copy of a mission would overwrite its new status, and
      // its id would turn up here.
      expect(finished.filter((id) => missions.get(id)?.['status'] !== 'finished')).toEqual([]);
      return [...new Set(all().map(({ status }) => String(status)))].sort();
    };
    const window = { missionDescriptionIds: ['window'], missionGenerate: {}, locationQuery: {}, channel: CHANNEL };
    // Called without the helper publish, which would wait for the end. The generation for 403
    // stores has to be still under way when the pause begins.
    await call('office', 'generateMissions', window);
    // Looks each millisecond, to catch the moment when the first new missions exist but hardly
    // more.
    await vi.waitFor(() => expect(all().length).toBeGreaterThan(ids.length), { interval: 1 });
    // No open mission is left, so those that were generated after the pause had begun are paused
    // too.
    expect(await finishDuring('campaignPause')).toEqual(['archived', 'finished']);
    // The unfinished ones of 'large' are booked again; those without a status belong to 'window',
    // where nobody had taken any.
    expect(await finishDuring('campaignResume')).toEqual(['booked', 'finished', 'undefined']);
  });

  it('keeps what is to be done again while it is paused, and wakes nothing that was paused alone', async () => {
    await publish('office');
    // Three missions with three fates: the first is finished and later rejected, the second is
    // paused by itself, and the third is paused with its campaign.
    const [done, alone] = all();
    await backend.database.collection('missions').put([{ ...done!, status: 'finished' }]);
    await call('office', 'missionPause', { ids: [alone!._id] });
    await call('office', 'campaignPause', { ids: ['window'] });
    await call('office', 'missionValidate', { id: done!._id, status: false, reason: 'Too dark', republish: true });
    // There are four missions now. The rejected one stays finished, and its successor is archived
    // from the start because the campaign is paused.
    const states = () => all().map(({ status }) => String(status)).sort(); // prettier-ignore
    expect(states()).toEqual(['archived', 'archived', 'archived', 'finished']);
    await call('office', 'campaignResume', { ids: ['window'] });
    // The successor and the third mission wake up. The one that was paused alone stays archived
    // until it is resumed by itself in the next step.
    expect(states()).toEqual(['archived', 'finished', 'undefined', 'undefined']);
    await call('office', 'missionResume', { ids: [alone!._id] });
    expect(states()).toEqual(['finished', 'undefined', 'undefined', 'undefined']);
  });

  it('reminds and tells those who can still do it', async () => {
    const people = backend.database.collection('user');
    const placed = { seller: 'Seller', manager: 'Store manager' };
    await people.put(Object.entries(placed).map(([id, role]) => ({ ...people.get(id)!, role, locationRef: 'lyon' })));
    const own = { _tenantRef: 'garden', ownerRef: 'office', _acl: acl(['all']) };
    const everybody = acl(['admin', 'office', 'manager', 'seller']);
    // Builds the id from the contents, so the missions of one form differ without being named.
    // Whatever is given in more wins, including an id of its own.
    const of = (descriptionRef: string, more: object) => ({
      _id: `${descriptionRef} ${JSON.stringify(more)}`,
      _tenantRef: 'garden',
      type: descriptionRef,
      descriptionRef,
      _acl: everybody,
      ...more,
    });
    // Replaces Lyon from beforeEach by a store whose group is just the seller and the manager.
    await backend.fill({
      locations: [{ _id: 'lyon', _tenantRef: 'garden', group: ['seller', 'manager'], _acl: everybody }],
      missiondescriptions: [
        ...['poll', 'service'].map((type) => ({ ...own, _id: type, type })),
        { ...own, _id: 'daily', type: 'mission', recurrenceType: 'recurring' },
        { ...own, _id: 'shared', type: 'mission' },
      ],
      missions: [
        of('poll', {}),
        of('poll', { bookedFromRef: 'poll', status: 'finished', ownerRef: 'seller' }),
        of('service', { locationRef: 'lyon', serviceGroups: ['north'], creatorRef: 'seller' }),
        // These stay open for others. The manager has done one of them.
        of('shared', { _id: 'done', locationRef: 'lyon', autoRenewOnBooking: true, ownerRef: 'seller' }),
        of('shared', { locationRef: 'lyon', bookedFromRef: 'done', status: 'finished', ownerRef: 'manager' }),
        of('shared', { _id: 'open', locationRef: 'lyon', autoRenewOnBooking: true, ownerRef: 'admin' }),
        // The seller has left yesterday's round half done; the admin is at his of today.
        of('daily', { locationRef: 'lyon', ownerRef: 'seller', status: 'booked', _ect: new Date('2026-03-01') }),
        of('daily', { locationRef: 'lyon', ownerRef: 'manager', status: 'finished', _ect: new Date('2026-03-02') }),
        of('daily', { locationRef: 'nice', ownerRef: 'admin', status: 'booked', _ect: new Date('2026-03-02') }),
      ],
    });
    // From here on the form is meant for store managers. The seller belongs to Lyon too but has
    // another role, so neither the mail nor the reminder goes to the seller.
    await backend.call('office', 'PATCH', '/api/missiondescriptions/window', { roles: ['Store manager'] });
    await publish('office', { notify: true }, { where: { _id: 'lyon' } });
    expect(backend.mails.map(({ to }) => to)).toEqual([['manager@example.org']]);
    const reminded = async (descriptionRef: string) =>
      (await call('office', 'getMissionReminderUserIds', { descriptionRef })).data;
    // The seller has answered the poll and is missing from its list. For the daily form the latest
    // day counts: the manager has finished that round, the seller's booked one is a day old, and
    // the admin remains.
    expect(await Promise.all(['window', 'poll', 'service', 'daily', 'shared'].map(reminded))).toEqual([
      ['manager'],
      ['admin', 'manager'],
      ['manager'],
      ['admin'],
      ['admin'],
    ]);
    const data = { entityType: 'missiondescriptions', entityId: 'window' };
    const reminder = { descriptionRef: 'window', mode: 'email', notificationOptions: { data }, sendingId: 'one' };
    const remind = () => backend.call('office', 'POST', '/api/businesslogic/sendMissionReminders', reminder);
    // Publishing with notify has already sent a mail, so the reminders are counted from here.
    const before = backend.mails.length;
    // The answer was lost, so it is sent again.
    expect((await remind()).body).toEqual((await remind()).body);
    // Both requests carry the same sendingId: they get the same answer, and one mail goes out.
    expect(backend.mails.length).toBe(before + 1);
    const link = expect.stringMatching(/\/\?mode=campaign&id=window$/);
    const content = { title: 'Window', body: expect.any(String), actionText: 'Open', actionURL: link };
    expect(backend.mails.at(-1)).toMatchObject({ to: ['manager@example.org'], content, links: [link] });
    // Colleagues see that these people were reminded, also by mail alone.
    const { data: earlier } = await call('admin', 'getMissionReminders', { descriptionRef: 'window' });
    expect(earlier).toEqual([{ date: expect.any(String), sender: expect.stringMatching(/office/i) }]);
    // With the store its mission for 'window' is gone as well, so nobody is left to be reminded.
    await backend.call('admin', 'DELETE', '/api/locations/lyon');
    expect(await reminded('window')).toEqual([]);
  });

  it('tells head office of the work in a store without accounts only if nobody is there for this store alone', async () => {
    const stores = backend.database.collection('locations');
    // Publishes 'window' in Lyon for the given roles and groups, and returns the names before the
    // @ of all who got a mail, in alphabetical order.
    const toldOf = async (roles: string[], ...group: string[]) => {
      await stores.put([{ ...stores.get('lyon')!, group }]);
      await backend.call('admin', 'PATCH', '/api/missiondescriptions/window', { roles });
      // Emptied in place, so that the list stays the same one to which the backend adds its mails.
      backend.mails.length = 0;
      await publish('admin', { notify: true }, { where: { _id: 'lyon' } });
      await vi.waitFor(() => expect(backend.mails).not.toEqual([]));
      return backend.mails.flatMap(({ to }) => to.map((address) => address.split('@')[0])).sort();
    };
    // Puts north-1 and the office into a second store. From now on neither of them is there for
    // Lyon alone.
    await stores.put([{ ...stores.get('nice')!, group: ['north-1', 'office'] }]);
    // The manager belongs to Lyon alone and is told; the office, which also has Nice, is left out.
    expect(await toldOf([], 'manager', 'office')).toEqual(['manager']);
    // Nobody is there for Lyon alone, so those who also belong to Nice are told: the office, and
    // the seller through north-1.
    expect(await toldOf([], 'north-1', 'office')).toEqual(['office', 'seller']);
    // Once the form names the role of the office, the office is told although the manager is there
    // for the store.
    expect(await toldOf(['OFFICE'], 'manager', 'office')).toEqual(['manager', 'office']);
  });

  it('has each text once, also when its author sends it again, as the answer was lost', async () => {
    const text = { key: 'HELLO_AAAAAAAA1', value: 'Hello', en: 'Hello', missionDescriptionRef: 'window' };
    const send = async (): Promise<string> => (await backend.call('office', 'POST', '/api/translations', [text])).body[0]._id;
    const first = await send();
    // The second sending is awaited before the texts are counted, as the elements are evaluated
    // from left to right. It must return the first id and leave a single text.
    expect([await send(), backend.database.collection('translations').all().length]).toEqual([first, 1]);
  });

  it('shows a form to those whom it is for, and to those of its steps', async () => {
    // The id is chosen before the form is created, so that the helpers below can already refer to
    // it.
    const _id = stableId('new');
    const readers = async () => {
      const seen = await Promise.all(
        (['seller', 'manager'] as const).map((who) => backend.call(who, 'GET', `/api/missiondescriptions/${_id}`)),
      );
      return seen.map(({ status }) => status === 200);
    };
    const change = (changes: object) => backend.call('office', 'PATCH', `/api/missiondescriptions/${_id}`, changes);
    await backend.call('office', 'POST', '/api/missiondescriptions', {
      _id,
      type: 'process',
      title: 'New',
      group: ['office'],
    });
    expect(await readers()).toEqual([false, false]);
    // The group is still the office alone; the manager may read the form because one of its steps
    // is assigned to him.
    await change({ workflow: { steps: [{ _id: 'ask', assignedToUsers: [{ _id: 'manager' }] }] } });
    expect(await readers()).toEqual([false, true]);
    // Readers are worked out anew with each change: the seller comes in through north-1, and the
    // manager loses the form together with his step.
    await change({ group: ['north-1'], workflow: { steps: [] } });
    expect(await readers()).toEqual([true, false]);
  });

  it('opens missions on their day, and publishes again what recurs, whatever stands beside it', async () => {
    // The form with this recurrence is there at each look at the calendar below. Trouble with it
    // must not keep 'window' from being opened or published again.
    const broken = { options: { frequency: 'ZUVEXAWEEK', weekOptions: { byweekday: 5 } } };
    const running = { type: 'mission', ownerRef: 'office', _tenantRef: 'garden', recurrenceType: 'recurring', active: true };
    await backend.fill({
      missiondescriptions: [{ ...running, _id: 'a-broken-one', recurring: true, recurrence: broken, _acl: acl(['all']) }],
    });
    const start = new Date(Date.now() + 2 * DAY);
    await publish('office', { validFrom: start.toISOString() }, { where: { _id: 'lyon' } });
    expect(all()[0]!['status']).toBe('scheduled');
    // The recurrence goes to Nice, whereas the mission published by hand is in Lyon. So the store
    // tells where a mission comes from.
    await backend.call('office', 'PATCH', '/api/missiondescriptions/window', {
      recurrenceType: 'recurring',
      recurrence: DAILY,
      storesQuery: { query: { where: { _id: 'nice' } } },
    });
    // The campaign was published by hand: it comes again only after somebody has switched that on.
    await lookAtCalendar(backend);
    await lookAtCalendar(backend, new Date(start.getTime() + DAY));
    expect(all()).toHaveLength(1);
    // Switching it on publishes nothing yet: a look at the calendar for today still finds one
    // mission, and the one for the day after the start adds Nice.
    await backend.call('office', 'PATCH', '/api/missiondescriptions/window', { recurring: true });
    await lookAtCalendar(backend);
    expect(all()).toHaveLength(1);
    await lookAtCalendar(backend, new Date(start.getTime() + DAY));
    expect(all().map(({ status, locationRef }) => [locationRef, status])).toEqual([
      ['lyon', undefined],
      ['nice', undefined],
    ]);
    // The campaign is switched off for a while, and does not make up for the rounds that it missed.
    await backend.call('office', 'PATCH', '/api/missiondescriptions/window', { active: false });
    await lookAtCalendar(backend, new Date(start.getTime() + 2 * DAY));
    // Fakes the date alone. Timers stay real, because HTTP calls and waiting need them. The
    // campaign is thus switched on again nine days after the start.
    vi.useFakeTimers({ toFake: ['Date'], now: start.getTime() + 9 * DAY });
    await backend.call('office', 'PATCH', '/api/missiondescriptions/window', { active: true });
    await lookAtCalendar(backend);
    // Nothing is added on the day of switching on. The next day brings a single new mission, not
    // one for each day that was missed.
    expect(all()).toHaveLength(2);
    await lookAtCalendar(backend, new Date(start.getTime() + 10 * DAY));
    expect(all()).toHaveLength(3);
  });
});
