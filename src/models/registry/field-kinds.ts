import { isBooleanField, isOneOf } from '@helpers/conditions/field-kinds';
import { getSlideFields } from '@helpers/conditions/field-value';
import { FormFieldType } from '@helpers/field-types';
import type { FieldOperator } from '../filters';
import type { FormField } from '../form-field';
import { getModel } from './registered-models';

/** Answers questions about a field's values by the type of the field. */

const T = FormFieldType;

export { isBooleanField };
/** The value is a picture: conditions can only ask whether there is one. */
export const isPhotoField = isOneOf(T.photo, T.multiphotos, T.image, T.multiimage, T.signature);
export const isPhotoOrMultiPhotosField = isOneOf(T.photo, T.multiphotos);
/** The value is a number, so it can be compared with others. */
export const isIntervalField = isOneOf(T.number, T.numberpicker, T.range, T.starrating, T.formula, T.filternumber);
export const isDateTimeField = isOneOf(T.date, T.datetime, T.time, T.filterdate);

const isListField = isOneOf(T.multiphotos, T.selectmulti, T.selectbuttonsmulti, T.ranking, T.tags);
const isPickerField = isOneOf(T.autocomplete, T.location);
// prettier-ignore
const isCountableField = isOneOf(
  T.checkbox, T.toggle, T.select, T.selectmulti, T.selectbuttons, T.selectbuttonsmulti, T.starrating, T.number,
  T.numberpicker, T.range, T.ranking, T.formula, T.text,
);

export const isMultipleField = (field: FormField | null | undefined): boolean => !!field?.multiple || isListField(field);

/** The name under which the answers of a mission contain the answer to this field. */
export const getFieldName = (field: Pick<FormField, 'name'>): string => field.name;

/** All fields of a form, page after page. */
export const getFieldsFromSlides = getSlideFields<FormField>;

/** Whether the automatic dashboard of a campaign contains a chart for the field. */
export function isChartableAutoField(field: FormField | null | undefined, photosAllowed = true): boolean {
  if (!field) return false;
  if (isPhotoOrMultiPhotosField(field)) return photosAllowed;
  if (field.type === T.autocomplete) return !getModel(field.collectionName)?.isCustom;
  return isCountableField(field);
}

const EQUALS: FieldOperator = { title: 'equals', _id: 'eq' };
const NOT_EQUALS: FieldOperator = { title: 'notequals', _id: 'neq' };

/** The operators that filter panels offer for a field. "Greater than" and "less than" include the limit itself. */
export function getFieldOperator(field: FormField): FieldOperator[] {
  if (field.type === T.fieldselector) return [{ title: 'in', _id: 'inq' }];
  if (isBooleanField(field)) return [{ ...EQUALS }, { ...NOT_EQUALS }];
  if (isPhotoField(field)) return [{ title: 'exists', _id: 'exists' }];
  if (isIntervalField(field) || isDateTimeField(field)) {
    return [
      { title: 'greaterthan', _id: 'gte', interval: true },
      { title: 'between', _id: 'between', interval: true },
      { title: 'lessthan', _id: 'lte', interval: true },
      { ...EQUALS, interval: true },
    ];
  }
  if (isPickerField(field)) {
    return [
      { title: 'in', _id: 'inq' },
      { title: 'notin', _id: 'nin' },
      { title: 'all', _id: 'all' },
    ];
  }
  return [{ title: 'like', _id: 'like' }, { title: 'notlike', _id: 'nlike' }, { ...EQUALS }, { ...NOT_EQUALS }];
}
