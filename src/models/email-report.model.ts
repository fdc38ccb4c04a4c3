import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';

/** A report that is sent by mail. */
@Model({ className: 'EmailReport' })
export class EmailReport {
  @Field({ type: FormFieldType.textarea })
  comment?: string;

  @Field({ type: FormFieldType.emailreport, required: true })
  emails?: string[];
}
