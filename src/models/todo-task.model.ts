import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { dueDate, photoSetting } from './shared/todo-form';

/** One task of a to-do. */
@Model({ className: 'TodoTask' })
export class TodoTask {
  @Field('TodoTask', { type: FormFieldType.text, title: 'TITLE', required: true })
  text?: string;

  @Field('TodoTask', { type: FormFieldType.textarea })
  comments?: string;

  @Field('TodoTask', dueDate)
  duedate?: string | Date;

  @Field('TodoTask', { type: FormFieldType.toggle, title: 'PHOTO' })
  hasphoto?: { value?: boolean };

  @Field('TodoTask', { ...photoSetting, title: 'MANDATORYPHOTO' })
  isphotorequired?: { value?: boolean };

  @Field('TodoTask', photoSetting)
  allowLibrary?: { value?: boolean };
}
