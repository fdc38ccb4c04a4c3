/*
 * Describes one row of a table of sales recommendations through field decorators. Columns either
 * start from a shared preset or are written out in full; where a preset is spread first, what
 * follows it, such as the title, wins over the preset's value.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { figure, money, ranked } from './shared/sales-columns';

/** A product that a store sells less than similar stores do. */
@Model({ className: 'SalesAIRecommandation', collectionName: 'salesairecommandation' })
export class SalesAIRecommandation extends Entity {
  @Field({ ...ranked, title: 'LOCATION' })
  underperforming_store?: string;

  @Field({ type: FormFieldType.text, title: 'SKU', columnDefinition: { hide: false } })
  underperforming_sku?: string;

  /**
   * The quantity is declared as text, not as a number, and the table leaves its display to the
   * named cell renderer.
   */
  @Field({
    type: FormFieldType.text,
    title: 'PERFORMANCE',
    columnDefinition: { hide: false, width: 130, cellRenderer: 'salesAIQuantityRenderer' },
  })
  underperforming_quantity?: string;

  /**
   * The precision is only a parameter for the cell renderer, so the score itself is not rounded
   * here.
   */
  @Field({
    ...figure({ cellRenderer: 'numberRenderer', cellRendererParams: { numberPrecision: 2 } }),
    title: 'PRIORITY',
  })
  score_global?: number;

  @Field({ ...figure(), title: 'AISTORESINPATTERN' })
  number_of_stores_in_pattern?: number;

  @Field({ ...figure(), title: 'AISUNDERPERFORMINGSTORES' })
  number_of_underperforming_stores?: number;

  @Field({ ...figure(money), title: 'AIPOTENTIALREVENUE' })
  potential_revenue_increase?: number;

  @Field({ ...figure(), title: 'AIQUANTITYINCREASE' })
  potential_quantity_increase?: number;
}
