/*
 * Gives a queue customer three contact columns that are all set to be visible.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/**
 * The spread is shallow: a `columnDefinition` written before it in a field would be replaced as a
 * whole, not merged.
 */
const shown = { columnDefinition: { hide: false } };

/** A customer who has waited in a store's queue. */
@Model({ className: 'WaitlistVisitCustomer', collectionName: 'waitlistZuvexaCustomers', ...query() })
export class WaitlistVisitCustomer extends Entity {
  @Field({ type: FormFieldType.text, ...shown })
  name?: string;

  @Field({ type: FormFieldType.tel, ...shown })
  phone?: string;

  @Field({ type: FormFieldType.email, ...shown })
  email?: string;
}
