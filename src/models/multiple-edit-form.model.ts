import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { fieldTypePicker } from './shared/field-form';

const { toggle } = FormFieldType;

/** Changes the settings of several fields of a form at once. */
@Model({ className: 'MultipleEditForm' })
export class MultipleEditForm {
  @Field(fieldTypePicker)
  type?: FormFieldType;

  @Field({ type: toggle, title: 'ANSWERREQUIRED' })
  required?: boolean;

  @Field({ type: toggle, title: 'HIDDEN' })
  hideMobile?: boolean;
}
