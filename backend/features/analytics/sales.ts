/** The result of a company's sales rules: by store, by product, and altogether. */
import type { RankedSales, SalesAiSummary, SalesRule } from '@contract/sales';
import type { EntityBase } from '@contract/wire';

/** What the stores have sold of a product, day by day. */
export interface SalesHistory extends EntityBase {
  sku: string;
  price: number;
  /**
   * The day of the first entry in `quantities`; the entry at index n is for n days later.
   */
  firstDay: Date;
  stores: { label: string; quantities: number[] }[];
}

const MONTH = 30;
const BEST = 10;

const sumOf = <T>(list: readonly T[], value: (entry: T) => number): number => list.reduce((sum, entry) => sum + value(entry), 0);
/**
 * Gives 0 when the whole is 0, so an empty group yields neither NaN nor Infinity.
 */
const share = (part: number, whole: number): number => (whole ? part / whole : 0);
const sold = (quantities: readonly number[]): number => sumOf(quantities, (quantity) => quantity);

export const ruleOf = ({ _id, _ect, _lmt, _tenantRef, ...rule }: EntityBase): SalesRule => rule as unknown as SalesRule;

/**
 * The figures come from active rules alone, though `recommendations` hands back all rules. Revenue
 * comes from the history and is matched to the rules by label and sku, so both sides must spell
 * them alike.
 */
export function summaryOf(recommendations: SalesRule[], history: readonly SalesHistory[]): Omit<SalesAiSummary, 'pictures'> {
  const active = recommendations.filter((rule) => rule.active);
  const [byStore, bySku] = [new Map<string, number>(), new Map<string, number>()];
  for (const { sku, price, stores } of history) {
    for (const { label, quantities } of stores) {
      // Revenue scaled to 30 days: at a price of 10, 90 pieces in 60 days give 10 * 90 * 30 / 60 =
      // 450. A store without any days adds 0.
      const revenue = quantities.length ? (price * sold(quantities) * MONTH) / quantities.length : 0;
      byStore.set(label, (byStore.get(label) ?? 0) + revenue);
      bySku.set(sku, (bySku.get(sku) ?? 0) + revenue);
    }
  }
  const totalRevenue = sumOf(active, (rule) => rule.potential_revenue_increase);
  const topStores = ranked(active, (rule) => rule.underperforming_store, byStore);
  const topSkus = ranked(active, (rule) => rule.underperforming_sku, bySku).map((row) => ({
    ...row,
    share: share(row.potential_revenue_increase, totalRevenue),
  }));
  // Relies on the order made by `ranked`: the first ten rows are those with the highest potential.
  const best = sumOf(topSkus.slice(0, BEST), (row) => row.share);
  return {
    recommendations,
    topStores,
    topSkus,
    totalRevenue,
    totalRecommandations: active.length,
    averageRevenue: share(totalRevenue, active.length),
    averageRecosPerStore: share(active.length, topStores.length),
    averageStorePotential: share(totalRevenue, topStores.length),
    averageSkuPotential: share(totalRevenue, topSkus.length),
    totalSkusWithRecos: topSkus.length,
    coverageTopSkus: best,
    totalStores: byStore.size,
    totalStoresWithRecos: topStores.length,
  };
}

/**
 * Groups the rules by store or product. Uplift uses the unrounded sums and is 0 for an item
 * without revenue in the history. Items with equal rounded potential keep the order in which the
 * rules first name them, but still get different ranks.
 */
function ranked(rules: readonly SalesRule[], keyOf: (rule: SalesRule) => string, revenues: Map<string, number>): RankedSales[] {
  const groups = new Map<string, SalesRule[]>();
  for (const rule of rules) groups.set(keyOf(rule), [...(groups.get(keyOf(rule)) ?? []), rule]);
  return [...groups]
    .map(([item, own]) => {
      const potential = sumOf(own, (rule) => rule.potential_revenue_increase);
      const revenue = revenues.get(item) ?? 0;
      return {
        item,
        number_recommendations: own.length,
        potential_revenue_increase: Math.round(potential),
        rank: 0,
        totalRevenue: Math.round(revenue),
        uplift: share(potential, revenue),
      };
    })
    .sort((one, other) => other.potential_revenue_increase - one.potential_revenue_increase)
    .map((row, at) => ({ ...row, rank: at + 1 }));
}

/** The sales of a whole year, if they go on as before, and the pieces sold in a day. */
export function totalOf(history: readonly SalesHistory[]): { sales?: number; qty?: number } {
  // The longest list sets the number of days for all stores. The 0 covers an empty history, where
  // `Math.max` would give -Infinity.
  const days = Math.max(0, ...history.flatMap(({ stores }) => stores.map(({ quantities }) => quantities.length)));
  if (!days) return {};
  const pieces = history.map(({ price, stores }) => ({ price, count: sumOf(stores, ({ quantities }) => sold(quantities)) }));
  // For 146 pieces at a price of 10 in 73 days, `sales` is 1460 * 365 / 73 = 7300 and `qty` is 2.
  return {
    sales: Math.round((sumOf(pieces, ({ price, count }) => price * count) * 365) / days),
    qty: sumOf(pieces, ({ count }) => count) / days,
  };
}

/** Pieces sold in a day, on the average of these stores: the sum of twelve stores could not be compared with a single one. */
export function dailyOf({ firstDay, stores }: SalesHistory, labels: readonly string[]): { day: string; qty: number }[] {
  const asked = stores.filter(({ label }) => labels.includes(label));
  // When no label matches there are 0 days, so the division by `asked.length` below is not
  // reached.
  const days = Math.max(0, ...asked.map(({ quantities }) => quantities.length));
  return Array.from({ length: days }, (_, at) => {
    // A copy, because `setDate` changes the date it is called on. It also carries days past the
    // end of a month into the next.
    const date = new Date(firstDay);
    date.setDate(date.getDate() + at);
    const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, '0')).join('-');
    // A store whose list has ended counts as 0 but still divides: 4 pieces in one of two stores
    // give 2.
    return { day, qty: sumOf(asked, ({ quantities }) => quantities[at] ?? 0) / asked.length };
  });
}

/**
 * Totals over all days, in the order of `stores`, not of `labels`.
 */
export const comparisonOf = ({ stores }: SalesHistory, labels: readonly string[]): { store: string; qty: number }[] =>
  stores.flatMap(({ label, quantities }) => (labels.includes(label) ? { store: label, qty: sold(quantities) } : []));
