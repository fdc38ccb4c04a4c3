import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

const shown = { type: FormFieldType.text, readonly: true } as const;

/** A group in the company's social network. It comes from that network, and not from a collection. */
@Model({ className: 'WorkplaceGroups', collectionName: 'workplace_groups', ...query() })
export class WorkplaceGroups extends Entity {
  @Field(shown)
  name?: string;

  @Field(shown)
  icon?: string;

  @Field(shown)
  cover?: string;

  @Field(shown)
  description?: string;
}
