/*
 * Describes sales figures both as an input form and as a filterable table. A record combines a
 * value with its date, its category, its store and the length of the period, so that figures of
 * different periods can be told apart.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import { Entity } from './shared/entity';
import { choice } from './shared/pickers';
import { query, store } from './shared/relations';

const { text, number, datetime, autocomplete } = FormFieldType;

/** The sales of a store in a certain period. */
@Model({ className: 'Salesdata', collectionName: 'salesdata', icon: 'analytics-graph-line', ...query(store()) })
export class Salesdata extends Entity {
  @Searchable()
  @Field({ type: text, required: true })
  title?: string;

  @Searchable()
  @Field({ type: text, required: true, filterable: true, icon: 'categories' })
  category?: string;

  @Field({ type: number, required: true, filterable: true, icon: 'value' })
  value?: number;

  @Field({ type: datetime, title: 'DATE', required: true, filterable: true, icon: 'calendar' })
  reporting_date?: string | Date;

  /**
   * The options come from the locations collection, and the column shows the title of the chosen
   * store.
   */
  @Field({
    type: autocomplete,
    collectionName: 'locations',
    required: true,
    filterable: true,
    icon: 'store',
    columnDefinition: { name: 'title' },
  })
  location?: Location;
  /**
   * Without a decorator, this property only informs the type checker and adds no field to the
   * form.
   */
  locationRef?: string;

  /**
   * required stands after the spread, so it applies whatever choice sets.
   */
  @Field({ ...choice('hourly', 'daily', 'weekly', 'monthly', 'yearly'), required: true })
  value_frequency?: string;

  @Field({ type: text, title: 'CURRENCY2' })
  value_currency?: string;
}
