import { type EntityBase, HEADERS } from '@contract/wire';
import type { LocalDatabase } from '../database/database';
import { instantOf } from '../query/values';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

describe('records over HTTP', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
  });
  afterAll(() => backend.stop());

  const filter = (query: unknown) => `?filter=${encodeURIComponent(JSON.stringify(query))}`;

  it('reads pages in order, with their count, under both names of a collection', async () => {
    const campaigns = ['Spring', 'autumn', 'Winter', 'Summer'].map((title, at) => ({
      _id: `c${at}`,
      _tenantRef: 'garden',
      title,
      at,
    }));
    await backend.fill({ missiondescriptions: campaigns });
    const query = { where: { at: { gt: 0 } }, order: ['title ASC'], skip: 1, limit: 1, fields: ['title'] };
    for (const name of ['missiondescriptions', 'missiondescription']) {
      const { body, headers } = await backend.call('seller', 'GET', `/api/${name}${filter(query)}`);
      expect(body).toEqual([{ _id: 'c3', title: 'Summer' }]);
      expect(headers['x-total-count']).toBe('3');
    }
    expect((await backend.call('seller', 'POST', '/api/missiondescription/count', { where: query.where })).body).toBe(3);
  });

  it('reads thousands of records at once, each of them in its place', async () => {
    const missions = Array.from({ length: 2300 }, (_, at) => ({
      _id: `m${at}`,
      _tenantRef: 'garden',
      title: `${(at * 7) % 2300}`.padStart(4, '0'),
      note: 'é'.repeat(300),
    }));
    await backend.fill({ missions: missions.map((mission) => ({ ...mission, _acl: acl(['all'], 'seller') })) });
    const sorted = missions.toSorted((a, b) => (a.title < b.title ? -1 : 1));
    const cases = [
      [{ order: ['title ASC'], fields: ['title', 'note'] }, sorted.map(({ _id, title, note }) => ({ _id, title, note }))],
      [{ order: ['title DESC'], fields: ['_id'] }, sorted.map(({ _id }) => ({ _id })).reverse()],
      [{ order: ['title ASC'], fields: ['title'], skip: 2250, limit: 20 }, sorted.slice(2250, 2270).map(({ _id, title }) => ({ _id, title }))],
    ] as const; // prettier-ignore
    for (const [query, expected] of cases) {
      const { body, headers } = await backend.call('seller', 'POST', '/api/missions/query', { where: {}, ...query });
      expect(body).toEqual(expected);
      expect(headers['x-total-count']).toBe('2300');
    }
    const page = [{ $match: { title: { $gt: '0099' } } }, { $sort: { title: 1 } }, { $skip: 1 }, { $limit: 2 }];
    const options = [...page, { $addFields: { copy: '$title' } }];
    const params = { where: {}, options, includeCount: true };
    const { body } = await backend.call('seller', 'POST', '/api/missions/aggregate', { params });
    const [first, second] = sorted.slice(101, 103).map((mission) => ({ ...mission, copy: mission.title }));
    expect(body.data).toEqual([{ count: 2200, data: [expect.objectContaining(first!), expect.objectContaining(second!)] }]);
  });

  it('joins relations and cuts them to the fields that are asked for', async () => {
    await backend.fill({
      locations: [{ _id: 'store', _tenantRef: 'garden', title: 'North', typeRef: 'kiosk', secretPlan: 'x' }],
      locationtypes: [{ _id: 'kiosk', _tenantRef: 'garden', name: 'Kiosk', _acl: acl(['all'], 'admin') }],
      aisles: [
        { _id: 'aisle', _tenantRef: 'garden', locationRef: 'store', usersRef: ['seller', 'gone'], _acl: acl(['all'], 'seller') },
      ],
    });
    const query = {
      fields: ['*', 'location._id', 'location.title', 'location.type.name', 'users.firstName'],
      include: [
        { relation: 'location', scope: { fields: ['_id', 'title', 'typeRef'] } },
        'location.type',
        '_acl.creator',
        'nonsense',
      ],
    };
    const { body } = await backend.call('seller', 'GET', `/api/aisles/aisle${filter(query)}`);
    expect(body).toMatchObject({
      location: { _id: 'store', title: 'North', type: { name: 'Kiosk' } },
      users: [{ firstName: 'seller' }],
    });
    expect(body._acl).toMatchObject({ creator: 'seller', creatorUser: { firstName: 'seller' } });
    expect(JSON.stringify(body)).not.toContain('secretPlan');
  });

  it('keeps how a record stood before its first change', async () => {
    await backend.fill({ memos: [{ _id: 'plan', _tenantRef: 'garden', title: 'Before', _acl: acl(['all'], 'seller') }] });
    for (const title of ['After', 'Later']) await backend.call('seller', 'PATCH', '/api/memos/plan', { title });
    const rows = [...(backend.database as LocalDatabase).historyOf('memos', 'plan')];
    expect(rows.map(({ doc }) => doc['title'])).toEqual(['Later', 'After', 'Before']);
  });

  it('keeps when a task was done while its list gets another name', async () => {
    const _lmt = new Date(Date.now() - 7 * 86_400_000);
    const task = { _tenantRef: 'garden', tags: ['Store'], _acl: acl(['all'], 'seller'), _ect: _lmt, _lmt };
    await backend.fill({
      memos: [
        { ...task, _id: 'earlier', done: true },
        { ...task, _id: 'today' },
      ],
    });
    const change = (id: string, changes: object, hours = 0) =>
      backend.call('seller', 'PATCH', `/api/memos/${id}`, changes, { [HEADERS.sentAgo]: hours * 3_600_000 });
    const dateOf = (id: string) => instantOf(backend.database.collection('memos').get(id)?.['finishedDate']);
    // The tick has waited in a dead spot.
    await change('today', { done: true }, 2);
    const ticked = dateOf('today')!;
    expect(Date.now() - ticked).toBeGreaterThanOrEqual(2 * 3_600_000);
    for (const id of ['earlier', 'today']) await change(id, { tags: ['Yard'], finishedDate: new Date() });
    expect([dateOf('earlier'), dateOf('today')]).toEqual([_lmt.getTime(), ticked]);
    await change('today', { done: false });
    expect(dateOf('today')).toBeUndefined();
  });

  it('trusts neither tenant, creator, dates nor secrets of a body', async () => {
    const forged = {
      title: 'x',
      _tenantRef: 'paper',
      _acl: acl(['all'], 'admin'),
      creatorRef: 'admin',
      _ect: '2001-01-01T00:00:00.000Z',
      password: 'x',
    };
    const { body } = await backend.call('seller', 'POST', '/api/memos', forged);
    expect(body).toMatchObject({ _tenantRef: 'garden', creatorRef: 'seller', _acl: { creator: 'seller' } });
    expect(body._id).toMatch(/^[0-9a-f]{24}$/);
    expect(body._ect > '2002').toBe(true);
    expect(body).not.toHaveProperty('password');
    const moved = await backend.call('seller', 'PATCH', `/api/memos/${body._id}`, {
      _tenantRef: 'paper',
      '_acl.creator': 'admin',
    });
    expect(moved.body).toMatchObject({ _tenantRef: 'garden', _acl: { creator: 'seller' } });
  });

  it('changes no other record than the one that is named', async () => {
    const title = async (id: string) => backend.database.collection('memos').get(id)?.['title'];
    await backend.fill({
      memos: [
        { _id: 'mine', _tenantRef: 'garden', title: 'Mine', _acl: acl([], 'seller') },
        { _id: 'theirs', _tenantRef: 'paper', title: 'Theirs', _acl: acl([], 'stranger') },
      ],
      memos_archive: [{ _id: 'old', _tenantRef: 'garden', title: 'Old', _acl: acl([], 'admin') }],
    });
    await backend.call('seller', 'PATCH', '/api/memos/mine', { $set: { _id: 'theirs', title: 'Taken' } });
    await backend.call('seller', 'POST', '/api/memos/updateAll', { where: { _id: 'mine' }, update: { _id: 'theirs' } });
    expect([await title('mine'), await title('theirs')]).toEqual(['Taken', 'Theirs']);
    // This new record would replace the archived one with its id once it is archived itself.
    expect((await backend.call('seller', 'POST', '/api/memos', { _id: 'old', title: 'New' })).status).toBe(403);
    const changes = [{ _id: 'mine', title: 'Half' }, { _id: 'theirs', title: 'Half' }]; // prettier-ignore
    expect((await backend.call('seller', 'PATCH', '/api/memos', changes)).status).toBe(404);
    expect(await title('mine')).toBe('Taken');
  });

  it('lets nobody raise the own rights through the profile', async () => {
    const raised = { language: 'fr', roles: ['admin'], aclRoleRef: 'x', _tenantRef: 'paper', _acl: acl(['all', 'office']) };
    const { body } = await backend.call('seller', 'PATCH', '/api/user/seller', raised);
    expect(body).toMatchObject({ language: 'fr', roles: ['store'], _tenantRef: 'garden', _acl: acl(['north-1']) });
    expect((await backend.call('seller', 'PATCH', '/api/user/manager', { language: 'fr' })).status).toBe(403);
    expect((await backend.call('office', 'PATCH', '/api/user/office', { roles: ['admin'] })).status).toBe(403);
    for (const [change, message] of [
      [{ username: 'OFFICE' }, 'USERNAMEEXISTS'],
      [{ username: 'office@example.org' }, 'USERNAMEEXISTS'],
      [{ email: 'office' }, 'EMAILISUSERNAME'],
    ] as const) {
      expect((await backend.call('seller', 'PATCH', '/api/user/seller', change)).body.error.message).toBe(message);
    }
    expect((await backend.call('seller', 'POST', '/api/user/archive', { ids: ['seller'] })).status).toBe(403);
  });

  it('leaves to the operator which tenants there are and what they are called', async () => {
    const renamed = await backend.call('admin', 'PATCH', '/api/tenants/garden', { name: 'zuvexa', title: 'The garden' });
    expect(renamed.body).toMatchObject({ name: 'garden', title: 'The garden' });
    const remove = async (who: PersonName, id: string) => (await backend.call(who, 'DELETE', `/api/tenants/${id}`)).status;
    expect([await remove('admin', 'garden'), await remove('operator', 'zuvexa')]).toEqual([403, 403]);
    expect((await backend.call('admin', 'POST', '/api/tenants/archive', { ids: ['garden'] })).status).toBe(403);
  });

  it('gives no dataset the name of another one, or of a kind of record', async () => {
    const named = async (name: string, more = {}, method = 'POST', path = '') =>
      (await backend.call('admin', method, `/api/custommodels${path}`, { name, ...more })).body;
    const { _id } = await named('keys');
    for (const name of ['keys', 'locations', 'missiondescription'])
      expect((await named(name)).error).toMatchObject({ message: 'DATASETNAMETAKEN' });
    expect(await named('keys', { title: 'Keys' }, 'PATCH', `/${_id}`)).toMatchObject({ _id, title: 'Keys' });
    const twins = [{ name: 'tools' }, { name: 'tools' }];
    expect((await backend.call('admin', 'POST', '/api/custommodels', twins)).body.error).toMatchObject({
      message: 'DATASETNAMETAKEN',
    });
    expect(await named('keys', { isExtended: true })).toMatchObject({ name: 'keys' });
  });

  it('opens an account for a user whom an administrator creates', async () => {
    const { body } = await backend.call('admin', 'POST', '/api/user', { email: 'ada@example.org', password: 'first password' });
    expect(body).toMatchObject({ username: 'ada@example.org' });
    const signIn = await backend.call(null, 'POST', '/auth/login', { username: 'ada@example.org', password: 'first password' });
    expect(signIn.status).toBe(200);
    expect((await backend.call('seller', 'POST', '/api/user', { email: 'eve@example.org' })).status).toBe(403);
  });

  it('takes the same creation twice and keeps one record', async () => {
    const record = { _id: 'a1b2c3d4e5f6a1b2c3d4e5f6', title: 'Once', due: '2025-03-01T10:00:00.000Z' };
    await backend.call('seller', 'POST', '/api/contacts/replaceOrCreate', record);
    const { body } = await backend.call('seller', 'POST', '/api/contacts/replaceOrCreate', record);
    expect(body).toMatchObject(record);
    const where = { due: { gt: '2025-02-01T00:00:00.000Z' } };
    expect((await backend.call('seller', 'POST', '/api/contacts/count', { where })).body).toBe(1);
  });

  it('changes lists in place, for one record and for many', async () => {
    const created = await backend.call('seller', 'POST', '/api/memos', [
      { title: 'a', tags: ['x'] },
      { title: 'b', tags: ['x', 'y'] },
    ]);
    const [first, second] = created.body as { _id: string }[];
    const patched = await backend.call('seller', 'PATCH', `/api/memos/${first?._id}`, { $addToSet: { tags: { $each: ['z'] } } });
    expect(patched.body.tags).toEqual(['x', 'z']);
    const update = { where: { tags: 'x' }, update: { $pullAll: { tags: ['x'] } } };
    expect((await backend.call('seller', 'POST', '/api/memos/updateAll', update)).body).toEqual({ count: 2 });
    expect((await backend.call('seller', 'GET', `/api/memos/${second?._id}`)).body.tags).toEqual(['y']);
  });

  it('works out anew what follows from a price that many rows of a dataset get', async () => {
    const own = { _tenantRef: 'garden', _acl: acl(['all']) };
    const items = [
      { name: 'price', type: 'number' },
      { name: 'count', type: 'number' },
      { name: 'total', type: 'formula', formula: 'price * count' },
    ];
    const rows = [1, 2].map((count) => ({ ...own, _id: `row${count}`, custommodelRef: 'orders', price: 1, count, total: count }));
    await backend.fill({
      custommodels: [{ ...own, _id: 'orders', name: 'orders', slides: [{ items }] }],
      custommodelinstances: rows,
    });
    await backend.call('admin', 'POST', '/api/custommodelinstances/updateAll', {
      where: { custommodelRef: 'orders' },
      update: { price: 5 },
    });
    const stored = backend.database
      .collection('custommodelinstances')
      .find({ custommodelRef: 'orders' }, 'garden') as EntityBase[];
    expect(stored.map(({ price, total }) => [price, total])).toEqual([[5, 5], [5, 10]]); // prettier-ignore
  });

  it('lets everybody speak for themselves', async () => {
    await backend.fill({ feeds: [{ _id: 'post', _tenantRef: 'garden', _acl: acl(['all']) }] });
    const reply = { _id: 'r', userRef: 'admin', text: 'Really' };
    const forged = { feedRef: 'post', text: 'I resign', userRef: 'admin', comments: [reply] };
    const { body } = await backend.call('seller', 'POST', '/api/feedsComments', forged);
    expect(body).toMatchObject({ text: 'I resign', userRef: 'seller', comments: [] });
    const { body: moved } = await backend.call('seller', 'PATCH', `/api/feedsComments/${body._id}`, { userRef: 'admin' });
    expect(moved.userRef).toBe('seller');
  });

  it('says of a post that it was deleted, but not of one that has yet to come, or come back', async () => {
    const ids = ['deleted', 'archived'];
    await backend.fill({ feeds: ids.map((_id) => ({ _id, _tenantRef: 'garden', _acl: acl(['all']) })) });
    await backend.call('admin', 'DELETE', '/api/feeds/deleted');
    await backend.call('admin', 'POST', '/api/feeds/archive', { ids: ['archived'] });
    const comment = async (feedRef: string) =>
      (await backend.call('seller', 'POST', '/api/feedsComments', { feedRef, text: 'Late' })).status;
    expect([await comment('deleted'), await comment('archived'), await comment('new')]).toEqual([410, 403, 403]);
  });

  it('lets only the owner share a campaign, and hand it over', async () => {
    const campaign = {
      _id: 'shared',
      _tenantRef: 'garden',
      ownerRef: 'manager',
      editorsRef: ['seller'],
      _acl: acl(['all'], 'admin'),
    };
    await backend.fill({ missiondescriptions: [campaign] });
    const change = (person: PersonName, body: object) => backend.call(person, 'PATCH', '/api/missiondescriptions/shared', body);
    const { body } = await change('seller', {
      title: 'Mine',
      ownerRef: 'seller',
      editorsRef: ['seller', 'friend'],
      viewersRef: ['x'],
    });
    expect(body).toMatchObject({ title: 'Mine', ownerRef: 'manager', editorsRef: ['seller'] });
    expect(body).not.toHaveProperty('viewersRef');
    expect((await change('manager', { ownerRef: 'seller' })).body).toMatchObject({ ownerRef: 'seller' });
    expect((await change('seller', { editorsRef: ['manager'] })).body).toMatchObject({ editorsRef: ['manager'] });
  });

  it('lets everybody answer a comment, and nobody change the words of others', async () => {
    const reply = (_id: string, userRef: string, text: string) => ({ _id, userRef, text });
    const comment = { _id: 'comment', _tenantRef: 'garden', feedRef: 'post', text: 'Nice', userRef: 'admin' };
    await backend.fill({ feeds: [{ _id: 'post', _tenantRef: 'garden', _acl: acl(['all']) }] });
    await backend.fill({ feedsComments: [{ ...comment, comments: [reply('r1', 'admin', 'Thanks')] }] });
    const forged = { text: 'Ugly', comments: [reply('r1', 'admin', 'No thanks'), reply('r2', 'seller', 'Hello')] };
    const { body } = await backend.call('seller', 'PATCH', '/api/feedsComments/comment', forged);
    expect(body.text).toBe('Nice');
    expect(body.comments).toEqual([reply('r1', 'admin', 'Thanks'), reply('r2', 'seller', 'Hello')]);
    const emptied = await backend.call('seller', 'PATCH', '/api/feedsComments/comment', { comments: [] });
    expect(emptied.body.comments).toEqual([reply('r1', 'admin', 'Thanks')]);
    // A moderator names each reply that he removes: one that he has not seen yet stays.
    await backend.call('seller', 'PATCH', '/api/feedsComments/comment', { comments: [reply('r2', 'seller', 'Ugly')] });
    await backend.call('manager', 'PATCH', '/api/feedsComments/comment', { comments: [reply('r3', 'manager', 'Hello')] });
    const stale = { comments: [{ ...reply('r2', 'seller', 'Ugly'), isRemoved: true }] };
    const { body: tidied } = await backend.call('admin', 'PATCH', '/api/feedsComments/comment', stale);
    // His own reply counts as taken back when it is only missing.
    expect(tidied.comments).toEqual([reply('r3', 'manager', 'Hello')]);
  });

  it('keeps the history of a record and brings old versions back, deleted ones too', async () => {
    const { body: memo } = await backend.call('seller', 'POST', '/api/memos', { title: 'First' });
    await backend.call('seller', 'PATCH', `/api/memos/${memo._id}`, { title: 'Second' });
    expect((await backend.call('seller', 'DELETE', `/api/memos/${memo._id}`)).body).toEqual({ count: 1 });
    expect((await backend.call('seller', 'GET', `/api/memos/${memo._id}`)).status).toBe(404);
    const { body: rows } = await backend.call(
      'admin',
      'GET',
      `/api/memos_store${filter({ where: { _id: memo._id }, order: ['_lmt DESC'] })}`,
    );
    expect(rows.map((row: { operation: { daoMethodName: string } }) => row.operation.daoMethodName)).toEqual([
      'delete',
      'patch',
      'create',
    ]);
    expect(JSON.parse(rows[1].operation.currentInstance)).toMatchObject({ title: 'First' });
    expect((await backend.call('manager', 'POST', '/api/memos/restore', { id: rows[2]._id })).status).toBe(403);
    expect((await backend.call('seller', 'POST', '/api/memos/restore', { id: rows[2]._id })).body).toMatchObject({
      _id: memo._id,
      _ect: memo._ect,
      title: 'First',
    });
  });

  it('gives the id of a deleted record, and with it the history, to nobody else', async () => {
    const { body: post } = await backend.call('admin', 'POST', '/api/feeds', { title: 'Secret', _acl: acl([]) });
    await backend.call('admin', 'DELETE', `/api/feeds/${post._id}`);
    const take = async (who: PersonName) => (await backend.call(who, 'POST', '/api/feeds', { _id: post._id })).status;
    expect([await take('seller'), await take('stranger'), await take('admin')]).toEqual([403, 403, 200]);
  });

  it('archives and takes out of the archive', async () => {
    await backend.fill({ plans: [{ _id: 'plan', _tenantRef: 'garden', title: 'Basics', _acl: acl(['all']) }] });
    expect((await backend.call('seller', 'POST', '/api/plans/archive', { ids: ['plan'] })).status).toBe(403);
    expect((await backend.call('office', 'POST', '/api/plans/archive', { ids: ['plan'] })).body).toEqual({ count: 1 });
    expect((await backend.call('seller', 'GET', '/api/plans_archive')).body).toMatchObject([{ title: 'Basics' }]);
    // An editor that was open meanwhile still saves what its author has written.
    const saved = await backend.call('office', 'PATCH', '/api/plans/plan', { title: 'Basics 2' });
    expect([saved.status, saved.body.title]).toEqual([200, 'Basics 2']);
    await backend.call('office', 'POST', '/api/plans_archive/unarchive', { ids: ['plan'] });
    expect((await backend.call('seller', 'GET', '/api/plans/plan')).body.title).toBe('Basics 2');
  });

  it('keeps deleted products and stores in their archive, where years of work find their names', async () => {
    await backend.fill({ products: [{ _id: 'tea', _tenantRef: 'garden', title: 'Tea', _acl: acl(['all'], 'office') }] });
    const call = async (method: string, path: string, body?: object) =>
      (await backend.call('office', method, `/api/products${path}`, body)).status;
    const titles = async (name: string) =>
      (await backend.call('seller', 'GET', `/api/${name}`)).body.map(({ title }: { title: string }) => title);
    expect((await backend.call('office', 'DELETE', '/api/products/tea')).body).toEqual({ count: 1 });
    expect([await titles('products'), await titles('products_archive')]).toEqual([[], ['Tea']]);
    // Whoever had it open while it was deleted hears of it.
    expect(await call('PATCH', '/tea', { title: 'Green tea' })).toBe(404);
    expect(await call('DELETE', '_archive/tea')).toBe(200);
    expect(await titles('products_archive')).toEqual([]);
  });

  it('finds cards only while their board is there', async () => {
    const own = { _tenantRef: 'garden', type: 'kanban', title: 'Ribbons', ownerRef: 'office', _acl: acl(['all'], 'office') };
    await backend.fill({
      missiondescriptions: [{ ...own, _id: 'board' }],
      missions: [{ ...own, _id: 'card', descriptionRef: 'board' }],
    });
    const search = { query: 'ribbons', collectionNames: ['missions'] };
    const count = async () => (await backend.call('seller', 'POST', '/api/businesslogic/textSearch', search)).body.results.missions.length; // prettier-ignore
    expect(await count()).toBe(1);
    await backend.call('office', 'POST', '/api/missiondescriptions/archive', { ids: ['board'] });
    expect(await count()).toBe(0);
    await backend.database.collection('missiondescription_archive').delete(['board']);
  });

  it('shows the form of a request to whoever has made it, also when it is for others now, and lists it no more', async () => {
    const form = { _id: 'chairs', _tenantRef: 'garden', type: 'service', _acl: acl(['office']) };
    const request = { _id: 'two', _tenantRef: 'garden', type: 'service', descriptionRef: 'chairs', _acl: acl([], 'seller') };
    await backend.fill({ missiondescriptions: [form], missions: [request] });
    const ask = (who: PersonName, path: string) => backend.call(who, 'GET', `/api/missiondescriptions${path}`);
    expect([(await ask('seller', '/chairs')).status, (await ask('manager', '/chairs')).status]).toEqual([200, 404]);
    expect((await ask('seller', '')).body).not.toContainEqual(expect.objectContaining({ _id: 'chairs' }));
    const joined = await backend.call('seller', 'GET', `/api/missions/two${filter({ include: ['description'] })}`);
    expect(joined.body.description).toMatchObject({ _id: 'chairs' });
  });

  it('keeps the form of a deleted campaign for its missions', async () => {
    const campaign = { _tenantRef: 'garden', type: 'mission', ownerRef: 'office', _acl: acl(['all'], 'office') };
    const forms = ['asked', 'unasked'].map((_id) => ({ ...campaign, _id }));
    await backend.fill({ missiondescriptions: forms, missions: [{ ...campaign, _id: 'late', descriptionRef: 'asked' }] });
    const where = { _id: { inq: ['asked', 'unasked'] } };
    expect((await backend.call('office', 'POST', '/api/missiondescriptions/deleteAll', { where })).body).toEqual({ count: 2 });
    expect(backend.database.collection('missiondescription_archive').all('garden')).toMatchObject([{ _id: 'asked' }]);
  });

  it.each<[string, string, string, unknown, number]>([
    ['an unknown collection', 'GET', '/api/credentials', undefined, 404],
    ['a filter that is no JSON', 'GET', '/api/memos?filter={', undefined, 400],
    ['an unknown operator', 'POST', '/api/memos/query', { where: { title: { $gt: '' } } }, 400],
    ['an unknown stage', 'POST', '/api/memos/aggregate', { params: { options: [{ $out: 'user' }] } }, 400],
    [
      'a look at the passwords',
      'POST',
      '/api/memos/aggregate',
      { params: { options: [{ $lookup: { from: 'credentials', as: 'x' } }] } },
      404,
    ],
    ['a body that is no record', 'POST', '/api/memos', [['x']], 400],
    ['a record whose fields are operators', 'POST', '/api/memos', { $set: {} }, 400],
    ['a bulk deletion without conditions', 'POST', '/api/memos/deleteAll', {}, 400],
    ['a page of words', 'POST', '/api/memos/query', { where: {}, limit: 'many' }, 400],
    ['a write into the history', 'POST', '/api/memos_store', { doc: {} }, 403],
    ['an address that does not exist', 'GET', '/api', undefined, 404],
    ['an over-long address', 'GET', `/api/memos?filter=${'x'.repeat(20_000)}`, undefined, 413],
  ])('refuses %s and lives on', async (_, method, path, body, status) => {
    const answer = await backend.call('seller', method, path, body);
    expect(answer.status).toBe(status);
    expect(answer.body).toEqual({ error: { name: expect.any(String), message: expect.any(String) } });
    expect((await backend.call('seller', 'GET', '/api/memos')).status).toBe(200);
  });
});
