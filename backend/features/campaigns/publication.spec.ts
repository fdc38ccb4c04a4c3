/*
 * Publishes campaigns to stores through the calls that clients make, and checks which missions,
 * notices and readers come of it. Publishing goes on after its call has returned, so the tests
 * poll the database for the first missions and then step in: with a restart, a pause or an end to
 * the campaign. A look at the calendar then takes up what is left, or drops it. The last test
 * leaves the work alone and follows the first step of a workflow into the rights on the missions.
 * Each test fills and stops a backend of its own.
 */
import type { EntityBase } from '@contract/wire';
import { rmSync } from 'node:fs';
import { acl, startTestBackend } from '../../testing/test-backend';
import { lookAtCalendar } from './campaigns.module';

/**
 * There must be enough stores that publishing is still under way when the first mission is seen.
 * With a handful, nothing would be left to interrupt.
 */
const STORES = Array.from({ length: 130 }, (_, at) => `store-${at}`);

it('goes on after a restart: each store gets its mission once, and everybody one notice', async () => {
  const first = await startTestBackend();
  const own = { _tenantRef: 'garden', _acl: acl(['all']) };
  const window = { ...own, _id: 'window', title: 'Window', type: 'mission', ownerRef: 'office', uniqueKeyPrefix: 'W' };
  await first.fill({
    locations: STORES.map((_id) => ({ ...own, _id, title: _id, group: ['north-1'] })),
    missiondescriptions: [window, { ...window, _id: 'door', title: 'Door' }],
  });
  const request = (_id: string) => ({ missionDescriptionIds: [_id], missionGenerate: { notify: true }, locationQuery: {} });
  const params = { requests: [request('window'), request('door')], channel: 'missiongeneratenowait_1' };
  await first.call('office', 'POST', '/api/businesslogic/generateCampaigns', { params });
  // Polls each millisecond, because the stop has to fall between the first mission and the last. A
  // longer interval could find all of them made.
  await vi.waitFor(() => expect(first.database.collection('missions').all('garden').length).toBeGreaterThan(0), { interval: 1 });
  await first.app.close();

  // Starts on the same data directory, so it finds the missions and the unfinished work that the
  // first backend left behind.
  const backend = await startTestBackend({ dataDir: first.settings.dataDir });
  const missions = backend.database.collection('missions');
  const made = missions.all('garden').length;
  // Makes sure that the restart did interrupt something. Both campaigns are counted together and
  // each needs 130 missions, so with fewer than 130 neither can be complete.
  expect([made > 0, made < STORES.length]).toEqual([true, true]);
  const again = await backend.call('office', 'POST', '/api/businesslogic/generateCampaigns', { params });
  expect(again.body.error.name).toBe('CAMPAIGNISBEINGPUBLISHED');
  await lookAtCalendar(backend);
  await lookAtCalendar(backend);
  for (const descriptionRef of ['window', 'door']) {
    const found: EntityBase[] = missions.find({ descriptionRef }, 'garden');
    // Compares sorted lists rather than sets, so a store that got a second mission after the
    // restart would show up as well as one that got none.
    expect(found.map(({ locationRef }) => locationRef).sort()).toEqual([...STORES].sort());
    // 130 different suffixes for 130 missions: those made after the restart must not use one again
    // that was given before it.
    expect(new Set(found.map((mission) => mission['uniqueKeySuffix'])).size).toBe(STORES.length);
  }
  const notices = backend.database.collection('notifications').all('garden');
  expect(notices.map(({ title }) => title).sort()).toEqual(['Door', 'Window']);
  await backend.stop();
  rmSync(first.settings.dataDir, { recursive: true, force: true });
});

it('waits with the other stores while it is paused, and leaves them out once it is over', async () => {
  const backend = await startTestBackend();
  const own = { _tenantRef: 'garden', _acl: acl(['all']) };
  const window = { ...own, _id: 'window', title: 'Window', type: 'mission', ownerRef: 'office', active: true };
  await backend.fill({
    locations: STORES.map((_id) => ({ ...own, _id, title: _id, group: ['north-1'] })),
    missiondescriptions: [window, { ...window, _id: 'weekly', recurrenceType: 'recurring', recurring: true }],
  });
  const ask = (name: string, params: object) => backend.call('office', 'POST', `/api/businesslogic/${name}`, { params });
  const missionsOf = (descriptionRef: string) => backend.database.collection('missions').find({ descriptionRef }, 'garden');
  const begin = async (_id: string) => {
    const request = { missionDescriptionIds: [_id], missionGenerate: {}, locationQuery: {} };
    await ask('generateCampaigns', { requests: [request], channel: 'missiongeneratenowait_1' });
    await vi.waitFor(() => expect(missionsOf(_id).length).toBeGreaterThan(0), { interval: 1 });
  };
  // Gives work under way 300 ms to come to a halt, looks at the calendar, and answers how many
  // missions there are. All must have the given status; with no missions the set is empty and the
  // check fails too.
  const countAfterLook = async (_id: string, status: unknown) => {
    await new Promise((done) => setTimeout(done, 300));
    await lookAtCalendar(backend);
    const missions = missionsOf(_id);
    expect(new Set(missions.map((mission) => mission['status']))).toEqual(new Set([status]));
    return missions.length;
  };
  await begin('window');
  await ask('campaignPause', { ids: ['window'] });
  expect(await countAfterLook('window', 'archived')).toBeLessThan(STORES.length);
  await ask('campaignResume', { ids: ['window'] });
  // Resumed missions have no status again, just like those made only now for the remaining stores,
  // so one expected value covers both.
  expect(await countAfterLook('window', undefined)).toBe(STORES.length);

  await begin('weekly');
  await backend.call('office', 'PATCH', '/api/missiondescriptions/weekly', { active: false, recurring: false });
  expect(await countAfterLook('weekly', undefined)).toBeLessThan(STORES.length);
  expect(backend.database.collection('missiondescriptions').get('weekly')).toMatchObject({ active: false });
  // Nothing may stay noted as under way, or a later look could still make the missions that were
  // left out.
  expect(backend.database.collection('publications').all()).toEqual([]);
  await backend.stop();
});

it('reaches people from outside its stores whom the first step names', async () => {
  const backend = await startTestBackend();
  const own = { _tenantRef: 'garden', _acl: acl(['all', 'north-1'], 'office') };
  // Covers three cases: "agency" is a group from outside the stores, "painter" is named in person,
  // and "north" already reads the stores by way of "north-1". Nothing names "guard".
  const step = { _id: 'count', type: 'start', assignedToGroups: ['agency', 'north'], assignedToUsers: [{ _id: 'painter' }] };
  const people = ['counter', 'painter', 'guard'].map((_id) => ({ _id, _tenantRef: 'garden', username: _id, firstName: _id }));
  await backend.fill({
    user: people,
    groups: [{ _id: 'agency', _tenantRef: 'garden', users: { list: ['counter'] } }],
    locations: ['one', 'two'].map((_id) => ({ ...own, _id, title: _id, group: ['north-1'] })),
    missiondescriptions: [
      { ...own, _id: 'stock', title: 'Stock', type: 'mission', hasWorkflow: true, workflow: { steps: [step] } },
    ],
  });
  const request = { missionDescriptionIds: ['stock'], missionGenerate: { notify: true }, locationQuery: {} };
  const ask = (name: string, params: object) => backend.call('office', 'POST', `/api/businesslogic/${name}`, { params });
  await ask('generateCampaigns', { requests: [request], channel: 'missiongeneratenowait_1' });
  await vi.waitFor(() => expect(backend.database.collection('notifications').all('garden')).toHaveLength(1));
  const seen = ['counter', 'painter', 'seller', 'guard'].map(
    (id) => backend.records.find(backend.caller(id), 'missions', {}).length,
  );
  // Two missions, one for each store, for everybody but "guard".
  expect(seen).toEqual([2, 2, 2, 0]);
  // People of the group "north" read the stores, and so do not get those of others as well.
  const [mission] = backend.database.collection('missions').all('garden');
  expect(mission?._acl?.groups.r).toEqual(['all', 'north-1', 'agency', 'painter']);
  const reminded = await ask('getMissionReminderUserIds', { descriptionRef: 'stock' });
  expect(reminded.body.data.sort()).toEqual(['counter', 'painter', 'seller']);
  const steps = [{ ...step, assignedToGroups: [], assignedToUsers: [{ _id: 'guard' }] }];
  await backend.call('office', 'PATCH', '/api/missiondescriptions/stock', { workflow: { steps } });
  // Reads the missions anew at each poll, as the changed step reaches them only some time after
  // the call. "agency" and "painter" must go when "guard" comes, while the stores' own groups
  // stay.
  const readers = () => backend.database.collection('missions').all('garden').map(({ _acl }) => _acl?.groups.r); // prettier-ignore
  await expect.poll(readers).toEqual([1, 2].map(() => ['all', 'north-1', 'guard']));
  await backend.stop();
});
