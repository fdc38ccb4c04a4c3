import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { iconPicker } from './shared/pickers';

/** A link that all people of a company find under the tab "More" on the phone. */
@Model({ className: 'PhoneTile' })
export class PhoneTile {
  @Field({ type: FormFieldType.text, required: true })
  title!: string;

  @Field({
    type: FormFieldType.url,
    required: true,
    onChange: (_value, data: Partial<PhoneTile>) => void (data.type = 'url'),
  })
  url!: string;

  @Field({ ...iconPicker, columnDefinition: { hide: true } })
  icon?: string;

  /** All tiles have a type. */
  type!: 'url';
}
