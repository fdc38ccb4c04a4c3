/** What an analysis of the company's sales advises: which product could sell more in which store. */

/** How well a product sells in a store, beside all others. */
export const SALES_CLASSES = [
  '0 - No sales (quantity)',
  '1 - Low sales (quantity)',
  '2 - Medium sales (quantity)',
  '3 - High sales (quantity)',
] as const;
export type SalesClass = (typeof SALES_CLASSES)[number];

/** In stores where some products sell well, another one does too, but not in this store. Stores are named by their labels. */
export interface SalesRule {
  id: number;
  active: boolean;
  published: boolean;
  underperforming_store: string;
  underperforming_sku: string;
  underperforming_quantity: SalesClass;
  /** The higher, the sooner. */
  score_global: number;
  number_of_stores_in_pattern: number;
  number_of_underperforming_stores: number;
  /** In a month. */
  potential_revenue_increase: number;
  potential_quantity_increase: number;
  stores_in_pattern_without_underperforming_stores: string[];
  /** How many stores there are of each class. */
  underperforming_sku_histogram_global: Partial<Record<SalesClass, number>>;
  underperforming_sku_histogram_in_cluster: Partial<Record<SalesClass, number>>;
  /** What the store has sold, in pieces. */
  underperforming_stores_sales_quantities: { sku: string; quantity: number }[];
  pattern_without_underperforming_stores_sales_quantities: { sku: string; quantity: SalesClass }[];
}

/** A store or a product, by what its rules could bring in a month. */
export interface RankedSales {
  item: string;
  number_recommendations: number;
  potential_revenue_increase: number;
  totalRevenue: number;
  /** From 0 to 1, as the next one. */
  uplift: number;
  rank: number;
}

/** Figures are those of the active rules, and of a month. */
export interface SalesAiSummary {
  recommendations: SalesRule[];
  topStores: RankedSales[];
  topSkus: (RankedSales & { share: number })[];
  totalRecommandations: number;
  /** Of a rule. */
  averageRevenue: number;
  totalRevenue: number;
  averageRecosPerStore: number;
  totalSkusWithRecos: number;
  averageStorePotential: number;
  averageSkuPotential: number;
  /** Which share the best ten products have of all that could be gained. */
  coverageTopSkus: number;
  totalStores: number;
  totalStoresWithRecos: number;
  /** What products look like, by their names. */
  pictures: Record<string, string>;
}

interface OfStores {
  sku: string;
  stores: string[];
}

/** For those who may see them, and of their company only. */
export interface SalesProcedures {
  getSalesAIRecommandations: { params: Record<string, never>; data: SalesAiSummary };
  /** Of a year, and the pieces of a day. Both are missing where nothing is known. */
  getSalesAIToTalSales: { params: Record<string, never>; data: { sales?: number; qty?: number } };
  /** Day by day, on the average of the stores. */
  getSalesAiSales: { params: OfStores; data: { day: string; qty: number }[] };
  getSalesAISalesComparison: { params: OfStores; data: { store: string; qty: number }[] };
  /** `clientid` is that of the store; rules of stores that are gone are left out of `count`. */
  publishSalesAIRules: { params: { rules: { id: number; clientid: string }[] }; data: { count: number } };
  /** It is no longer active. */
  putAwaySalesAIRule: { params: { id: number }; data: { count: number } };
}
