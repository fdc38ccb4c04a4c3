import type { SalesAiSummary } from './sales';
import { takes } from './takes';

const OF_STORES = { sku: 'text', stores: 'texts' } as const;

/** Only for users who may see the sales analysis, and about their own company. */
export const salesProcedures = {
  getSalesAIRecommandations: takes({}).answers<SalesAiSummary>(),
  /** Answers the revenue of a year (`sales`) and the pieces sold in a day (`qty`). Both are missing when no sales are known. */
  getSalesAIToTalSales: takes({}).answers<{ sales?: number; qty?: number }>(),
  /** Answers how many pieces of a product were sold each day, as the average of the stores. */
  getSalesAiSales: takes(OF_STORES).answers<{ day: string; qty: number }[]>(),
  getSalesAISalesComparison: takes(OF_STORES).answers<{ store: string; qty: number }[]>(),
  /**
   * Publishes recommendations to their stores; `clientid` is the store's. Recommendations for stores that no longer exist
   * are not published, nor counted in the answer.
   */
  publishSalesAIRules: takes({ rules: 'records' })
    .with<{ rules: { id: number; clientid: string }[] }>()
    .answers<{ count: number }>(),
  /** Puts a recommendation away: it is no longer active. */
  putAwaySalesAIRule: takes({ id: 'number' }).answers<{ count: number }>(),
};
