/**
 * The validators of a field's input. The same list is returned as long as `required` stays the same, so that the input is
 * not updated for nothing.
 */
import { type ValidatorDescriptor, fieldValidators } from '@design-system/foundation/fields/field-validators';
import { FormFieldType } from '@helpers/field-types';
import type { FormQuestion } from './form-options';

const lists = new WeakMap<FormQuestion, Map<boolean, ValidatorDescriptor[]>>();
/** Fields that check themselves whether they are answered. */
const OWN_RULES: unknown[] = [FormFieldType.checklist, FormFieldType.range];

export function validatorsOf(field: FormQuestion, required: boolean): ValidatorDescriptor[] {
  const known = lists.get(field) ?? new Map<boolean, ValidatorDescriptor[]>();
  lists.set(field, known);
  const list = known.get(required) ?? makeList(field, required);
  known.set(required, list);
  return list;
}

function makeList(field: FormQuestion, required: boolean): ValidatorDescriptor[] {
  const { type, min, max, minPhotos, maxPhotos, repeatable } = field;
  const list: ValidatorDescriptor[] = [];
  if (required && !OWN_RULES.includes(type)) list.push({ name: 'required' });
  if (typeof field.required === 'string') list.push({ name: 'dynamicRequired', options: { required } });
  if (type === FormFieldType.multiphotos) list.push({ name: type, options: { min: minPhotos, max: maxPhotos } });
  else if (type && Object.hasOwn(fieldValidators, type)) list.push({ name: type, options: { min, max, repeatable } });
  return list;
}
