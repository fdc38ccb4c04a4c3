import type { EntityBase } from '@contract/wire';
import { nextOf, republished } from '../features/missions/renewal';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';

let backend: TestBackend;
beforeAll(async () => (backend = await startTestBackend()));
afterAll(() => backend.stop());

const own = { _tenantRef: 'garden', _acl: acl(['all'], 'admin') };
const change = (path: string, changes: object) => backend.call('admin', 'PATCH', `/api/${path}`, changes);
const stored = (name: string, id: string): EntityBase | undefined => backend.database.collection(name).get(id);

it('sends people to the new door of a store, except where somebody has chosen another place, or was there already', async () => {
  const quay = { address: 'Quay - Old Street 1', _geoloc: [1, 1], locationRef: 'quay', ...own };
  await backend.fill({
    locations: [{ _id: 'quay', ...own, title: 'Quay', address: 'Old Street 1', _geoloc: [1, 1] }],
    missions: [
      { _id: 'open', ...quay },
      { _id: 'done', ...quay, status: 'finished' },
      { _id: 'visit', ...quay, type: 'visit', status: 'finished', finishedDate: new Date(Date.now() + 86_400_000) },
      { _id: 'elsewhere', ...quay, address: 'At the fair', _geoloc: [3, 3] },
    ],
  });
  await change('locations/quay', { address: 'New Street 2', _geoloc: [2, 2], typeRef: 'flagship' });
  await expect
    .poll(() => stored('missions', 'open'))
    .toMatchObject({
      address: 'Quay - New Street 2',
      _geoloc: [2, 2],
      locationTypeRef: 'flagship',
    });
  expect(stored('missions', 'visit')).toMatchObject({ address: 'Quay - New Street 2' });
  const done = stored('missions', 'done')!;
  expect(done).toMatchObject({ address: 'Quay - Old Street 1', _geoloc: [1, 1] });
  expect(republished(backend, done)).toMatchObject([{ address: 'Quay - New Street 2', _geoloc: [2, 2] }]);
  expect(stored('missions', 'elsewhere')).toMatchObject({ address: 'At the fair', _geoloc: [3, 3] });

  // Forms that were opened before the store moved are sent afterwards.
  const { _id: _, ...sent } = done;
  const send = async (mission: object) => (await backend.call('admin', 'POST', '/api/missions', { ...sent, ...mission })).body;
  expect(await send({ status: undefined })).toMatchObject({ address: 'Quay - New Street 2', _geoloc: [2, 2] });
  expect(await send({ status: undefined, address: 'At the fair' })).toMatchObject({ address: 'At the fair', _geoloc: [1, 1] });
  expect(await send({})).toMatchObject({ address: 'Quay - Old Street 1', _geoloc: [1, 1] });
});

it('takes what lies in an aisle, and who reads it, along to another store', async () => {
  const storeOf = (_id: string) => ({ _id, _tenantRef: 'garden', _acl: acl([`${_id}-people`]) });
  const inLyon = { _tenantRef: 'garden', locationRef: 'lyon', _acl: acl(['lyon-people']) };
  await backend.fill({
    locations: [storeOf('lyon'), storeOf('osaka')],
    aisles: [{ _id: 'tea', ...inLyon }],
    productbatch: [{ _id: 'sencha', ...inLyon, aisleRef: 'tea' }],
  });
  await change('aisles/tea', { locationRef: 'osaka' });
  await expect
    .poll(() => stored('productbatch', 'sencha'))
    .toMatchObject({ locationRef: 'osaka', _acl: { groups: { r: ['osaka-people'] } } });
});

it('is for the people whom its campaign names now, unless somebody has begun it', async () => {
  const round = { ...own, descriptionRef: 'round', roles: ['STORE'] };
  const others = { begun: { status: 'booked' }, other: { roles: ['HEAD'] }, followup: { originalMissionId: 'begun' } };
  const missions = { open: {}, later: { status: 'scheduled' }, resting: { status: 'archived', pausedStatus: 'open' }, ...others };
  await backend.fill({
    missiondescriptions: [{ _id: 'round', ...own, type: 'mission', roles: ['STORE'] }],
    missions: Object.entries(missions).map(([_id, mission]) => ({ _id, ...round, ...mission })),
  });
  await change('missiondescriptions/round', { roles: ['MANAGER'] });
  const changed = () => Object.keys(missions).filter((id) => String(stored('missions', id)?.['roles']) === 'MANAGER');
  await expect.poll(changed).toEqual(['open', 'later', 'resting']);
});

it('gives people what belongs to their role, and lists them there, whichever way it changes', async () => {
  await backend.fill({ aclRole: [{ _id: 'helper', _tenantRef: 'garden', roleType: 'STORE' }] });
  const people = async () => (await backend.call('admin', 'GET', '/api/aclRole/helper')).body.usersRef as string[];
  await change('user/seller', { aclRoleRef: 'helper' });
  expect(stored('user', 'seller')).toMatchObject({ role: 'STORE', _acl: { groups: { r: ['north-1', 'helper'] } } });
  await change('aclRole/helper', { roleType: 'MANAGER' });
  await expect.poll(() => stored('user', 'seller')?.['role']).toBe('MANAGER');
  expect(await people()).toEqual(['seller']);
  await change('user/seller', { aclRoleRef: null });
  expect(await people()).toEqual([]);
  expect(stored('user', 'seller')).toMatchObject({ aclRole: [], _acl: { groups: { r: ['north-1'] } } });
});

it('keeps the documents that lead to an article up with its readers and changes', async () => {
  const inAll = { ...own, group: ['all'] };
  await backend.fill({
    questions: [{ _id: 'article', ...inAll, isWiki: true, title: 'Orchids' }],
    files: [{ _id: 'leaf', ...inAll, origin: 'document', mimeType: 'wiki', wikiRef: 'article', _filename: 'Orchids' }],
  });
  await change('questions/article', { group: ['all', 'north'] });
  await expect.poll(() => stored('files', 'leaf')?._acl?.groups.r).toEqual(['all', 'north']);
  // Folders say when the article was changed last.
  const { _lmt: before } = stored('files', 'leaf')!;
  await change('questions/article', { description: 'Water them less' });
  await expect.poll(() => stored('files', 'leaf')?._lmt).not.toEqual(before);
});

it('does not tell the new title of an article to whoever may no longer read it', async () => {
  const leaf = { ...own, origin: 'document', mimeType: 'wiki', wikiRef: 'closed', _filename: 'Bonus' };
  await backend.fill({
    questions: [{ _id: 'closed', ...own, group: ['all'], isWiki: true, title: 'Bonus' }],
    files: [
      { _id: 'of-office', ...leaf },
      { _id: 'of-seller', ...leaf, _acl: acl(['north-1'], 'seller') },
    ],
  });
  await change('questions/closed', { group: ['paper-all'], title: 'No bonus' });
  await expect.poll(() => stored('files', 'of-office')?.['_filename']).toBe('No bonus');
  expect(stored('files', 'of-seller')?.['_filename']).toBe('Bonus');
});

it('says of a to-do once when it is due, in its tasks and in the calendar', async () => {
  const [monday, tuesday, friday] = [4, 5, 8].map((day) => new Date(2027, 0, day));
  const missions = backend.database.collection('missions');
  const datesOf = async (changes: object) => {
    const [saved] = await missions.put([
      { ...missions.get('plan'), _id: 'plan', _tenantRef: 'garden', type: 'todo', ...changes },
    ]);
    return [saved?.['duedate'], (saved?.['todo'] as { duedate?: unknown }).duedate];
  };
  expect(await datesOf({ todo: { duedate: monday } })).toEqual([monday, monday]);
  expect(await datesOf({ duedate: tuesday })).toEqual([tuesday, tuesday]);
  expect(await datesOf({ duedate: monday, todo: { duedate: friday } })).toEqual([friday, friday]);
  expect(await datesOf({ duedate: undefined })).toEqual([undefined, undefined]);

  // Where to-dos are always open, the next one has its date still to come.
  await backend.fill({ missiondescriptions: [{ _id: 'closing', ...own, type: 'todo', recurrenceType: 'permanent' }] });
  const todo = { duedate: monday, reminderdate: monday, values: [] };
  const done = { _id: 'closed', ...own, type: 'todo', descriptionRef: 'closing', status: 'finished', duedate: monday, todo };
  const [next] = await missions.put(nextOf(backend, done));
  expect([next?.['duedate'], next?.['todo']]).toEqual([undefined, { values: [] }]);
});

it('tags people with the store to which they move, and leaves their other tags alone', async () => {
  await backend.fill({
    locations: ['Pier', 'Hill'].map((title) => ({ _id: title, ...own, title })),
    user: [{ _id: 'kim', ...own, username: 'kim', locationRef: 'Pier', tags: ['trainer', 'Store: Pier'] }],
  });
  await change('user/kim', { locationRef: 'Hill' });
  expect(stored('user', 'kim')).toMatchObject({ tags: ['trainer', 'Store: Hill'] });
});
