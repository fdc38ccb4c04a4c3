import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '../form-field';
import { fieldCatalogue } from './field-catalogue';
import { type Pages, fieldOfFirstPage, filterModelOf } from './form-hooks';

/** The form creator leaves only the types that a field may change to. */
export const fieldTypePicker: Partial<FormField> = {
  type: FormFieldType.autocomplete,
  values: fieldCatalogue.map(({ type, title, icon }) => ({ _id: type, title, icon })),
  idOnly: true,
  translate: true,
  isLocal: true,
  clearable: false,
};

/** Shows a setting only for fields of some types. */
export const whenType = (...types: FormFieldType[]): Partial<FormField> => ({
  condition: types.map((type) => `type == "${type}"`).join(' or '),
  deleteOnHidden: false,
});

/** Types that have a form for one answer and one for several. */
const SINGLE_AND_MULTIPLE: [FormFieldType, FormFieldType][] = [
  [FormFieldType.photo, FormFieldType.multiphotos],
  [FormFieldType.selectbuttons, FormFieldType.selectbuttonsmulti],
  [FormFieldType.select, FormFieldType.selectmulti],
];

/** Switches an edited field between one answer and several. */
export function toggleMultipleFieldType(isMultiple: unknown, data: { type?: FormFieldType }): void {
  const pair = SINGLE_AND_MULTIPLE.find((types) => types.includes(data.type as FormFieldType));
  if (pair) data.type = pair[isMultiple ? 1 : 0];
}

/** The filters of a field that looks into a dataset are chosen from that dataset's fields. */
export function setDatasetFiltersModel(value: unknown, _data: unknown, _field: FormField, pages?: Pages | null): void {
  const name = (value as { selectedDescription?: { name?: string } } | null)?.selectedDescription?.name;
  const filters = fieldOfFirstPage(pages, 'datasetFilters');
  if (name && filters) Object.assign(filters, { model: filterModelOf(name) });
}
