import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';
import { iconPicker } from './shared/pickers';

/** A tile that everybody of the tenant finds below "More" on the phone: a way out of the client. */
@Model({ className: 'PhoneTile' })
export class PhoneTile {
  @Field('PhoneTile', { type: FormFieldType.text, required: true })
  title!: string;

  @Field('PhoneTile', {
    type: FormFieldType.url,
    required: true,
    onChange: (_value, data: Partial<PhoneTile>) => void (data.type = 'url'),
  })
  url!: string;

  @Field('PhoneTile', { ...iconPicker, columnDefinition: { hide: true } })
  icon?: string;

  /** As all tiles have it. */
  type!: 'url';
}
