import { acl, startTestBackend, type TestBackend } from '../../testing/test-backend';

let backend: TestBackend;
beforeAll(async () => (backend = await startTestBackend()));
afterAll(() => backend.stop());

it('lets the missions of a closed store rest until it is back, and wakes none that somebody has paused', async () => {
  const own = { _tenantRef: 'garden', _acl: acl(['all'], 'office') };
  const mission = { ...own, type: 'mission', descriptionRef: 'window', locationRef: 'quay', ownerRef: 'office' };
  await backend.fill({
    locations: ['quay', 'mill'].map((_id) => ({ ...own, _id, title: _id })),
    missiondescriptions: ['window', 'door'].map((_id) => ({ ...own, _id, title: _id, type: 'mission', ownerRef: 'office' })),
    missions: [
      { ...mission, _id: 'open' },
      { ...mission, _id: 'booked', status: 'booked' },
      { ...mission, _id: 'done', status: 'finished' },
      { ...mission, _id: 'alone' },
      { ...mission, _id: 'paused', descriptionRef: 'door' },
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
  await ask('missionPause', ['alone']);
  await backend.call('admin', 'POST', '/api/locations/archive', { ids: ['quay'] });
  const atRest = { open: 'archived', booked: 'archived', alone: 'archived', paused: 'archived', done: 'finished' };
  await expect.poll(states).toEqual({ ...atRest, elsewhere: undefined });

  await ask('campaignPause', ['window', 'door']);
  await ask('campaignResume', ['window']);
  await ask('missionResume', ['open']);
  expect(states()).toEqual({ ...atRest, elsewhere: undefined });

  await backend.call('admin', 'POST', '/api/locations/unarchive', { ids: ['quay'] });
  await expect.poll(states).toEqual({ ...atRest, open: undefined, booked: 'booked', elsewhere: undefined });
  await ask('campaignResume', ['door']);
  await expect.poll(states).toMatchObject({ alone: 'archived', paused: undefined });

  const [mill] = await backend.database.collection('locations').delete(['mill']);
  await expect.poll(states).toMatchObject({ elsewhere: 'archived' });
  await backend.database.collection('locations').put([mill!], { operation: 'restoreBackup' });
  await expect.poll(states).toMatchObject({ elsewhere: undefined });
});
