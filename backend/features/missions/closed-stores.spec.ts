/*
 * Checks how missions rest and return, when their store closes and opens again or when somebody
 * pauses them, through the same requests that clients send. All tests share one backend, so each
 * brings records with ids of its own. Stores are followed in the background after the request has
 * been answered, so those states are polled. Where days have to pass, only the date is moved, and
 * it is set back even when the step fails.
 */
import { connect } from '../../testing/listener';
import { acl, startTestBackend, type TestBackend } from '../../testing/test-backend';

let backend: TestBackend;
beforeAll(async () => (backend = await startTestBackend()));
afterAll(() => backend.stop());

it('lets the missions of a closed store rest until it is back, and wakes none that somebody has paused', async () => {
  const own = { _tenantRef: 'garden', _acl: acl(['all'], 'office') };
  const mission = { ...own, type: 'mission', descriptionRef: 'window', locationRef: 'quay', ownerRef: 'office' };
  // Each mission stands for one case: without a status it is open, 'alone' gets a pause of its
  // own, 'paused' and 'old' depend on campaigns that are paused, and 'elsewhere' belongs to a
  // store that stays open at first.
  await backend.fill({
    locations: ['quay', 'mill'].map((_id) => ({ ...own, _id, title: _id })),
    missiondescriptions: ['window', 'door', 'year'].map((_id) => ({
      ...own,
      _id,
      title: _id,
      type: 'mission',
      ownerRef: 'office',
    })),
    missions: [
      { ...mission, _id: 'open' },
      { ...mission, _id: 'booked', status: 'booked' },
      { ...mission, _id: 'done', status: 'finished' },
      { ...mission, _id: 'alone' },
      { ...mission, _id: 'paused', descriptionRef: 'door' },
      { ...mission, _id: 'old', descriptionRef: 'year' },
      { ...mission, _id: 'repair', type: 'service', serviceGroups: ['office'] },
      { ...mission, _id: 'elsewhere', locationRef: 'mill' },
    ],
  });
  const ask = (name: string, ids: string[]) => backend.call('office', 'POST', `/api/businesslogic/${name}`, { params: { ids } });
  const states = () =>
    Object.fromEntries(
      backend.database
        .collection('missions')
        .find({ locationRef: { neq: null } }, 'garden')
        .map(({ _id, status }) => [_id, status]),
    );
  // These two pauses come before the store closes, so that its return has older pauses to respect.
  await ask('missionPause', ['alone']);
  await ask('campaignPause', ['year']);
  await backend.call('office', 'POST', '/api/missiondescriptions/archive', { ids: ['year'] });
  await backend.call('admin', 'POST', '/api/locations/archive', { ids: ['quay'] });
  // The finished mission keeps its status, because finished work is left alone unless it is a
  // planned visit. An undefined status means that the mission is still open.
  const rest = { open: 'archived', booked: 'archived', alone: 'archived', paused: 'archived', old: 'archived' };
  const atRest = { ...rest, done: 'finished', repair: undefined };
  await expect.poll(states).toEqual({ ...atRest, elsewhere: undefined });

  // While the store is closed, resuming a campaign or a mission wakes nothing. The pause of 'door'
  // still counts, as the next step shows.
  await ask('campaignPause', ['window', 'door']);
  await ask('campaignResume', ['window']);
  await ask('missionResume', ['open']);
  expect(states()).toEqual({ ...atRest, elsewhere: undefined });

  await backend.call('admin', 'POST', '/api/locations/unarchive', { ids: ['quay'] });
  // Only what rested for the store alone comes back, and with the status it had: 'booked' is
  // booked again. 'alone', 'paused' and 'old' are still held by their own pause or that of their
  // campaign.
  await expect.poll(states).toEqual({ ...atRest, open: undefined, booked: 'booked', elsewhere: undefined });
  await ask('campaignResume', ['door']);
  await expect.poll(states).toMatchObject({ alone: 'archived', paused: undefined });

  // A deleted store counts as closed just like an archived one. On the way back the operation
  // matters: without a name such as 'restoreBackup' the store would be taken for a new one, and
  // its missions would stay at rest.
  const [mill] = await backend.database.collection('locations').delete(['mill']);
  await expect.poll(states).toMatchObject({ elsewhere: 'archived' });
  await backend.database.collection('locations').put([mill!], { operation: 'restoreBackup' });
  await expect.poll(states).toMatchObject({ elsewhere: undefined });
});

it('lets planned visits rest as well, but none that was made, and tells the people of the store', async () => {
  const own = { _tenantRef: 'garden', _acl: acl(['all'], 'office') };
  const inDays = (days: number) => new Date(Date.now() + days * 86_400_000);
  const visit = { ...own, type: 'visit', status: 'finished', locationRef: 'pier', ownerRef: 'office' };
  // Days from now. A planned visit is already 'finished', with a date that lies ahead, so 'made'
  // is the only one that has taken place.
  const visits = { made: -1, next: 1, later: 9 };
  await backend.fill({
    locations: [{ ...own, _id: 'pier', title: 'Pier' }],
    missions: Object.entries(visits).map(([_id, days]) => ({ ...visit, _id, finishedDate: inDays(days) })),
    user: [{ ...backend.database.collection('user').get('seller')!, locationRef: 'pier' }],
  });
  const states = () => Object.keys(visits).map((id) => backend.database.collection('missions').get(id)?.['status']);
  const client = await connect(backend, 'seller');
  // He joins before the store closes, since the news is published once, when the missions have
  // been changed.
  await client.ask({ join: 'changes_seller' });
  const isTold = () => client.received.some(({ message }) => message?.written?.includes('missions'));
  await backend.call('admin', 'POST', '/api/locations/archive', { ids: ['pier'] });
  await expect.poll(states).toEqual(['finished', 'archived', 'archived']);
  await expect.poll(isTold).toBe(true);
  // Only Date is replaced, so the timers behind the polling still run. On day 4 the visit of day 1
  // has passed and stays archived, while that of day 9 returns as finished.
  vi.useFakeTimers({ toFake: ['Date'], now: inDays(4) });
  await backend.call('admin', 'POST', '/api/locations/unarchive', { ids: ['pier'] });
  await expect
    .poll(states)
    .toEqual(['finished', 'archived', 'finished'])
    .finally(() => vi.useRealTimers());
});

it('gives work that was due during a pause the time that it had left', async () => {
  const own = { _tenantRef: 'garden', descriptionRef: 'window', _acl: acl(['all'], 'office') };
  const DAY = 86_400_000;
  const inDays = (days: number) => new Date(Date.now() + days * DAY);
  const [late, next, later] = [inDays(-1), inDays(1), inDays(9)];
  const todo = { duedate: next, values: [late, next, later].map((value) => ({ duedate: { value } })) };
  await backend.fill({
    missions: [
      ...Object.entries({ late, next, later }).map(([_id, duedate]) => ({ ...own, _id, type: 'mission', duedate })),
      { ...own, _id: 'todo', type: 'todo', duedate: next, todo },
    ],
  });
  const ids = ['late', 'next', 'later', 'todo'];
  const ask = (name: string) => backend.call('office', 'POST', `/api/businesslogic/${name}`, { params: { ids } });
  await ask('missionPause');
  // Four days pass during the pause. What was due on day 1 had one day left and is now due on day
  // 5; what was overdue before the pause stays at -1, and day 9 stays, since it did not fall into
  // the pause.
  vi.useFakeTimers({ toFake: ['Date'], now: inDays(4) });
  await ask('missionResume').finally(() => vi.useRealTimers());
  const missions = ids.map((_id) => backend.database.collection('missions').get(_id)!);
  const values = (missions[3]!['todo'] as typeof todo).values.map(({ duedate }) => duedate.value);
  // Rounded, because some milliseconds pass between setting the dates and comparing them. The
  // clock is real again here, so the days count from the start of the pause.
  const daysTo = (date: unknown) => Math.round((Number(date) - Date.now()) / DAY);
  expect([...missions.map(({ duedate }) => duedate), ...values].map(daysTo)).toEqual([-1, 5, 9, 5, -1, 5, 9]);
});
