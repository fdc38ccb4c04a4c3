import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '../form-field';
import { fieldCatalogue } from './field-catalogue';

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
