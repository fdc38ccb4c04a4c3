/**
 * How every field takes a new value: the value is stored, checked (also against other fields of the form), and only then
 * reported. Elements that act as a field without being a `ZuxField`, such as lists to choose from, use these functions
 * too.
 */
import { Latest } from '@helpers/async';
import { formatDate, isDateValue, parseDate, type DateInput } from '@helpers/dates';
import { isNativeShell } from '@helpers/device';
import { closestElement, queryShadowSelector } from '@helpers/dom';
import { FormFieldType } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';
import { type FieldComponent, currentValue } from './field-component';
import { type ValidatorDescriptor, composeValidators } from './field-validators';

/** All rules of a field: its own ones, and those that come from `required` and `externalValidators`. */
const rules = new WeakMap<FieldComponent, ValidatorDescriptor[]>();

const validations = new Latest();
const checks = new Latest();
const reports = new Latest();
/** Fields with a new value that is still being checked, and the promise of its report. */
const reporting = new WeakMap<FieldComponent, Promise<void>>();

const rulesOf = (field: FieldComponent): ValidatorDescriptor[] => rules.get(field) ?? field.validators ?? [];

/** Prepares the validation. A field calls it when it loads and when its rules have changed. */
export function setValidator(input: FieldComponent): void {
  const own = input.validators ?? [];
  const names = new Set(own.map(({ name }) => name));
  const others = new Set(own.map(({ options }) => options?.externalFieldName));
  const added: ValidatorDescriptor[] = (input.externalValidators ?? [])
    .filter(({ externalFieldName }) => !others.has(externalFieldName))
    .map((rule) => ({ name: input.type ?? '', options: { ...rule, externalValidation: true } }));
  if (input.required && !names.has('required')) added.unshift({ name: 'required' });
  rules.set(input, [...own, ...added]);
  input._validator = composeValidators(rulesOf(input));
}

/** Checks a value and keeps the result in `validity`. With `force` an empty value that nobody requires is checked too. */
export async function runInputValidation(input: FieldComponent, value: unknown, force = false): Promise<boolean | undefined> {
  if (input.validate) return input.validate();
  if (!input._validator) return undefined;
  const isLatest = validations.start(input);
  const isRequired = rulesOf(input).some(({ name }) => name === 'required');
  if (isEmptyValue(value) && !isRequired && !force) {
    checks.start(input);
    record(input, true);
    await Promise.all((input.externalValidators ?? []).map((rule) => relieveOtherField(input, rule.externalFieldName)));
    return true;
  }
  if (input.externalValidators?.length) {
    await Promise.all(input.externalValidators.map((rule) => meetOtherField(input, rule)));
    if (!isLatest()) return input.validity ?? undefined;
  }
  return checkValue(input, value);
}

async function meetOtherField(input: FieldComponent, rule: { externalFieldName: string; extraFieldName?: string }) {
  const [other, extra] = await Promise.all([
    findFieldElement(input, rule.externalFieldName),
    rule.extraFieldName ? findFieldElement(input, rule.extraFieldName) : undefined,
  ]);
  // A hidden field has no value to compare with.
  for (const { options } of other ? [] : rulesOf(input)) {
    if (options?.externalFieldName === rule.externalFieldName) options.externalValue = undefined;
  }
  bindExternalValidatorValues(input, other, extra);
  await runExternalValidators(other, input);
}

/** The other field may have been wrong only because of this field's old value: it is checked again. */
async function relieveOtherField(input: FieldComponent, name: string): Promise<void> {
  const other = await findFieldElement(input, name);
  if (other?.validity === false) await runExternalValidators(other, input);
}

async function checkValue(input: FieldComponent, value: unknown): Promise<boolean | undefined> {
  const isLatest = checks.start(input);
  const valid = await input._validator?.(value);
  return valid !== undefined && isLatest() ? record(input, valid) : (input.validity ?? undefined);
}

function record(input: FieldComponent, valid: boolean): boolean {
  const isNews = input.validity !== valid;
  input.validity = valid;
  if (isNews) input.emit('validityChanged', valid);
  return valid;
}

/**
 * Takes a new value for the field: stores it unless `keepProperty` is set, checks it unless `validate` is off, then
 * raises `inputChanged`.
 */
export function setInputValue(
  value: unknown,
  input: FieldComponent,
  force = false,
  validate = true,
  keepProperty = false,
): Promise<void> {
  const report = checkAndReport(value, input, force, validate, keepProperty).finally(() => {
    if (reporting.get(input) === report) reporting.delete(input);
  });
  reporting.set(input, report);
  return report;
}

/** Whether the field has a new value that it has not reported yet. Until then forms may still set the old one. */
export const isReporting = (input: FieldComponent): boolean => reporting.has(input);

/** Resolves when the field has reported the value that it took last. */
export const lastReportOf = (input: FieldComponent): Promise<void> => reporting.get(input) ?? Promise.resolve();

async function checkAndReport(
  value: unknown,
  input: FieldComponent,
  force: boolean,
  validate: boolean,
  keepProperty: boolean,
): Promise<void> {
  const isLatest = reports.start(input);
  if (!keepProperty) input.value = value;
  if ('localValue' in input) input.localValue = value;
  if (validate) await runInputValidation(input, value, force);
  if (isLatest()) input.emit('inputChanged', value);
}

/** Puts the other fields' values into the rules that ask for them. */
export function bindExternalValidatorValues<Input extends FieldComponent>(
  input: Input,
  other?: FieldComponent | null,
  extra?: FieldComponent | null,
): Input {
  if (!other) return input;
  for (const { name, options } of rulesOf(input)) {
    if (!options) continue;
    const asksOther = name !== 'required' && options.externalValidation && options.externalFieldName === other.name;
    if (!asksOther && !(options.extraFieldName && options.extraFieldName === other.name)) continue;
    options.externalValue = currentValue(other);
    if (extra) options.extraValue = currentValue(extra);
  }
  return input;
}

/** Checks a field again after another one has changed. That check does not reach further fields. */
export async function runExternalValidators(field: FieldComponent | null | undefined, changed: FieldComponent): Promise<void> {
  if (!field) return;
  const value = currentValue(field);
  if (field.type === FormFieldType.password && isEmptyValue(value)) return;
  bindExternalValidatorValues(field, changed);
  const others = field.externalValidators ?? [];
  if (others.length > 1) {
    const names = others.map(({ externalFieldName }) => externalFieldName).filter((name) => name !== changed.name);
    const found = await Promise.all(names.map((name) => findFieldElement(changed, name)));
    for (const other of found) bindExternalValidatorValues(field, other);
  }
  await checkValue(field, value);
}

/** The field of a name in the same scrolling area or form. */
export async function findFieldElement(input: FieldComponent, name: string): Promise<FieldComponent | undefined> {
  const scope =
    input.ionScroll ??
    closestElement(input.inputElement ?? input.host, 'zux-ion-scroll') ??
    closestElement(input.inputContainer ?? input.host, '.inputs-container');
  const found = queryShadowSelector<FieldComponent>(scope, `[attr-name="${CSS.escape(`f-${name}`)}"]`);
  return found?.getElement();
}

/** A value as it is stored, by the type of its field: numbers as numbers, dates as texts. */
export function normalizeInputValue(value: unknown, type: string | undefined, useISOString = false): unknown {
  if (useISOString && (isEmptyValue(value) || isDateValue(value))) return parseDate(value as DateInput)?.toISOString() ?? null;
  const asDate = (pattern: string): string | null => (isDateValue(value) ? formatDate(value, pattern) : null);
  switch (type) {
    case FormFieldType.number:
      return value === '' || value === null || value === undefined ? null : Number(value);
    case FormFieldType.range:
      return Number(value);
    case FormFieldType.date:
      return asDate('YYYY-MM-DD');
    case FormFieldType.datetime:
      return asDate('YYYY-MM-DDTHH:mm');
    case FormFieldType.time:
      return normalizeTime(value);
    default:
      return value;
  }
}

function normalizeTime(value: unknown): unknown {
  if (isEmptyValue(value)) return null;
  const time = isNativeShell() ? value : readClock(value);
  return isDateValue(time) ? formatDate(time, 'YYYY-MM-DDTHH:mm') : time;
}

/** Browsers give a time as text: "09:30" becomes today at that time. */
function readClock(value: unknown): unknown {
  if (typeof value !== 'string') return null;
  const [, hours, minutes] = /^([01]?\d|2[0-3]):([0-5]\d)/.exec(value) ?? [];
  return hours ? new Date(new Date().setHours(Number(hours), Number(minutes), 0, 0)) : value;
}

/** The first number after a press on "up" or "down" in an empty field: the lowest or highest allowed one, else the one beside 0. */
export function numberStepStart(min: number | undefined, max: number | undefined, direction: 'up' | 'down'): number {
  if (direction === 'up') return min ?? Math.min(1, max ?? 1);
  return max ?? min ?? -1;
}

/** How far the form's lower edge is from the top of the window. */
export async function formBottomOffset(form: Element): Promise<number> {
  return form.getBoundingClientRect().bottom;
}
