/** The dialog in which the author of a form gives the options of a question a colour, an icon and a meaning for audits. */
import { FormFieldType } from '@helpers/field-types';
import { sendHostRequest } from '@helpers/host-bridge';
import { isDeepEqual, isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { FormData, FormQuestion } from '@forms/engine/form-options';
import { optionText, optionsOf } from '@models/form-definition/options';

const MEANINGS = ['satisfactory', 'unsatisfactory', 'nonapplicable'];
/** The settings of the question, by the dialog's fields in which they are entered. */
const MARKS = { color: 'valuesColor', icon: 'valuesIcon', type: 'valuesType' } as const;
type Mark = keyof typeof MARKS;
const KINDS = Object.keys(MARKS) as Mark[];

/** Answers the question with its new settings, or undefined when the dialog was left without saving. */
export async function showMissionAuditCustomisation(field: FormQuestion): Promise<FormQuestion | undefined> {
  const options = optionsOf(field).map(optionText);
  const params = {
    data: Object.fromEntries(
      options.flatMap((option, index) => KINDS.map((kind) => [`${kind}-${index}`, markOf(field, kind, option)])),
    ),
    options: { title: 'CUSTOMISE', extraClass: 'bold-header', noTenant: true, formDefinition: options.flatMap(fieldsOf) },
  };
  const answer = await sendHostRequest<{ data?: FormData | null } | null>({ type: 'form-dialog', params });
  const data = answer?.data;
  if (!data) return undefined;
  const marks = (kind: Mark) =>
    options.map((key, index) => ({ key, value: nameOf(data[`${kind}-${index}`]) })).filter(({ value }) => value);
  const customised = { ...field, valuesColor: marks('color'), valuesIcon: marks('icon'), valuesType: marks('type') };
  // Change the question that is on the screen, too, so that it shows the new colours at once.
  if (field.valuesColor && !isDeepEqual(field.valuesColor, customised.valuesColor)) field.valuesColor = customised.valuesColor;
  return customised;
}

const markOf = (field: FormQuestion, kind: Mark, option: string): unknown =>
  field[MARKS[kind]]?.find(({ key }) => key === option)?.value ?? null;

/** Icons are chosen as records; the other settings are texts. */
const nameOf = (mark: unknown): string => (isEmptyValue(mark) ? '' : ((mark as { icon?: string }).icon ?? String(mark)));

function fieldsOf(option: string, index: number): FormQuestion[] {
  const common = { hideOptional: true, expandHeightOnShow: false };
  return [
    { name: `label-color-${index}`, type: FormFieldType.information, value: option || `${translateKey('VALUE')} ${index + 1}` },
    {
      name: `color-${index}`,
      type: FormFieldType.color,
      title: 'COLOR',
      hideOptional: true,
      width: 80,
      position: 'bottom-end',
      placeholder: translateKey('SELECTCOLOR'),
    },
    {
      name: `icon-${index}`,
      type: FormFieldType.autocomplete,
      title: 'ICON',
      collectionName: 'icons',
      icon: 'image',
      displayType: 'card-cell',
      pageSize: 40,
      placeholder: 'SELECTICON',
      ...common,
    },
    {
      name: `type-${index}`,
      type: FormFieldType.autocomplete,
      title: 'LEGEND',
      values: MEANINGS,
      translate: true,
      isLocal: true,
      ...common,
    },
  ] as FormQuestion[];
}
