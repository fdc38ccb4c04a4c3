import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';

/** Asks for the table that an import reads. Whoever opens it says in `info` what the table must hold. */
@Model({ className: 'ImportFileForm' })
export class ImportFileForm {
  @Field('ImportFileForm', { type: FormFieldType.information, hideLabel: true, readonly: true })
  info?: string;

  @Field('ImportFileForm', { type: FormFieldType.documentuploader, required: true, extensions: ['csv', 'xls', 'xlsx'] })
  document?: File;
}
