/*
 * Describes payments for display: each form field is readonly, and the user comes along through
 * the relation in the query.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** Money that a user has received. */
@Model({ className: 'Payment', collectionName: 'payments', ...query(person('user')) })
export class Payment extends Entity {
  @Field({ type: FormFieldType.number, readonly: true })
  amount?: number;

  @Field({ type: FormFieldType.email, readonly: true })
  paypalEmail?: string;

  @Field({ type: FormFieldType.datetime, readonly: true })
  transactionDate?: string | Date;

  /**
   * The related record, while `userRef` holds its id. Neither is a form field.
   */
  user?: User;
  userRef?: string;
}
