/** What a value of a record says in one line: cells, groups and sums of tables take it. */
import { titleOfChoice } from '@design-system/foundation/fields/choices';
import { basketText } from '@design-system/foundation/helpers/basket';
import { type DateInput, formatDate, isDateValue } from '@design-system/foundation/helpers/dates';
import { isBooleanField, isDateLikeField, isNumberLikeField } from '@design-system/foundation/helpers/conditions/field-kinds';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { standardLanguageTag } from '@design-system/foundation/helpers/locales';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { translateStoredText } from '@design-system/foundation/helpers/text';
import { currentLanguageCode, translateKey } from '@design-system/foundation/helpers/texts';
import type { FormField } from '@models/form-field';

/**
 * Turns one record value into a line of text by trying a fixed series of cases, from empty values
 * and lists down to plain text. The order matters, since each case relies on the earlier ones not
 * having matched. Numbers go through numberText, which follows the reader's language and shares
 * its formatters in a map of the module.
 */
export function cellText(field: FormField, value: unknown): string {
  if (isEmptyValue(value)) return '';
  if (Array.isArray(value)) {
    // Each entry takes the whole path again with the same field. Entries that give no text are
    // dropped, so no stray comma appears.
    return value
      .map((entry) => cellText(field, entry))
      .filter(Boolean)
      .join(', ');
  }
  if (isBooleanField(field) && typeof value === 'boolean') return translateKey(value ? 'ZUVEXAYES' : 'ZUVEXANO');
  if (isDateLikeField(field) && isDateValue(value)) {
    return formatDate(value as DateInput, field.type === FormFieldType.datetime ? 'L LT' : 'L');
  }
  if (typeof value === 'number') return numberText(value);
  if (field.type === FormFieldType.catalog) return basketText(value);
  // A record may store either the id or the value of a choice. Choices given as bare texts are
  // skipped and handled as plain text below.
  const choice = field.values?.find((known) => typeof known === 'object' && [known._id, known.value].includes(value));
  if (choice || typeof value === 'object') return titleOfChoice(choice ?? value, field.translate);
  return field.translate ? translateKey(String(value).toUpperCase()) : translateStoredText(String(value));
}

/**
 * Creating an Intl formatter is slow compared with using it, so one is kept for each pair of
 * language and digits.
 */
const formats = new Map<string, Intl.NumberFormat>();

/** As the reader's language writes numbers, with so many `digits` or as many as it needs, two at most. */
export function numberText(value: number, digits?: number): string {
  const language = currentLanguageCode();
  const name = `${language}/${digits}`;
  // Without digits there is no minimum: in English 2.5 stays "2.5" and 2.456 becomes "2.46". With
  // digits 1 both limits are 1, so 2 becomes "2.0".
  const rules = { minimumFractionDigits: digits, maximumFractionDigits: digits ?? 2 };
  const format = formats.get(name) ?? new Intl.NumberFormat(standardLanguageTag(language), rules);
  formats.set(name, format);
  return format.format(value);
}

export const isNumeric = (field: FormField): boolean => isNumberLikeField(field) || field.type === FormFieldType.formula;
