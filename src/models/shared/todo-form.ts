import { FormFieldType } from '@helpers/field-types';
import { readSession } from '@helpers/host-bridge';
import type { FormField } from '../form-field';
import { User } from '../user.model';
import { userPicker } from './pickers';

/** The signed-in user as records store people, without the data that belongs only to the session. */
export function chooseMe(): Partial<User> | undefined {
  const me = readSession<{ user?: Partial<User> }>()?.user;
  return me && Object.fromEntries(Object.entries(me).filter(([name]) => User.getSimpleFields().includes(name)));
}

/** The person who does the work. A button beside the list chooses the user himself. */
export const assignee: Partial<FormField> = {
  ...userPicker,
  title: 'ASSIGNTO',
  required: true,
  queryFields: User.getSimpleFields(),
  extraButton: { title: 'ASSIGNTO', buttons: [{ text: 'ZUVEXAME', handler: chooseMe }] },
};

export const dueDate: Partial<FormField> = { type: FormFieldType.datetime, clearable: true, notBeforeToday: true };

/** A setting for the photos of a task. Settings of tasks are stored like answers, with the value in `value`. */
export const photoSetting: Partial<FormField> = { type: FormFieldType.toggle, condition: 'hasphoto.value==1' };
