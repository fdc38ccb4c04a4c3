/** What fields need beside candidates: the form of a task, the fields of a form that was chosen. */
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { sendHostRequest } from '@design-system/foundation/helpers/host-bridge';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { ModelRegistry } from '@models';

/** What a form tells when one of its fields needs it. */
export interface CustomDataRequest {
  field: FormQuestion;
  form: ZuxFormDynamic;
}

const pageOf = (className: string): FormPage[] => [
  { title: translateKey('GENERAL'), items: ModelRegistry.getModel(className)?.formFields ?? [] },
];

const readRecord = (collectionName: string, id: unknown): unknown =>
  id ? sendHostRequest({ type: 'entity-detail', params: { collectionName, id } }) : undefined;

const ANSWERS: Partial<Record<string, (field: FormQuestion & { wikiRef?: string; planRef?: string }) => unknown>> = {
  [FormFieldType.wiki]: ({ wikiRef }) => readRecord('questions', wikiRef),
  [FormFieldType.plan]: ({ planRef }) => planRef && sendHostRequest({ type: 'course-of-plan', params: { planRef } }),
  [FormFieldType.task]: () => pageOf('TodoTaskSimple'),
  [FormFieldType.todo]: () => ({ slidesTodo: pageOf('Todo'), slidesTodoTask: pageOf('TodoTask') }),
};

export async function answerCustomData({ field, form }: CustomDataRequest): Promise<void> {
  const answer = await ANSWERS[field.type ?? '']?.(field);
  if (answer) await form.setFieldCustomData(field, answer);
}
