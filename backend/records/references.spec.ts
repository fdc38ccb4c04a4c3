import type { EntityBase } from '@contract/wire';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

const own = { _tenantRef: 'garden' };
const RECORDS: Record<string, EntityBase[]> = {
  locations: [
    { _id: 'north-store', ...own, _acl: acl(['north-1']) },
    { _id: 'south-store', ...own, _acl: acl(['south']) },
    { _id: 'visited', ...own, _acl: acl(['south']) },
    { _id: 'paper-store', _tenantRef: 'paper', _acl: acl(['paper-all']) },
  ],
  aisles: [
    { _id: 'paper-aisle', _tenantRef: 'paper', _acl: acl(['paper-all']) },
    { _id: 'fresh', ...own, locationRef: 'north-store', _acl: acl(['north-1']) },
  ],
  // Both were for everybody once.
  products: ['rolls', 'tea'].map((_id) => ({ _id, ...own, title: _id, _acl: acl(['south']) })),
  productbatch: [{ _id: 'today', ...own, aisleRef: 'fresh', productRef: 'rolls', _acl: acl(['north-1']) }],
  incentives: [
    {
      _id: 'race',
      ...own,
      startDate: new Date(Date.now() - 86_400_000),
      endDate: new Date(Date.now() + 86_400_000),
      products: [{ productRef: 'tea' }],
      participants: [{ participantRef: 'seller' }],
      _acl: acl(['north-1']),
    },
  ],
  missions: [
    { _id: 'visit', ...own, type: 'mission', locationRef: 'visited', _acl: acl(['north-1']) },
    { _id: 'done', _tenantRef: 'paper', type: 'mission', status: 'finished', _acl: acl(['paper-all']) },
  ],
  folders: [{ _id: 'closed', ...own, _acl: acl(['south']) }],
  notes: [{ _id: 'old', ...own, notableRef: 'south-store', text: 'Old', _acl: acl([], 'seller') }],
};
const day = new Date();
const SALE = { incentiveRef: 'race', participantRef: 'seller', productRef: 'tea', value: 1, startDate: day, endDate: day };

describe('a record names only what its writer reads', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    await backend.fill(RECORDS);
  });
  afterAll(() => backend.stop());

  it('takes no form from whoever only gives a mission', async () => {
    const description = {
      _id: 'lunch',
      title: 'Lunch',
      slides: [{ items: [{ name: 'me', computationValue: '#sessionUser#' }] }],
    };
    const { body } = await backend.call('seller', 'POST', '/api/missions', { type: 'mission', ownerRef: 'manager', description });
    expect(body.description).toEqual({ _id: 'lunch', title: 'Lunch' });
  });

  it('lets the operator make something in his own name for a company', async () => {
    const params = { tenantId: 'garden' };
    const { body } = await backend.call('operator', 'POST', '/api/businesslogic/impersonateTenantAdmin', { params });
    const campaign = { title: 'Doors', type: 'mission', ownerRef: 'operator' };
    expect((await backend.call(body.data, 'POST', '/api/missiondescriptions', campaign)).status).toBe(200);
  });

  // prettier-ignore
  it.each<[string, PersonName, string, Record<string, unknown>, number]>([
    ['a contact of the own store',                  'seller', 'POST contacts', { locationRef: 'north-store' }, 200],
    ['one of a store in which he has work',         'seller', 'POST contacts', { locationRef: 'visited' }, 200],
    ['one of another store, who gets its reports',  'seller', 'POST contacts', { locationRef: 'south-store', sendFinishedEmail: true }, 403],
    ['one in another company',                      'seller', 'POST contacts', { locationRef: 'paper-store', sendFinishedEmail: true }, 403],
    ['goods on a shelf of another company',         'seller', 'POST productbatch', { aisleRef: 'paper-aisle' }, 403],
    ['what follows a product on the own shelf',     'seller', 'POST productbatch', { aisleRef: 'fresh', productRef: 'rolls' }, 200],
    ['a product that he reads nowhere',             'seller', 'POST productbatch', { aisleRef: 'fresh', productRef: 'tea' }, 403],
    ['a sale that an incentive asks for',           'seller', 'POST incentivesKpi', SALE, 200],
    ['answers to a mission of another company',     'admin',  'POST missiondatas', { missionRef: 'done' }, 403],
    ['answers to a mission that is still to come',  'admin',  'POST missiondatas', { missionRef: 'next' }, 403],
    ['a store in which he does not work',           'seller', 'PATCH user/seller', { locationRef: 'south-store' }, 403],
    ['one in which he only has work',               'seller', 'PATCH user/seller', { locationRef: 'visited' }, 403],
    ['all stores, by a condition',                  'seller', 'PATCH user/seller', { locationRef: { neq: null } }, 400],
    ['a folder that he does not read',              'seller', 'POST files', { origin: 'feed', folder: 'closed' }, 403],
    ['what no relation knows, by its id',           'seller', 'POST memos', { title: 'x', todoRef: 'done' }, 403],
    ['the own store',                               'seller', 'PATCH user/seller', { locationRef: 'north-store' }, 200],
    ['what a note has named before',                'seller', 'PATCH notes/old', { notableRef: 'south-store', text: 'New' }, 200],
    ['a colleague whom he does not read',           'seller', 'POST memos', { title: 'x', usersRef: ['manager'] }, 200],
    ['somebody of another company',                 'seller', 'POST memos', { title: 'x', usersRef: ['stranger'] }, 403],
  ])('%s', async (_, who, request, body, status) => {
    const [method = '', path = ''] = request.split(' ');
    expect((await backend.call(who, method, `/api/${path}`, body)).status).toBe(status);
  });
});
