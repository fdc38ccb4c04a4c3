/*
 * Describes the form fields of one task, with its due date and photo settings taken from shared
 * definitions.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { dueDate, photoSetting } from './shared/todo-form';

/** One task of a to-do. */
@Model({ className: 'TodoTask' })
export class TodoTask {
  @Field({ type: FormFieldType.text, title: 'TITLE', required: true })
  text?: string;

  @Field({ type: FormFieldType.textarea })
  comments?: string;

  @Field(dueDate)
  duedate?: string | Date;

  /**
   * The two settings below test `hasphoto.value` in their shared condition, so renaming this
   * attribute or its inner `value` would break both.
   */
  @Field({ type: FormFieldType.toggle, title: 'PHOTO' })
  hasphoto?: { value?: boolean };

  @Field({ ...photoSetting, title: 'MANDATORYPHOTO' })
  isphotorequired?: { value?: boolean };

  @Field(photoSetting)
  allowLibrary?: { value?: boolean };
}
