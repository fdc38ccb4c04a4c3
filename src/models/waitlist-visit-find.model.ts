import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';

/** The form by which customers find their own place in the queue. One of the two fields is enough. */
@Model({ className: 'WaitlistVisitFind', fields: ['*'], include: [] })
export class WaitlistVisitFind {
  @Field({ type: FormFieldType.tel, required: 'not (length("email")>0)', description: 'FINDBYEITHER' })
  phone?: string;

  @Field({ type: FormFieldType.email, required: 'not (length("phone")>0)', header: 'OR' })
  email?: string;
}
