import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';

const tabs = [{ title: 'GENERAL', items: [] }];
let backend: TestBackend;
const ask = async (
  who: Parameters<TestBackend['call']>[0],
  method: 'GET' | 'POST' | 'PATCH' | 'DELETE',
  path: string,
  body?: object,
) => backend.call(who, method, `/api/dashboards${path}`, body);

beforeEach(async () => {
  backend = await startTestBackend();
  const creator = { creatorRef: 'manager', ownerRef: 'manager', _acl: acl([], 'manager') };
  await backend.fill({ dashboards: [{ _id: 'd', _tenantRef: 'garden', title: 'Monday', tabs, ...creator }] });
});
afterEach(() => backend.stop());

it('opens a shared dashboard to exactly those in its lists, whoever of its editors shares it', async () => {
  await ask('manager', 'PATCH', '/d', { isNewSharing: true, editorsRef: ['seller'], viewersRef: ['office'] });
  const { body } = await ask('seller', 'PATCH', '/d', { viewersRef: ['office', 'admin'], ownerRef: 'seller' });
  expect(body).toMatchObject({ ownerRef: 'manager', publishedUsersRef: ['seller', 'office', 'admin', 'manager'] });
  expect(body._acl.groups.r).toEqual(body.publishedUsersRef);
  // Readers who stand in none of the lists are not accepted.
  const sent = await ask('seller', 'PATCH', '/d', { _acl: acl(['all'], 'seller') });
  expect(sent.body._acl).toEqual(body._acl);
});

it('leaves it to its readers to read', async () => {
  await ask('manager', 'PATCH', '/d', { isNewSharing: true, viewersRef: ['seller'] });
  expect((await ask('seller', 'GET', '/d')).status).toBe(200);
  expect((await ask('seller', 'PATCH', '/d', { title: 'Mine' })).status).toBe(403);
});

it('refuses what stands on a dashboard that somebody else has changed since', async () => {
  await ask('manager', 'PATCH', '/d', { isNewSharing: true, editorsRef: ['seller'] });
  const basedOn = (await ask('seller', 'GET', '/d')).body._lmt;
  await new Promise((done) => setTimeout(done, 5));
  const first = await ask('seller', 'PATCH', '/d', { title: 'Mine', basedOn });
  expect([first.status, first.body.basedOn]).toEqual([200, undefined]);
  const second = await ask('manager', 'PATCH', '/d', { title: 'Yours', basedOn });
  expect([second.status, second.body.error.name]).toEqual([409, 'DASHBOARDCHANGED']);
  expect((await ask('manager', 'PATCH', '/d', { title: 'Yours', basedOn: first.body._lmt })).body.title).toBe('Yours');
});

it('gives a copy to whom it is for, and takes it back when the dashboard itself is shared', async () => {
  await ask('manager', 'PATCH', '/d', { published: true, publishedUsersRef: ['seller'] });
  const copy = { title: 'Monday', tabs, originalRef: 'd', creatorRef: 'seller', _acl: acl(['all'], 'office') };
  const made = (await ask('manager', 'POST', '', copy)).body;
  expect(made).toMatchObject({ creatorRef: 'seller', _acl: { groups: { r: ['seller'], w: [] }, creator: 'manager' } });
  expect((await ask('seller', 'PATCH', `/${made._id}`, { title: 'Mine' })).status).toBe(200);
  expect((await ask('seller', 'POST', '', { ...copy, creatorRef: 'manager' })).status).toBe(403);
  const sent = (await ask('admin', 'POST', '', { ...copy, creatorRef: 'office' })).body;
  expect((await ask('manager', 'GET', `/${sent._id}`)).status).toBe(200);
  await ask('manager', 'PATCH', '/d', { isNewSharing: true, viewersRef: ['seller'] });
  expect((await ask('seller', 'GET', `/${made._id}`)).status).toBe(404);
  expect((await ask('seller', 'GET', '/d')).body).toMatchObject({ title: 'Monday' });
});
