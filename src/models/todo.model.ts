/*
 * Describes the form of a to-do, from its text and attachments to the person, dates and priority.
 * The assignee and due date come from shared definitions, so a change to those also affects the
 * forms for tasks that use them.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { StoredFile } from './shared/entity';
import { assignee, dueDate } from './shared/todo-form';
import type { User } from './user.model';

const { text, textarea, video, autocomplete, datetime, emailreport, starrating } = FormFieldType;
/**
 * Spread first in the fields for videos and documents, so an option that a field sets itself wins
 * over the one here.
 */
const attached = { readonly: true, secondary: true, filterable: false, sortable: false } as const;

/** A list of tasks for one person. */
@Model({ className: 'Todo' })
export class Todo {
  @Field({ type: text, required: true })
  title?: string;

  @Field({ type: textarea, readonly: true, language: 'html', hideLabel: true })
  description?: string;

  @Field({
    ...attached,
    type: video,
    title: 'VIDEO',
    multiple: true,
    min: 1,
    max: 3,
    allowLibrary: true,
    icon: 'videocamera',
  })
  videosSrc?: string[];

  @Field({
    ...attached,
    type: autocomplete,
    collectionName: 'files',
    multiple: true,
    max: 5,
    filters: [[{ field: 'hideMobile', operator: { _id: 'neq' }, value: true }]],
    clearable: true,
    icon: 'attachment',
  })
  documents?: StoredFile[];
  documentsRef?: string[];

  /**
   * The shared definition makes a person mandatory and adds a button whose handler, chooseMe,
   * returns the signed-in user reduced to the simple fields of User.
   */
  @Field(assignee)
  user?: User;
  userRef?: string;

  /**
   * The spread keeps `clearable` and `notBeforeToday` from the shared definition.
   */
  @Field({ ...dueDate, secondary: true, icon: 'calendar' })
  duedate?: string | Date;

  @Field({ type: emailreport, title: 'NOTIFICATIONEMAILS', showUsers: true, secondary: true, icon: 'email' })
  notificationemail?: string[];

  @Field({ type: datetime, title: 'REMINDER', clearable: true, secondary: true, icon: 'activity' })
  reminderdate?: string | Date;

  @Field({ type: starrating, secondary: true, icon: 'priority' })
  priority?: number;
}
