/*
 * Runs the procedures for sales advice against a small company whose sums can be done by hand: one
 * product at a price of 10, three stores, two days and three rules, the last of them inactive. run
 * posts to a procedure and gives back its data, or the bare status if it was refused, so that both
 * fit into one expectation. The backend is new for each test, so publishing rules does not disturb
 * the figures.
 */
import type { EntityBase } from '@contract/wire';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

const own = { _tenantRef: 'garden' };
/**
 * Labels as the analysis writes them. Only G1 has a location below, so only Lyon counts as a store
 * when rules are published.
 */
const [LYON, PARIS, NICE] = ['G1 - Lyon', 'G2 - Paris', 'G3 - Nice'];
const rule = (id: number, underperforming_store: string, potential_revenue_increase: number, more: object = {}) => ({
  _id: `rule${id}`,
  ...own,
  id,
  active: true,
  published: false,
  underperforming_store,
  underperforming_sku: 'Spade',
  potential_revenue_increase,
  ...more,
});

describe('what an analysis of the sales advises', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    const stores = [
      { label: LYON, quantities: [0, 0] },
      { label: PARIS, quantities: [4, 2] },
      { label: NICE, quantities: [2, 4] },
    ];
    // leader lacks the role stat; spy has the roles but belongs to another company.
    await backend.fill({
      user: [
        { _id: 'analyst', ...own, username: 'analyst', roles: ['stat', 'storeinsights'], _acl: acl(['all']) },
        { _id: 'leader', ...own, username: 'leader', roles: ['storeinsights', 'storemanager'], _acl: acl(['all']) },
        { _id: 'spy', _tenantRef: 'paper', username: 'spy', roles: ['stat', 'storeinsights', 'admin'] },
      ],
      locations: [{ _id: 'lyon', ...own, clientid: 'G1', _acl: acl(['all']) }],
      salesairecommandation: [rule(1, LYON, 300), rule(2, PARIS, 100), rule(3, LYON, 900, { active: false })],
      salesaihistory: [{ _id: 'spade', ...own, sku: 'Spade', price: 10, firstDay: new Date(2026, 2, 28), stores }],
    });
  });
  afterEach(() => backend.stop());

  const run = async (name: string, params: object = {}, who = 'analyst') => {
    const { status, body } = await backend.call(who as PersonName, 'POST', `/api/businesslogic/${name}`, { params });
    return status === 200 ? body.data : status;
  };
  const ofSpade = { sku: 'Spade', stores: [PARIS, NICE] };

  it('is summed up by store and product, as far as it is active', async () => {
    const { recommendations, topStores, topSkus, ...figures } = await run('getSalesAIRecommandations');
    expect(recommendations).toHaveLength(3);
    // Rule 3 with its 900 is listed but not added up, so Lyon leads with 300. Paris took 60 in two
    // days, which makes 900 in 30 days, and 100 / 900 is its uplift. Lyon sold nothing and gets 0
    // instead of a division by zero.
    expect(topStores).toMatchObject([
      { item: LYON, rank: 1, potential_revenue_increase: 300, totalRevenue: 0, uplift: 0 },
      // Six spades were sold in two days.
      { item: PARIS, rank: 2, totalRevenue: 900, uplift: 1 / 9 },
    ]);
    expect(topSkus).toMatchObject([{ item: 'Spade', number_recommendations: 2, share: 1 }]);
    expect(figures).toMatchObject({ totalRevenue: 400, totalRecommandations: 2, totalStores: 3, totalStoresWithRecos: 2 });
    // All stores sold 12 at 10, so 120 in two days, taken to 365; qty is the mean of a day.
    expect(await run('getSalesAIToTalSales')).toEqual({ sales: (120 * 365) / 2, qty: 6 });
    // Both stores together sold 6 on each day, shared here between the two; the comparison adds up
    // the days of each store instead.
    expect(await run('getSalesAiSales', ofSpade)).toEqual(['2026-03-28', '2026-03-29'].map((day) => ({ day, qty: 3 })));
    expect(await run('getSalesAISalesComparison', ofSpade)).toEqual([PARIS, NICE].map((store) => ({ store, qty: 6 })));
  });

  it('is nobody else’s, by whichever request', async () => {
    for (const who of ['leader', 'seller', 'manager']) {
      expect(await run('getSalesAIRecommandations', {}, who)).toBe(403);
      expect(await run('getSalesAiSales', ofSpade, who)).toBe(403);
      expect(await run('putAwaySalesAIRule', { id: 1 }, who)).toBe(403);
    }
    expect((await run('getSalesAIRecommandations', {}, 'spy')).recommendations).toEqual([]);
    expect(await run('getSalesAiSales', ofSpade, 'spy')).toEqual([]);
    expect(await run('putAwaySalesAIRule', { id: 1 }, 'spy')).toBe(404);
    // The ordinary routes must not give the same records away either, whether they refuse or
    // answer an empty list.
    for (const path of ['salesairecommandation', 'salesaihistory', 'salesairecommandation_store']) {
      const { status, body } = await backend.call('analyst' as PersonName, 'GET', `/api/${path}`);
      expect(status === 200 ? body : []).toEqual([]);
    }
  });

  it('is published for stores that there are, and put away', async () => {
    const states = async () =>
      (await run('getSalesAIRecommandations')).recommendations.map(({ active, published }: EntityBase) => [active, published]);
    const publish = (...rules: [id: number, clientid: string][]) =>
      run('publishSalesAIRules', { rules: rules.map(([id, clientid]) => ({ id, clientid })) });
    const before = await states();
    // The first finds no store at all. In the second, rule 7 is unknown, and so rule 1 must stay
    // unpublished too.
    expect([await publish([2, 'G9']), await publish([1, 'G1'], [7, 'G1'])]).toEqual([400, 404]);
    expect(await states()).toEqual(before);
    // Rule 1 counts once though it is named twice, and rule 2 is dropped because there is no G9.
    expect(await publish([1, 'G1'], [1, 'G1'], [2, 'G9'])).toEqual({ count: 1 });
    expect(await run('putAwaySalesAIRule', { id: 2 })).toEqual({ count: 1 });
    expect(await states()).toEqual([[true, true], [false, false], [false, false]]); // prettier-ignore
  });
});
