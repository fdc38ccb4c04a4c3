import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';
import { choice, iconPicker } from './shared/pickers';

/** A tile that everybody of the tenant finds below "More" on the phone: a way out of the client. */
@Model({ className: 'PhoneTile' })
export class PhoneTile {
  @Field('PhoneTile', { type: FormFieldType.text, required: true })
  title!: string;

  @Field('PhoneTile', { type: FormFieldType.url, required: true })
  url!: string;

  @Field('PhoneTile', { ...iconPicker, columnDefinition: { hide: true } })
  icon?: string;

  @Field('PhoneTile', { ...choice('url'), required: true, autoselect: true, clearable: false, columnDefinition: { hide: true } })
  type!: 'url';
}
