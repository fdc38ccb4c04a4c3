import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { notificationMode } from './shared/pickers';

/** Options for exporting the photos of a list: how they are packed, and who is notified. */
@Model({ className: 'PhotoExport' })
export class PhotoExport {
  @Field({ type: FormFieldType.toggle })
  oneFolderPerStore?: boolean;

  @Field({ ...notificationMode, clearable: true })
  mode?: string;

  @Field({ type: FormFieldType.emailreport, condition: 'mode=="email" or mode=="allnotification"' })
  emails?: string[];
}
