import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { StoredFile } from './shared/entity';
import { assignee, dueDate } from './shared/todo-form';
import type { User } from './user.model';

const { text, textarea, video, autocomplete, datetime, emailreport, starrating } = FormFieldType;
const attached = { readonly: true, secondary: true, filterable: false, sortable: false } as const;

/** A list of tasks for one person. */
@Model({ className: 'Todo' })
export class Todo {
  @Field('Todo', { type: text, required: true })
  title?: string;

  @Field('Todo', { type: textarea, readonly: true, language: 'html', hideLabel: true })
  description?: string;

  @Field('Todo', {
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

  @Field('Todo', {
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

  @Field('Todo', assignee)
  user?: User;
  userRef?: string;

  @Field('Todo', { ...dueDate, secondary: true, icon: 'calendar' })
  duedate?: string | Date;

  @Field('Todo', { type: emailreport, title: 'NOTIFICATIONEMAILS', showUsers: true, secondary: true, icon: 'email' })
  notificationemail?: string[];

  @Field('Todo', { type: datetime, title: 'REMINDER', clearable: true, secondary: true, icon: 'activity' })
  reminderdate?: string | Date;

  @Field('Todo', { type: starrating, secondary: true, icon: 'priority' })
  priority?: number;
}
