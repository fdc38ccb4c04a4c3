/*
 * Describes the form for a single task that carries its own assignee, built largely from field
 * definitions shared with other to-do forms.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { assignee, dueDate, photoSetting } from './shared/todo-form';
import type { User } from './user.model';

/** A single task that somebody gets, without a list. */
@Model({ className: 'TodoTaskSimple' })
export class TodoTaskSimple {
  @Field({ type: FormFieldType.textarea, title: 'DESCRIPTION', required: true })
  text?: string;

  @Field(assignee)
  user?: User;
  userRef?: string;

  @Field(dueDate)
  duedate?: string | Date;

  @Field({ type: FormFieldType.toggle, title: 'ASKFORPHOTO' })
  hasphoto?: { value?: boolean };

  /**
   * Spreading adds a title to a copy, so allowLibrary, which uses the shared object directly, does
   * not get it.
   */
  @Field({ ...photoSetting, title: 'MANDATORYPHOTO' })
  isphotorequired?: { value?: boolean };

  @Field(photoSetting)
  allowLibrary?: { value?: boolean };
}
