import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { choice } from './shared/pickers';
import { query } from './shared/relations';

/** Products that the augmented-reality view recognises together. */
@Model({ className: 'ARExperience', collectionName: 'arexperience', icon: 'shipment-smartphone-arrive', ...query() })
export class ARExperience extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true, filterable: true, sortable: true })
  name?: string;

  /** Products are recognised by their shape ("object") or by a picture of them ("image"). */
  @Field({
    ...choice('object', 'image'),
    title: 'RECOGNITION',
    required: true,
    readonly: 'getAttributeValue("tcId")',
    filterable: true,
  })
  mode?: 'object' | 'image';

  // `tcId` is the vendor's collection of things to recognise, `wtoUrl` the file that was made from it.
  tcId?: string;
  wtoUrl?: string;
}
