import { COLLECTION_NAMES } from '@contract/collections';
import { KEPT_BY_BACKEND } from '@contract/kept-by-backend';
import type { EntityBase } from '@contract/wire';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';
import { isOpen, rightsOf } from './collection-rights';
import { mayCreate, mayWrite, readTest } from './rights';

const garden = (record: Partial<EntityBase>): EntityBase => ({ _id: 'x', _tenantRef: 'garden', ...record });
const PEOPLE: PersonName[] = ['admin', 'office', 'manager', 'seller', 'stranger', 'operator'];

describe('who may do what', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    await backend.fill({
      feeds: [
        garden({ _id: 'region', _acl: acl(['north']) }),
        garden({ _id: 'store', _acl: acl(['north-1', 'newscreator']) }),
        garden({ _id: 'pending', _acl: acl(['newscreator'], 'seller'), validated: false }),
      ],
      feedsComments: [garden({ _id: 'said', feedRef: 'store' })],
      user: [garden({ _id: 'creator', username: 'creator', roles: ['newscreator'], _acl: acl(['all']) })],
    });
  });
  afterAll(() => backend.stop());

  // prettier-ignore
  it.each<[string, string, EntityBase, string, string]>([
    // what, collection, record, who reads, who changes
    ['news for everybody',        'feeds', garden({ _acl: acl(['all']) }),                          'admin office manager seller', 'admin office'],
    ['news for a region',         'feeds', garden({ _acl: acl(['north']) }),                        'admin office manager seller', 'admin office'],
    ['news for a store',          'feeds', garden({ _acl: acl(['north-1']) }),                      'admin office seller', 'admin office'],
    ['own news',                  'feeds', garden({ _acl: acl([], 'manager') }),                    'admin office manager', 'admin office manager'],
    ['news that a group edits',   'feeds', garden({ _acl: acl(['all'], null, ['north-1']) }),       'admin office manager seller', 'admin office seller'],
    ['news for one role',         'feeds', garden({ _acl: acl(['manager']) }),                      'admin office manager', 'admin office'],
    ['a record without list',     'feeds', garden({}),                                              'admin office manager seller', 'admin office'],
    ['a campaign with an editor', 'missiondescriptions', garden({ _acl: acl([]), editorsRef: ['seller'], viewersRef: ['manager'] }), 'admin office manager seller', 'admin office seller'],
    ['news for tomorrow',         'feeds', garden({ userRef: 'seller', postType: 'schedule', startDate: new Date(Date.now() + 1e8) }), 'admin office seller', 'admin office seller'],
    ['a comment on a post',       'feedsComments', garden({ userRef: 'seller', feedRef: 'region' }), 'admin office manager seller', 'admin office seller'],
    ['a like of a post',          'activity', garden({ userRef: 'seller', entityName: 'feeds', entityRef: 'store' }), 'admin office seller', ''],
    ['a like of its comment',     'activity', garden({ userRef: 'seller', entityName: 'feedsComment', entityRef: 'said' }), 'admin office seller', ''],
    ['a like of what is gone',    'activity', garden({ userRef: 'seller', entityName: 'feeds', entityRef: 'gone' }), 'admin office', ''],
    ['common work',               'productbatch', garden({ _acl: acl(['north-1']) }),               'admin office seller', 'admin office seller'],
    ['a store',                   'locations', garden({ _acl: acl(['all']) }),                      'admin office manager seller', 'admin office manager'],
    ['a show that sells',         'liveshoppings', garden({ _acl: acl(['all']) }),                  'admin office manager seller', 'admin office'],
    ['a group',                   'groups', garden({}),                                             'admin office manager seller', 'admin office'],
    ['a role',                    'aclRole', garden({}),                                            'admin office manager seller', 'admin'],
    ['a form of an app',          'missiondescriptions', garden({ customAppRef: 'app', _acl: acl([]) }), 'admin office manager seller', 'admin office'],
    ['a reason for sending back', 'translations', garden({ isReject: true, _acl: acl([], 'office') }), 'admin office manager seller', 'admin office'],
    ['… for some of them',        'translations', garden({ isReject: true, group: ['north'], _acl: acl(['north']) }), 'admin office manager seller', 'admin office'],
    ['a text of a form',          'translations', garden({ missionDescriptionRef: 'form', _acl: acl([], 'office') }), 'admin office', 'admin office'],
    ['an app',                    'customapps', garden({}),                                         'admin office', 'admin office'],
    ['a live preview',            'mirrordata', garden({ _acl: acl([], 'office') }),                'admin office manager seller', 'admin office'],
    ['a delivery report',         'emailEvents', garden({}),                                        'admin office', ''],
    ['the own account',           'user', garden({ _id: 'seller', _acl: acl(['north-1']) }),        'admin office seller', 'admin office seller'],
    ['an administrator',          'user', garden({ _id: 'other', roles: ['admin'], _acl: acl([]) }), 'admin office', 'admin'],
    ['the own tenant',            'tenants', { _id: 'garden' },                                     'admin office manager seller operator', 'admin office operator'],
    ['a language',                'language', { _id: 'en' },                                        'admin office manager seller stranger operator', 'operator'],
  ])('%s', (_, collectionName, record, readers, writers) => {
    const { database } = backend;
    const those = (may: (name: PersonName) => boolean) => PEOPLE.filter(may).join(' ');
    expect(those((name) => readTest(database, backend.caller(name), collectionName)(record))).toBe(readers);
    expect(those((name) => mayWrite(database, backend.caller(name), collectionName, record))).toBe(writers);
  });

  it('offers nobody to add records that only the backend makes', () => {
    const kept = COLLECTION_NAMES.filter((name) => isOpen(name) && ['backend', 'plan', 'parts'].includes(rightsOf(name).write));
    expect([...KEPT_BY_BACKEND].sort()).toEqual(kept.sort());
  });

  it('is said for every collection; one without a row is closed', () => {
    expect(COLLECTION_NAMES.filter((name) => !isOpen(name))).toEqual([]);
    const record = garden({ _acl: acl(['all']) });
    const { database } = backend;
    const admin = backend.caller('admin');
    expect([readTest(database, admin, 'new')(record), mayCreate(database, admin, 'new', record)]).toEqual([false, false]);
  });

  it('does not change when another tenant lists somebody in its groups', async () => {
    const group = { title: 'Trap', groups: ['north-1'], users: { list: ['manager'] } };
    expect((await backend.call('stranger', 'POST', '/api/groups', group)).status).toBe(200);
    expect(backend.caller('manager').groups).toEqual(['manager', 'north', 'all', 'manager']);
  });

  it('lets those who release posts change what waits for them, and nothing else', () => {
    const { database } = backend;
    const creator = backend.caller('creator');
    const may = (id: string) => mayWrite(database, creator, 'feeds', database.collection('feeds').get(id)!);
    expect([may('pending'), may('store')]).toEqual([true, false]);
  });

  it('lets those who design forms define datasets, and keep the templates of others', async () => {
    await backend.fill({ user: [garden({ _id: 'designer', username: 'designer', roles: ['creator'], _acl: acl(['all']) })] });
    const define = async (who: string) =>
      (await backend.call(who as PersonName, 'POST', '/api/custommodels', { name: who })).status;
    expect([await define('designer'), await define('seller')]).toEqual([200, 403]);
    await backend.fill({
      missiondescriptiontemplates: [garden({ _id: 'template', _acl: acl(['designer', 'seller'], 'admin') })],
    });
    const change = async (who: string) =>
      (await backend.call(who as PersonName, 'PATCH', '/api/missiondescriptiontemplates/template', { title: who })).status;
    expect([await change('designer'), await change('seller')]).toEqual([200, 403]);
  });

  it('shows the texts of a form to whoever reads it now, for whomever they were written', async () => {
    const forms = ['missiondescriptions', 'missiondescriptiontemplates', 'custommodels'];
    for (const name of forms) await backend.fill({ [name]: [garden({ _id: `${name}-1`, _acl: acl(['north-1']) })] });
    const text = (form: string) => garden({ missionDescriptionRef: form, _acl: acl(['south'], 'office') });
    const readers = (form: string) =>
      PEOPLE.filter((name) => readTest(backend.database, backend.caller(name), 'translations')(text(form))).join(' ');
    expect(forms.map((name) => readers(`${name}-1`))).toEqual(forms.map(() => 'admin office seller'));
  });

  it('lets authors translate their own forms', async () => {
    const form = (name: string, creator: string) => garden({ _id: name, _acl: acl(['all'], creator) });
    await backend.fill({ missiondescriptions: [form('own', 'seller'), form('foreign', 'office')] });
    const translate = async (missionDescriptionRef: string) =>
      (
        await backend.call('seller', 'POST', '/api/translations', [
          { key: 'A_B_1234567AB', value: 'Hello', missionDescriptionRef },
        ])
      ).status;
    expect([await translate('own'), await translate('foreign'), await translate('gone')]).toEqual([200, 403, 403]);
  });

  it('lets those who publish a form translate it and put it away, and change nothing else', async () => {
    const form = garden({
      _id: 'shared',
      title: 'Windows',
      languages: [],
      publishersRef: ['seller'],
      _acl: acl(['all'], 'office'),
    });
    await backend.fill({ missiondescriptions: [form] });
    const text = { key: 'A_C_1234567AB', value: 'Hello', missionDescriptionRef: 'shared' };
    const change = async (changes: object) =>
      (await backend.call('seller', 'PATCH', '/api/missiondescriptions/shared', changes)).status;
    expect((await backend.call('seller', 'POST', '/api/translations', [text])).status).toBe(200);
    expect([await change({ languages: ['fr'] }), await change({ title: 'Doors' })]).toEqual([200, 403]);
    const move = async (path: string) => (await backend.call('seller', 'POST', `/api/${path}`, { ids: ['shared'] })).status;
    const remove = async () => (await backend.call('seller', 'DELETE', '/api/missiondescriptions/shared')).status;
    expect([await move('missiondescriptions/archive'), await move('missiondescription_archive/unarchive')]).toEqual([200, 200]);
    expect(await remove()).toBe(403);
  });

  it('lets editors tag their colleagues, and change nothing else of them', async () => {
    const manager = backend.database.collection('user').get('manager')!;
    await backend.fill({
      user: [
        { ...manager, aclRoleRef: 'editor' },
        garden({ _id: 'friend', username: 'ann', firstName: 'Ann', _acl: acl(['all']) }),
      ],
      aclRole: [garden({ _id: 'editor', roleType: 'EDITOR' })],
    });
    const update = async (who: 'manager' | 'seller', change: object) =>
      (await backend.call(who, 'POST', '/api/user/updateAll', { where: { _id: { inq: ['friend'] } }, update: change })).status;
    const tag = { $addToSet: { tags: { $each: ['trainer'] } } };
    expect([await update('seller', tag), await update('manager', tag)]).toEqual([403, 200]);
    expect([
      await update('manager', { ...tag, $set: { firstName: 'Eve' } }),
      await update('manager', { email: 'x@y.z' }),
    ]).toEqual([403, 403]);
    expect((await backend.call('manager', 'PATCH', '/api/user/friend', { tags: ['first aid'] })).status).toBe(200);
    expect(backend.database.collection('user').get('friend')).toMatchObject({ firstName: 'Ann', tags: ['first aid'] });
  });

  it('holds on every way to a record', async () => {
    await backend.fill({
      user: [garden({ _id: 'hermit', firstName: 'Hermit', telephone: 'Secret', _acl: acl([]) })],
      feeds: [garden({ _id: 'secret', title: 'Secret plans', userRef: 'admin', _acl: acl(['office']) })],
      memos: [garden({ _id: 'memo', feedRef: 'secret', ownerRef: 'hermit', _acl: acl(['all']) })],
      feedsComments: [{ _id: 'paper', _tenantRef: 'paper', text: 'Secret of others', feedRef: 'memo' }],
    });
    const lookup = (from: string, foreignField: string) => [{ $lookup: { from, localField: '_id', foreignField, as: 'found' } }];
    const ask = async (method: string, path: string, body?: unknown) =>
      JSON.stringify((await backend.call('seller', method, path, body)).body);
    const answers = [
      await ask('GET', '/api/feeds'),
      await ask('GET', '/api/feeds/secret'),
      await ask('POST', '/api/feeds/count', { where: {} }),
      await ask('GET', `/api/memos?filter=${JSON.stringify({ include: ['feed', 'owner'] })}`),
      await ask('GET', `/api/memos?filter=${JSON.stringify({ where: { 'feed.title': { like: 'secret' } } })}`),
      await ask('POST', '/api/memos/query', {
        where: {},
        subQuery: { collectionName: 'feeds', where: { title: { like: 'secret' } }, field: 'feedRef', values: '_id' },
      }),
      await ask('POST', '/api/businesslogic/aggregateQuery', { params: { collectionName: 'feed', options: [] } }),
      await ask('POST', '/api/memos/aggregate', { params: { options: lookup('feeds', '_id') } }),
      await ask('POST', '/api/memos/aggregate', { params: { options: lookup('feedsComment', 'feedRef') } }),
      await ask('POST', '/api/businesslogic/textSearch', { query: 'secret', collectionNames: ['feeds', 'feedsComments'] }),
      await ask('GET', '/api/feeds_store'),
    ];
    expect(answers.join('\n')).not.toMatch(/Secret|plans/);
    // The seller may not read this colleague, and sees only his name.
    expect(answers[3]).toContain('"owner":{"_id":"hermit","firstName":"Hermit"}');
    expect(await ask('POST', '/api/memos/deleted', { ids: ['memo', 'gone'] })).toBe('["gone"]');
  });
});
