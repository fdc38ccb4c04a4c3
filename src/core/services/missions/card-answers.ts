/** Cards of boards have plain values as answers, where other missions have objects with the type of the question. */
import { isRecord } from '@helpers/objects';
import type { FormField } from '@models/form-field';

/** Some cards were once filled in like other missions. */
export const plainAnswers = <Answers extends object>(answers: Answers): Answers =>
  Object.fromEntries(
    Object.entries(answers).map(([name, answer]: [string, unknown]) => [
      name,
      isRecord(answer) && 'fieldType' in answer ? answer['value'] : answer,
    ]),
  ) as Answers;

/** The tasks and to-do lists on a card, as other missions have them. */
export const typedTodos = (answers: object, fields: readonly Pick<FormField, 'name' | 'type'>[]) =>
  Object.fromEntries(
    fields.flatMap(({ name, type: fieldType }) => {
      const value = (answers as Record<string, unknown>)[name];
      return value && (fieldType === 'todo' || fieldType === 'task') ? [[name, { fieldType, value }]] : [];
    }),
  );
