import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { figure, money, ranked, share } from './shared/sales-columns';

/** A product, with the recommendations for it. */
@Model({ className: 'SalesAIRecommandationsTopSku', collectionName: 'salesairecommandationstopsku' })
export class SalesAIRecommandationsTopSku extends Entity {
  @Field('SalesAIRecommandationsTopSku', { ...ranked, title: 'SKU' })
  item?: string;

  @Field('SalesAIRecommandationsTopSku', { ...figure(), title: 'AITOTALRECOMMANDATIONS' })
  number_recommendations?: number;

  @Field('SalesAIRecommandationsTopSku', { ...figure(money), title: 'AIPOTENTIALREVENUE' })
  potential_revenue_increase?: number;

  /** The share of the product in all possible revenue. */
  @Field('SalesAIRecommandationsTopSku', { ...figure(share), title: 'AISHARE' })
  share?: number;

  @Field('SalesAIRecommandationsTopSku', { ...figure({ ...money, hide: true }), title: 'AITOTALREVENUE' })
  totalRevenue?: number;

  @Field('SalesAIRecommandationsTopSku', { ...figure(share), title: 'AIPOTENTIALLIFT' })
  uplift?: number;

  @Field('SalesAIRecommandationsTopSku', { ...figure(), title: 'AIRANK' })
  rank?: number;
}
