/** The rules for the values of fields, by name, and the way to combine several. */
import { NOT_APPLICABLE } from '@helpers/conditions/field-value';
import { dateDifference, formatDate, isDateAfter, type DateInput } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';

/** How the value must compare with that of another field. */
export type ExternalRule = 'lower' | 'higher' | 'equal' | 'lowerOrUndefined' | 'higherOrUndefined';

/** A rule that compares the value with that of another field in the same form. */
export interface ExternalValidator {
  externalFieldName: string;
  rule: ExternalRule;
  /** A second field to compare with, whose value is handed over as `extraValue`. */
  extraFieldName?: string;
  name?: string;
}

export interface ValidatorOptions {
  required?: unknown;
  min?: unknown;
  max?: unknown;
  rule?: ExternalRule;
  externalValidation?: boolean;
  externalFieldName?: string;
  extraFieldName?: string;
  externalValue?: unknown;
  extraValue?: unknown;
  /** The date must lie in the future. */
  isScheduleDate?: boolean;
  /** The value is a list, and each of its entries is checked. */
  repeatable?: boolean;
}

export interface ValidatorDescriptor {
  name: string;
  options?: ValidatorOptions;
}

export type Validator = (value: unknown) => boolean | Promise<boolean>;
type ValidatorFactory = (options: ValidatorOptions) => (value: unknown) => boolean;

const EMAIL = /^[^\s@]+@([^\s@.,]+\.)+[^\s@.,]{2,}$/;
const PHONE = /^\+?[\d\s().\-/]+$/;
const DATES: string[] = [FormFieldType.date, FormFieldType.datetime, FormFieldType.time];

const unlessEmpty =
  (test: (value: unknown) => boolean): ValidatorFactory =>
  () =>
  (value) =>
    isEmptyValue(value) || test(value);

/** Spaces alone are no value. */
const isFilled = (value: unknown): boolean => !isEmptyValue(typeof value === 'string' ? value.trim() : value);

const isBetween = (size: number, { min, max }: ValidatorOptions): boolean =>
  !(!isEmptyValue(min) && size < Number(min)) && !(!isEmptyValue(max) && size > Number(max));

export const fieldValidators: Record<string, ValidatorFactory> = {
  required: () => isFilled,
  /** For fields that a condition of the form makes required: the condition sets `required` while it holds. */
  dynamicRequired: (options) => (value) => !options.required || isFilled(value),
  email: unlessEmpty((value) => EMAIL.test(String(value).trim())),
  url: unlessEmpty((value) => {
    const address = String(value).trim();
    return /^(https?:\/\/)?[^\s/]+\.[^\s/]/i.test(address) && URL.canParse(address.replace(/^(?!https?:)/i, 'https://'));
  }),
  tel: unlessEmpty((value) => {
    const digits = String(value).replace(/\D/g, '').length;
    return PHONE.test(String(value).trim()) && digits >= 3 && digits <= 15;
  }),
  number: (options) => (value) =>
    isEmptyValue(value) || value === NOT_APPLICABLE || (Number.isFinite(Number(value)) && isBetween(Number(value), options)),
  multiphotos: (options) => (value) => isEmptyValue(value) || isBetween(Array.isArray(value) ? value.length : 1, options),
  /** A pair [low, high]; older answers are a single number. */
  range: () => (value) =>
    !Array.isArray(value) || value.every(isEmptyValue) || (!value.some(isEmptyValue) && Number(value[0]) <= Number(value[1])),
};

/** Checks the second rule only when the first one is met. */
export const chainValidators =
  (first: Validator, second: Validator): Validator =>
  (value) => {
    const goOn = (result: boolean): boolean | Promise<boolean> => (result === true ? second(value) : result);
    const result = first(value);
    return result instanceof Promise ? result.then(goOn) : goOn(result);
  };

/**
 * Combines the named rules, in their order. The result is no promise as long as no rule gives one. The options are read at
 * each check, so they may change.
 */
export function composeValidators(descriptors: readonly ValidatorDescriptor[]): Validator {
  return descriptors.flatMap(validatorsOf).reduce(chainValidators, () => true);
}

function validatorsOf({ name, options = {} }: ValidatorDescriptor): Validator[] {
  if (name === FormFieldType.time) return [timeRuleValidator(options)];
  if (DATES.includes(name)) return [dateRuleValidator(options)];
  const own = Object.hasOwn(fieldValidators, name) ? [fieldValidators[name](options)] : [];
  if (options.repeatable) return own.map((judge) => (value) => [value].flat().every(judge));
  return options.rule ? [...own, ruleValidator(options)] : own;
}

/** Compares a date with that of another field. */
export const dateRuleValidator: ValidatorFactory = (options) => (value) => {
  const { rule, externalValue } = options;
  const other = externalValue as DateInput | null | undefined;
  if (!value) return !options.required && !(rule === 'lower' && !isEmptyValue(other));
  if (options.isScheduleDate && !isDateAfter(value as DateInput, new Date())) return false;
  return isEmptyValue(other) || holds(dateDifference(value as DateInput, other, 'millisecond'), rule);
};

/** Times are stored with the day on which they were entered: only the times of day are compared. */
const timeRuleValidator: ValidatorFactory = (options) => (value) => {
  if (options.isScheduleDate) return dateRuleValidator(options)(value);
  return dateRuleValidator({ ...options, externalValue: onOneDay(options.externalValue) })(onOneDay(value));
};

function onOneDay(time: unknown): string | undefined {
  const clock = /^\d\d:\d\d$/.test(String(time)) ? String(time) : formatDate(time as DateInput, 'HH:mm');
  return time && clock ? `2000-01-01T${clock}` : undefined;
}

/** Compares a number or a text with that of another field. */
const ruleValidator: ValidatorFactory = (options) => (value) => {
  const { rule, externalValue } = options;
  if (isEmptyValue(value) || isEmptyValue(externalValue)) return true;
  if (rule === 'equal') return String(value) === String(externalValue);
  return [value, externalValue].includes(NOT_APPLICABLE) || holds(Number(value) - Number(externalValue), rule);
};

function holds(difference: number, rule: ExternalRule | undefined): boolean {
  if (rule === 'equal') return difference === 0;
  if (rule?.startsWith('higher')) return difference >= 0;
  return rule?.startsWith('lower') ? difference <= 0 : true;
}
