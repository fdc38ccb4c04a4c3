import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { assignee, dueDate, photoSetting } from './shared/todo-form';
import type { User } from './user.model';

/** A single task that somebody gets, without a list. */
@Model({ className: 'TodoTaskSimple' })
export class TodoTaskSimple {
  @Field('TodoTaskSimple', { type: FormFieldType.textarea, title: 'DESCRIPTION', required: true })
  text?: string;

  @Field('TodoTaskSimple', assignee)
  user?: User;
  userRef?: string;

  @Field('TodoTaskSimple', dueDate)
  duedate?: string | Date;

  @Field('TodoTaskSimple', { type: FormFieldType.toggle, title: 'ASKFORPHOTO' })
  hasphoto?: { value?: boolean };

  @Field('TodoTaskSimple', { ...photoSetting, title: 'MANDATORYPHOTO' })
  isphotorequired?: { value?: boolean };

  @Field('TodoTaskSimple', photoSetting)
  allowLibrary?: { value?: boolean };
}
