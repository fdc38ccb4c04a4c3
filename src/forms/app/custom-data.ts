/** Loads what some fields need beside the options of pickers, such as the form of a task, or the fields of a chosen form. */
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import { Latest } from '@helpers/async';
import { isDisplayOnlyField } from '@helpers/conditions/field-kinds';
import { FormFieldType } from '@helpers/field-types';
import type { CustomModelsService } from '@core/services/custom-models.service';
import { isAppOffline, sendHostRequest } from '@helpers/host-bridge';
import { untilLoaded } from '@helpers/next-try';
import { translateKey } from '@helpers/texts';
import { ModelRegistry } from '@models';
import type { Scoring } from '@models/form-definition/definition';

/** The detail of the event with which a form asks for such data. */
export interface CustomDataRequest {
  field: FormQuestion;
  form: ZuxFormDynamic;
  /** The campaign or dataset whose fields are asked for. */
  record?: { _id: string };
  /** Files that the user has chosen for the field. */
  files?: unknown;
}

const pageOf = (className: string): FormPage[] => [
  { title: translateKey('GENERAL'), items: ModelRegistry.getModel(className)?.formFields ?? [] },
];

const readRecord = (collectionName: string, id: unknown): unknown =>
  id ? sendHostRequest({ type: 'entity-detail', params: { collectionName, id } }) : undefined;

type Answer = (
  field: FormQuestion & { wikiRef?: string; planRef?: string },
  form: ZuxFormDynamic,
  record: CustomDataRequest['record'],
  datasets: Pick<CustomModelsService, 'readDataset'>,
) => unknown;

/** Answers all questions of a campaign, or all fields of a dataset. */
const fieldsIn =
  (collectionName: string): Answer =>
  async (_field, _form, record) => {
    const found = (await readRecord(collectionName, record?._id)) as
      { slides?: FormPage[]; scoring?: Scoring[] } | null | undefined;
    if (!found) return undefined;
    const fields = (found.slides ?? []).flatMap(({ items }) => items ?? []);
    return { fields: fields.filter((field) => !isDisplayOnlyField(field)), scoring: found.scoring };
  };

const ANSWERS: Partial<Record<string, Answer>> = {
  [FormFieldType.missionfield]: fieldsIn('missiondescriptions'),
  [FormFieldType.datasetfield]: fieldsIn('custommodels'),
  [FormFieldType.wiki]: ({ wikiRef }) => readRecord('questions', wikiRef),
  [FormFieldType.table]: ({ collectionName = '' }, _form, _record, datasets) => datasets.readDataset(collectionName),
  [FormFieldType.plan]: ({ planRef }) => planRef && sendHostRequest({ type: 'course-of-plan', params: { planRef } }),
  [FormFieldType.task]: () => pageOf('TodoTaskSimple'),
  [FormFieldType.todo]: () => ({ slidesTodo: pageOf('Todo'), slidesTodoTask: pageOf('TodoTask') }),
  [FormFieldType.todolist]: (_, { currentData }) => ({ locations: currentData['locations'] }),
};

/** Fields that show one record, or its fields. They always get an answer, even null, so that they can say that it is missing. */
const SHOWING: unknown[] = [
  FormFieldType.wiki,
  FormFieldType.plan,
  FormFieldType.table,
  FormFieldType.missionfield,
  FormFieldType.datasetfield,
];

const requests = new Latest();

export async function answerCustomData(
  { field, form, record }: CustomDataRequest,
  datasets: Pick<CustomModelsService, 'readDataset'>,
): Promise<void> {
  const isShown = SHOWING.includes(field.type);
  const isLatest = requests.start(form.getFieldByCode(field.name) ?? field);
  // What is missing for want of a network, or because the server has a fault, is asked for again.
  let faults = 0;
  await untilLoaded(async () => {
    let status = 404;
    const asked = Promise.resolve(ANSWERS[field.type ?? '']?.(field, form, record, datasets));
    const answer = await asked.catch((error: { status?: number }) => void (status = error.status ?? 500));
    if (!isLatest()) return;
    const isOffline = isAppOffline();
    // An answer that was lost on its way does not mean that there is nothing, nor does a single fault of the server.
    const isUnknown = !status || (status >= 500 && !faults++);
    if (answer || (isShown && (!isUnknown || isOffline))) await form.setFieldCustomData(field, answer || null);
    if (isShown && !answer && (isOffline || !status || status >= 500)) throw new Error('Not here yet');
  });
}
