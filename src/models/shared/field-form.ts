import { optionText } from '@helpers/conditions/choices';
import { FormFieldType } from '@helpers/field-types';
import { isDeepEqual } from '@helpers/objects';
import type { FormField } from '../form-field';
import { fieldCatalogue } from './field-catalogue';
import { type Pages, type RenderedForm, datasetFilterModelOf, fieldOfFirstPage } from './form-hooks';

/** After a change of the type: picture choices and rankings are edited in tables of their own, and all others are plain texts. */
export function convertChoices(type: unknown, field: Partial<FormField>): void {
  const { values, complexSelectImageValues } = field;
  if (!values?.length) return;
  if (type === FormFieldType.ranking) field.complexRankingValues = values.map((option) => [optionText(option)]);
  if (type !== FormFieldType.selectimage) {
    if (values.some((option) => typeof option === 'object')) field.values = values.map(optionText);
    return;
  }
  const [table = []] = complexSelectImageValues ?? [];
  const known = new Map(table.map((cell) => [optionText(cell) || (cell as { file?: string }).file, cell]));
  const cells = values.map((option) => {
    const text = optionText(option);
    const { image } = option as { image?: string };
    // A picture without a text is known by its address.
    return known.get(text) ?? { text: text === image ? '' : text, file: image };
  });
  if (!isDeepEqual(cells, table)) field.complexSelectImageValues = [cells];
}

/** The form creator removes all types to which the field can't be changed. */
export const fieldTypePicker: Partial<FormField> = {
  type: FormFieldType.autocomplete,
  values: fieldCatalogue.map(({ type, title, icon }) => ({ _id: type, title, icon })),
  idOnly: true,
  translate: true,
  isLocal: true,
  clearable: false,
  onChange: convertChoices,
};

/** Shows a setting only for fields of some types. */
export const whenType = (...types: FormFieldType[]): Partial<FormField> => ({
  condition: types.map((type) => `type == "${type}"`).join(' or '),
  deleteOnHidden: false,
});

/** Types that exist in a form for one answer and in one for several. */
const SINGLE_AND_MULTIPLE: [FormFieldType, FormFieldType][] = [
  [FormFieldType.photo, FormFieldType.multiphotos],
  [FormFieldType.selectbuttons, FormFieldType.selectbuttonsmulti],
  [FormFieldType.select, FormFieldType.selectmulti],
];

/** Changes the type of an edited field between one answer and several. In lessons, the choices of both stand in different tables. */
export function toggleMultipleFieldType(isMultiple: unknown, data: Partial<FormField>): void {
  const pair = SINGLE_AND_MULTIPLE.find((types) => types.includes(data.type as FormFieldType));
  if (pair) data.type = pair[isMultiple ? 1 : 0];
  const { complexSelectValues: one, complexSelectMultiValues: several, type } = data;
  const choices = one ?? several;
  if (!choices) return;
  delete data.complexSelectValues;
  delete data.complexSelectMultiValues;
  if (type === FormFieldType.select) data.complexSelectValues = choices;
  if (type === FormFieldType.selectmulti) data.complexSelectMultiValues = choices;
}

interface ChoicesForm {
  getFieldByCode(name: string): { removed?: unknown } | undefined;
}

/** Remembers which choices the author removes. One that he empties may be typed again: then it counts as renamed. */
export function noteRemovedChoices(
  choices: unknown,
  data: Partial<FormField>,
  { name }: FormField,
  _pages: unknown,
  form: ChoicesForm,
): void {
  const { removed } = form.getFieldByCode(name) ?? {};
  const texts = new Set(((choices ?? []) as unknown[]).map(optionText));
  const gone = [...(data.removedValues ?? []), ...(removed ? [optionText(removed)] : [])];
  if (gone.length) data.removedValues = gone.filter((text) => !texts.has(text));
}

const named = (titles: Record<string, string>) => Object.entries(titles).map(([_id, title]) => ({ _id, title }));
const fixed: Partial<FormField> = { type: FormFieldType.autocomplete, idOnly: true, isLocal: true, translate: true };

/** From where a calculated answer comes. */
export const computationTypePicker: Partial<FormField> = {
  ...fixed,
  values: named({ field: 'COMPUTEDFIELD', advanced: 'COMPUTEDVALUE', lookup: 'COMPUTEDLOOKUP', link: 'COMPUTEDLINK' }),
};

const FILLING = named({ get: 'COMPUTEALWAYS', 'get/set': 'COMPUTEWHENEMPTY' });
const COPYING = named({ get: 'COPYFROMFIELD', set: 'COPYTOFIELD', 'get/set': 'COPYBOTHWAYS' });
/** When a calculated answer is filled in. Between two questions, also which of them follows the other. */
export const computationModesOf = (type: unknown) => (type === 'field' ? COPYING : FILLING);
export const computationModePicker: Partial<FormField> = { ...fixed, values: FILLING };

/** Shows a setting only for fields that are calculated in one of these ways. */
export const whenComputed = (...types: NonNullable<FormField['computationType']>[]): Partial<FormField> => ({
  condition: `isComputed == 1 and (${types.map((type) => `computationType == "${type}"`).join(' or ')})`,
  deleteOnHidden: false,
});

export const lookupSourcePicker: Partial<FormField> = {
  ...fixed,
  clearable: false,
  values: named({ datasetfield: 'DATASET', missionfield: 'CAMPAIGN' }),
};

export function followComputationType(
  type: unknown,
  data: Partial<FormField>,
  _field: FormField,
  pages: Pages,
  form: RenderedForm,
) {
  const mode = fieldOfFirstPage(pages, 'computationAdvancedMode');
  const values = computationModesOf(type);
  if (!values.some(({ _id }) => _id === data.computationAdvancedMode)) delete data.computationAdvancedMode;
  if (mode) form.forceFieldUpdate(Object.assign(mode, { values }));
}

/** A field that was chosen from datasets does not exist in campaigns, and the other way round: so the choice is reset. */
export function followLookupSource(type: unknown, data: Partial<FormField>, _field: FormField, pages: Pages, form: RenderedForm) {
  const remote = fieldOfFirstPage(pages, 'computationRemoteField');
  delete data.computationRemoteField;
  if (remote) form.forceFieldUpdate(Object.assign(remote, { type }));
}

/** Stores only the name, title and type of the chosen field. */
export function storeRemoteField(value: unknown, data: object, { name }: FormField): void {
  const { selectedDescription, fields } = (value ?? {}) as {
    selectedDescription?: object;
    fields?: FormField | FormField[] | null;
  };
  const kept = [fields ?? []].flat().map(({ name, title, type }) => ({ name, title, type }));
  Object.assign(data, { [name]: selectedDescription ? { selectedDescription, fields: kept } : null });
}

/** The filters of a table refer to the fields of its dataset: when another dataset is chosen, they are removed. */
export function setDatasetFiltersModel(
  name: unknown,
  data: Partial<FormField>,
  _field: FormField,
  pages: Pages,
  form: RenderedForm,
): void {
  const filters = fieldOfFirstPage(pages, 'datasetFilters');
  delete data.datasetFilters;
  if (name && filters) form.forceFieldUpdate(Object.assign(filters, { model: datasetFilterModelOf(String(name)) }));
}
