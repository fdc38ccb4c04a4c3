/*
 * Describes the same kind of ranking for stores, again with presets for the columns and a title
 * for each.
 */
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { figure, money, ranked, share } from './shared/sales-columns';

/** A store, with the recommendations for it. */
@Model({ className: 'SalesAIRecommandationsTopStore', collectionName: 'salesairecommandationstopstore' })
export class SalesAIRecommandationsTopStore extends Entity {
  /**
   * The product ranking uses this property name too, but titles it SKU, so the class decides what
   * an item is.
   */
  @Field({ ...ranked, title: 'LOCATION' })
  item?: string;

  @Field({ ...figure(), title: 'AITOTALRECOMMANDATIONS' })
  number_recommendations?: number;

  @Field({ ...figure(money), title: 'AIPOTENTIALREVENUE' })
  potential_revenue_increase?: number;

  @Field({ ...figure({ ...money, hide: true }), title: 'AITOTALREVENUE' })
  totalRevenue?: number;

  @Field({ ...figure(share), title: 'AIPOTENTIALLIFT' })
  uplift?: number;

  @Field({ ...figure(), title: 'AIRANK' })
  rank?: number;
}
