/** A column with the picture and the whole name of a person, which replaces those for first and last name. It is sorted by first names. */
import { FormFieldType } from '@helpers/field-types';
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
/** The fields whose columns this one replaces. */
export const PARTS_OF_PERSON = ['imageData', 'firstName', 'lastName'];
