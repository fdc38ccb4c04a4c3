/** The results of an analysis of the company's sales: which product could sell better in which store. */

/** How well a product sells in a store, compared with the other products. */
export const SALES_CLASSES = [
  '0 - No sales (quantity)',
  '1 - Low sales (quantity)',
  '2 - Medium sales (quantity)',
  '3 - High sales (quantity)',
] as const;
export type SalesClass = (typeof SALES_CLASSES)[number];

/**
 * A recommendation: in stores with similar sales a product sells well, but in this store it does not. Stores are named by
 * their labels.
 */
export interface SalesRule {
  id: number;
  active: boolean;
  published: boolean;
  underperforming_store: string;
  underperforming_sku: string;
  underperforming_quantity: SalesClass;
  /** The priority of the recommendation; the highest score comes first. */
  score_global: number;
  number_of_stores_in_pattern: number;
  number_of_underperforming_stores: number;
  /** `potential_revenue_increase` and `potential_quantity_increase` are for one month. */
  potential_revenue_increase: number;
  potential_quantity_increase: number;
  stores_in_pattern_without_underperforming_stores: string[];
  /** How many stores sell the product how well. */
  underperforming_sku_histogram_global: Partial<Record<SalesClass, number>>;
  underperforming_sku_histogram_in_cluster: Partial<Record<SalesClass, number>>;
  /** How many pieces of each product the store has sold. */
  underperforming_stores_sales_quantities: { sku: string; quantity: number }[];
  pattern_without_underperforming_stores_sales_quantities: { sku: string; quantity: SalesClass }[];
}

/** A store or a product, ranked by what following its recommendations could bring in a month. */
export interface RankedSales {
  item: string;
  number_recommendations: number;
  potential_revenue_increase: number;
  totalRevenue: number;
  /** The possible gain as a share of the present revenue (0.1 is 10 %). */
  uplift: number;
  rank: number;
}

/** The figures cover the active recommendations, for one month. */
export interface SalesAiSummary {
  recommendations: SalesRule[];
  topStores: RankedSales[];
  topSkus: (RankedSales & { share: number })[];
  totalRecommandations: number;
  /** The average gain that one recommendation could bring. */
  averageRevenue: number;
  totalRevenue: number;
  averageRecosPerStore: number;
  totalSkusWithRecos: number;
  averageStorePotential: number;
  averageSkuPotential: number;
  /** The share of the ten best products in everything that could be gained. */
  coverageTopSkus: number;
  totalStores: number;
  totalStoresWithRecos: number;
  /** The addresses of the products' pictures, by the names of the products. */
  pictures: Record<string, string>;
}
