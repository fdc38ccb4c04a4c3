import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { notificationMode } from './shared/pickers';
import { person, query } from './shared/relations';
import type { User } from './user.model';

const { text, textarea, toggle, datetime } = FormFieldType;
const { include, fields } = query(person('sender'));

/** A message to the phones and mailboxes of people, which is sent at once or later. */
@Model({
  className: 'Notification',
  collectionName: 'notifications',
  icon: 'activity',
  include,
  // prettier-ignore
  fields: [
    'mode', 'title', 'body', 'scheduledDate', 'data', 'pendingBadgePath', 'notificationOptions', '_ect', '_lmt',
    'senderRef', ...fields.filter((field) => field !== '*'), 'params', 'prototypeId',
  ],
})
export class Notification extends Entity {
  @Field({ ...notificationMode, required: true, filterable: true, icon: 'email' })
  mode?: string;

  @Searchable()
  @Field({ type: text, required: true })
  title?: string;

  @Field({ type: textarea, required: true })
  body?: string;

  @Field({ type: datetime, condition: 'mode!="sms"', notBeforeToday: true })
  scheduledDate?: string | Date;

  @Field({ type: toggle, filterable: true })
  important?: boolean;

  @CalculatedField()
  isViewedByMe?: boolean;

  /** The record that the message is about, and that it opens. */
  data?: { entityType?: string; entityId?: string; [detail: string]: unknown };
  pendingBadgePath?: string;
  notificationOptions?: Record<string, unknown>;
  /** The parameters for the texts of the message. */
  params?: unknown;
  prototypeId?: string;
  senderRef?: string;
  sender?: User;
}
