import { isBooleanField, isOneOf } from '@design-system/foundation/helpers/conditions/field-kinds';
import { getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FieldOperator } from '../filters';
import type { FormField } from '../form-field';
import { getModel } from './registered-models';

/** What the type of a field says about its values. */

const T = FormFieldType;

export { isBooleanField };
/** The value is a picture, of which only its presence can be asked. */
export const isPhotoField = isOneOf(T.photo, T.multiphotos, T.image, T.multiimage, T.signature);
export const isPhotoOrMultiPhotosField = isOneOf(T.photo, T.multiphotos);
/** The value is a number that can be compared. */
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

/** The key under which mission data holds the answer to a field. */
export const getFieldName = (field: Pick<FormField, 'name'>): string => field.name;

/** All fields of a form, page after page. */
export const getFieldsFromSlides = getSlideFields<FormField>;

/** Whether the automatic dashboard of a campaign draws a chart of the field. */
export function isChartableAutoField(field: FormField | null | undefined, photosAllowed = true): boolean {
  if (!field) return false;
  if (isPhotoOrMultiPhotosField(field)) return photosAllowed;
  if (field.type === T.autocomplete) return !getModel(field.collectionName)?.isCustom;
  return isCountableField(field);
}

const EQUALS: FieldOperator = { title: 'equals', _id: 'eq' };
const NOT_EQUALS: FieldOperator = { title: 'notequals', _id: 'neq' };

/** The operators that filter panels offer for a field. The bounds of "greater than" and "less than" are included. */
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
