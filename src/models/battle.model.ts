import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { FormSlide } from './form-definition/definition';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** The questions of a battle. Its stake stands in its `Plan`, each player's side in a `Course`. */
@Model({ className: 'Battle', collectionName: 'battledescriptions', icon: 'battle', ...query() })
export class Battle extends Entity {
  @Searchable('Battle')
  @Field('Battle', { type: FormFieldType.text, required: true, filterable: true, sortable: true })
  title?: string;

  slides?: FormSlide[];
  plansRef?: string[];
  order?: number;
  group?: string[];
}
