/*
 * Describes the list of mail events: who a mail was for, what happened to it and when. Three
 * shared column settings decide which columns show at first and how wide they are, and the fields
 * spread them into their own descriptions.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { FormField } from './form-field';
import { Entity } from './shared/entity';

const { text, email, textarea, datetime, autocomplete } = FormFieldType;
const shown = (icon: string): Partial<FormField> => ({ filterable: true, icon, columnDefinition: { hide: false } });
/**
 * Hides the column but keeps the filter, so events can still be found by these values.
 */
const hidden: Partial<FormField> = { filterable: true, columnDefinition: { hide: true } };
const wide = { hide: false, minWidth: 200 };

/** What has happened to a mail, as the mail service reports it. */
@Model({ className: 'EmailEvents', collectionName: 'emailEvents', icon: 'email', fields: [], include: [] })
export class EmailEvents extends Entity {
  /**
   * `columnDefinition` has to follow the spread. It replaces the whole object from `shown` instead
   * of merging with it, which is why `wide` repeats `hide: false`.
   */
  @Searchable()
  @Field({ type: email, ...shown('user'), columnDefinition: wide })
  recipient?: string;

  @Searchable()
  @Field({ type: text, ...shown('text-predefined'), columnDefinition: wide })
  subject?: string;

  @Field({
    type: autocomplete,
    values: ['delivery', 'injection', 'bounce', 'delay', 'policy_rejection', 'out_of_band', 'spam_complaint'],
    ...shown('flag'),
  })
  type?: string;

  @Field({ type: text, ...hidden, icon: 'info' })
  messageId?: string;

  @Field({ type: text, ...hidden, icon: 'info' })
  eventId?: string;

  @Searchable()
  @Field({ type: email, ...shown('user') })
  from?: string;

  @Field({ type: text, ...shown('flag') })
  provider?: string;

  @Field({ type: textarea, icon: 'flag', columnDefinition: { hide: false } })
  bounceReason?: string;

  /**
   * Overrides the inherited field to give it a column; without a title it would be labelled
   * `_ECT`.
   */
  @Field({ type: datetime, title: 'CREATIONDATE', filterable: true, columnDefinition: { hide: false } })
  override _ect?: string | Date;

  @Field({ type: datetime, title: 'LASTUPDATE', ...hidden })
  override _lmt?: string | Date;
}
