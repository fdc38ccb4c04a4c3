import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { readSession } from '@design-system/foundation/helpers/host-bridge';
import type { FormField } from '../form-field';
import { User } from '../user.model';
import { userPicker } from './pickers';

/** The signed-in user as records hold people: without what only the session knows. */
export function chooseMe(): Partial<User> | undefined {
  const me = readSession<{ user?: Partial<User> }>()?.user;
  return me && Object.fromEntries(Object.entries(me).filter(([name]) => User.getSimpleFields().includes(name)));
}

/** Who does it; a button beside the list chooses the user. */
export const assignee: Partial<FormField> = {
  ...userPicker,
  title: 'ASSIGNTO',
  required: true,
  queryFields: User.getSimpleFields(),
  extraButton: { title: 'ASSIGNTO', buttons: [{ text: 'ZUVEXAME', handler: chooseMe }] },
};

export const dueDate: Partial<FormField> = { type: FormFieldType.datetime, clearable: true, notBeforeToday: true };

/** What a task asks about photos. The switches of tasks are answers, and hold their value as `value`. */
export const photoSetting: Partial<FormField> = { type: FormFieldType.toggle, condition: 'hasphoto.value==1' };
