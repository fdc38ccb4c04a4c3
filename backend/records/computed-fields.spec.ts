import { acl, startTestBackend } from '../testing/test-backend';

it('counts what belongs to a record, and says whether the reader has seen it', async () => {
  const backend = await startTestBackend();
  const mine = { _tenantRef: 'garden', _acl: acl(['all']) };
  const view = { ...mine, action: 'view', entityName: 'dashboards', entityRef: 'd' };
  await backend.fill({
    locationtypes: [{ ...mine, _id: 'shop' }],
    locations: [{ ...mine, _id: 'a', typeRef: 'shop' }, { ...mine, _id: 'b', typeRef: 'shop' }, { ...mine, _id: 'c' }], // prettier-ignore
    dashboards: [{ ...mine, _id: 'd' }],
    activity: [{ ...view, _id: '1', userRef: 'seller' }, { ...view, _id: '2', userRef: 'office' }], // prettier-ignore
  });
  expect((await backend.call('seller', 'GET', '/api/locationtypes/shop')).body).toMatchObject({ count: 2 });
  expect((await backend.call('seller', 'GET', '/api/dashboards/d')).body).toMatchObject({ viewsCount: 2, isViewedByMe: true });
  expect((await backend.call('manager', 'GET', '/api/dashboards/d')).body).toMatchObject({ viewsCount: 2, isViewedByMe: false });
  const hasAccess = async (id: string) => (await backend.call('admin', 'GET', `/api/user/${id}`)).body.hasAccess;
  expect([await hasAccess('admin'), await hasAccess('seller')]).toEqual([true, false]);
  const members = async () => (await backend.call('admin', 'GET', '/api/groups/north-1')).body.memberCount;
  const before = await members();
  await backend.database.move(['seller'], 'user', 'user_archive', {});
  expect([before, await members()]).toEqual([1, 0]);
  await backend.stop();
});

it('tells of the members of a team who has left the company', async () => {
  const backend = await startTestBackend();
  const usersRef = ['manager', 'seller'];
  await backend.fill({ channels: [{ _id: 'team', _tenantRef: 'garden', channel: 'group_1', usersRef, _acl: acl(usersRef) }] });
  await backend.database.move(['seller'], 'user', 'user_archive', {});
  const include = [{ relation: 'users', scope: { fields: ['_id', 'hasLeft'] } }];
  const { body } = await backend.call('manager', 'POST', '/api/channels/query', { where: {}, include });
  expect(body).toMatchObject([{ users: [{ _id: 'manager' }, { _id: 'seller', hasLeft: true }] }]);
  await backend.stop();
});

it('leaves out what cannot be worked out for a record, and writes it down', async () => {
  const backend = await startTestBackend();
  const written = vi.spyOn(backend.app.log, 'error');
  const mine = { _tenantRef: 'garden', _acl: acl(['all']) };
  await backend.fill({ locationtypes: [{ ...mine, _id: 'shop' }, { ...mine, _id: 'spoilt', size: null }] }); // prettier-ignore
  backend.records.compute('locationtypes', ['length'], ({ size }) => ({
    length: (size === null ? (size as unknown as string) : 'ab').length,
  }));
  const { body } = await backend.call('seller', 'POST', '/api/locationtypes/query', {
    where: {},
    fields: ['_id', 'count', 'length'],
  });
  expect(body).toEqual([{ _id: 'shop', count: 0, length: 2 }, { _id: 'spoilt', count: 0 }]); // prettier-ignore
  expect(written).toHaveBeenCalledOnce();
  await backend.stop();
});
