import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';

/** Asks for the file with the table to import. The page that opens this form sets `info`, which says what the table must contain. */
@Model({ className: 'ImportFileForm' })
export class ImportFileForm {
  @Field({ type: FormFieldType.information, hideLabel: true, readonly: true })
  info?: string;

  @Field({ type: FormFieldType.documentuploader, required: true, extensions: ['csv', 'xls', 'xlsx'] })
  document?: File;
}
