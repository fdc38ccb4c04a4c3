/** Somebody with picture and whole name, in the place of first and last name; sorted by the first. */
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '../form-field';

export const PERSON_COLUMN: FormField = {
  name: 'person',
  title: 'NAME',
  type: FormFieldType.text,
  readonly: true,
  visible: true,
  filterable: false,
  exportOrder: 0,
  columnDefinition: { name: 'firstName', forceName: true, cellRenderer: 'personRenderer' },
};
/** They are told by it. */
export const PARTS_OF_PERSON = ['imageData', 'firstName', 'lastName'];
