import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { choice } from './shared/pickers';
import { query } from './shared/relations';

/** Products that the augmented-reality view recognises together. */
@Model({ className: 'ARExperience', collectionName: 'arexperience', icon: 'shipment-smartphone-arrive', ...query() })
export class ARExperience extends Entity {
  @Searchable('ARExperience')
  @Field('ARExperience', { type: FormFieldType.text, required: true, filterable: true, sortable: true })
  name?: string;

  /** By the shape of the product, or by a picture of it. */
  @Field('ARExperience', {
    ...choice('object', 'image'),
    title: 'RECOGNITION',
    required: true,
    readonly: 'getAttributeValue("tcId")',
    filterable: true,
  })
  mode?: 'object' | 'image';

  // The vendor's collection of recognisable things, and the file made of it
  tcId?: string;
  wtoUrl?: string;
}
