/*
 * Describes messages to learners, with a text to write and a list of recipients. No relation is
 * passed to `query`.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { userPicker } from './shared/pickers';
import { query } from './shared/relations';
import type { User } from './user.model';

/** A message to learners. It is also stored as a notification. */
@Model({ className: 'NotificationQuelm', collectionName: 'notificationsquelm', icon: 'activity', ...query() })
export class NotificationQuelm extends Entity {
  @Field({ type: FormFieldType.textarea, title: 'MESSAGE', required: true })
  template?: string;

  /**
   * Required but readonly, so the value can't come from typing into this field and has to be set
   * by code.
   */
  @Field({ ...userPicker, multiple: true, required: true, readonly: true, filterable: true })
  recipients?: User[];
  recipientsRef?: string[];
}
