import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { timestamp } from './shared/pickers';
import { query } from './shared/relations';

/** An address that has refused mail. No mail is sent there until somebody unblocks it. */
@Model({ className: 'EmailSuppression', collectionName: 'emailSuppressionList', icon: 'email', ...query() })
export class EmailSuppression extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.email, readonly: true, sortable: true })
  email?: string;

  @Field({ type: FormFieldType.text, readonly: true, columnDefinition: { width: 300 } })
  reason?: string;

  @Field({ ...timestamp, title: 'CREATIONDATE', columnDefinition: { width: 180 } })
  override _ect?: string | Date;
}
