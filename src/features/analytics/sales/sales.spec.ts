/*
 * Checks the helpers behind the two pages without rendering either: store labels, the curves and
 * charts of a rule, and the figures of a summary. One shared `rule` feeds the tests of charts and
 * figures. Several cases are gaps in the data, such as days without sales, missing answers and
 * totals of 0.
 */
import type { SalesAiSummary, SalesClass, SalesRule } from '@contract/sales';
import { storeLabelToClientId, storeNameOf } from '@helpers/sales-labels';
import { chartsOf, getPatternData } from './rule-figures';
import { derivedOf, figuresOf } from './rule-lists';

/**
 * Cheese with 10 must win over Honey with 9 as the second product; Loaf with 90 is the rule's own.
 */
const rule = {
  id: 1,
  underperforming_store: '12 - Lyon',
  underperforming_sku: 'Loaf',
  stores_in_pattern_without_underperforming_stores: ['13 - Paris'],
  underperforming_stores_sales_quantities: [
    { sku: 'Loaf', quantity: 90 },
    { sku: 'Honey', quantity: 9 },
    { sku: 'Cheese', quantity: 10 },
  ],
  underperforming_sku_histogram_global: {},
  underperforming_sku_histogram_in_cluster: {},
} as SalesRule;

it('Stores are known by what stands before the first hyphen, and called by what follows', () => {
  expect(['12 - Aix-en-Provence', 'Lyon', '  7-A'].map((label) => storeLabelToClientId(label))).toEqual(['12', 'Lyon', '7']);
  expect(['12 - Lyon', '12345 - Lyon'].map((label) => storeLabelToClientId(label, true))).toEqual(['0012', '12345']);
  // The hyphens inside a name have no spaces around them and must not split it.
  expect(['12 - Aix-en-Provence', 'Aix-en-Provence Mirabeau'].map(storeNameOf)).toEqual([
    'Aix-en-Provence',
    'Aix-en-Provence Mirabeau',
  ]);
});

it('Two curves add up over the same days', () => {
  const { d1, d2 } = getPatternData(
    [
      { day: '2026-03-03', qty: 0.1 },
      { day: '2026-03-01', qty: 0.2 },
    ],
    [{ day: '2026-03-02', qty: 4 }],
  );
  // The days are merged and sorted, and a day without sales repeats the sum so far. In floating
  // point 0.2 + 0.1 is 0.30000000000000004, so 0.3 needs rounding.
  expect([d1, d2].map((points) => points.map(({ y }) => y))).toEqual([
    [0.2, 0.2, 0.3],
    [0, 4, 4],
  ]);
});

it('What could not be read leaves out its own chart', () => {
  const sold = [{ day: '2026-03-01', qty: 1 }];
  const titles = (sales: object) => chartsOf(rule, sales).map(({ title }) => title);
  expect(titles({ pattern: sold, anomaly: sold, patternOther: sold, anomalyOther: sold })).toEqual([
    'Loaf',
    'Cheese',
    'AIDEMAND',
  ]);
  // Without the sales of the rule's own store, both product charts are missing.
  expect(titles({ pattern: sold, comparison: [{ store: '12 - Lyon', qty: 1 }] })).toEqual(['AISTOREBYSTORE', 'AIDEMAND']);
});

it('A sum that nobody knows is left out, and so is what is 0', () => {
  const rules = (...classes: SalesClass[]) => classes.map((underperforming_quantity) => ({ ...rule, underperforming_quantity }));
  const [no, low] = ['0 - No sales (quantity)', '1 - Low sales (quantity)'] as const;
  const summary = { recommendations: rules(no, no, no, low), totalRevenue: 100, totalStores: 0 } as SalesAiSummary;
  // Three of four rules have no sales, hence 0.75. With 0 stores the coverage must be 0.
  expect(derivedOf(summary, { sales: 0, qty: 10 })).toMatchObject({
    lift: 1200 / 3600,
    noDemandVsLowDemand: 0.75,
    recoCoverage: 0,
  });
  // Without rules the share would be 0 / 0, which is NaN.
  expect(derivedOf({ ...summary, recommendations: [] }).noDemandVsLowDemand).toBe(0);
  const shown = (total?: object) => figuresOf(summary, total).map(({ header }) => header);
  expect(shown()).toEqual(['AIGAINOFMONTH', 'AIGAINOFYEAR', 'AINODEMANDSHARE']);
  expect(shown({ sales: 5000 })).toContain('AIPOTENTIALLIFT');
});
