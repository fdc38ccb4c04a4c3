/*
 * Describes the columns of a ranking with one row for each product, mostly numeric figures built
 * by one helper that takes the column settings.
 */
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { figure, money, ranked, share } from './shared/sales-columns';

/** A product, with the recommendations for it. */
@Model({ className: 'SalesAIRecommandationsTopSku', collectionName: 'salesairecommandationstopsku' })
export class SalesAIRecommandationsTopSku extends Entity {
  @Field({ ...ranked, title: 'SKU' })
  item?: string;

  @Field({ ...figure(), title: 'AITOTALRECOMMANDATIONS' })
  number_recommendations?: number;

  @Field({ ...figure(money), title: 'AIPOTENTIALREVENUE' })
  potential_revenue_increase?: number;

  /** The share of the product in all possible revenue. */
  @Field({ ...figure(share), title: 'AISHARE' })
  share?: number;

  /**
   * hide stands after the spread of money, so it wins over a value from there. The spread makes a
   * copy, which leaves the preset unchanged for the other columns that use it.
   */
  @Field({ ...figure({ ...money, hide: true }), title: 'AITOTALREVENUE' })
  totalRevenue?: number;

  @Field({ ...figure(share), title: 'AIPOTENTIALLIFT' })
  uplift?: number;

  @Field({ ...figure(), title: 'AIRANK' })
  rank?: number;
}
