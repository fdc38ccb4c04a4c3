/**
 * Computes answers that depend on other values: formulas, copies of other answers, values of the session, and values that
 * the application looks up.
 */
import { evaluateExpression, numberOf, readVariable } from '@helpers/conditions/expression';
import { isDateLikeField } from '@helpers/conditions/field-kinds';
import { getFieldValue, getSlideFields } from '@helpers/conditions/field-value';
import { fillPlaceholders, getTextReplacements, replaceTexts } from '@helpers/conditions/placeholders';
import {
  SessionPlaceholder,
  currentSession,
  resolveSessionPlaceholder,
  type PlaceholderSession,
  wordsOf,
} from '@helpers/conditions/session-placeholders';
import { FormFieldType } from '@helpers/field-types';
import { sendHostRequest } from '@helpers/host-bridge';
import { getAtPath, isDeepEqual, isEmptyValue, mapTexts } from '@helpers/objects';
import { sayOnce } from '@helpers/say-once';
import { answerFor } from '@models/form-definition/same-answers';
import type { FormField } from '@models/form-field';
import { setFieldValue } from './field-rules';
import type { FormPages } from './form-state';

interface Form {
  fields: FormField[];
  data: object;
  suffix: string;
  session: PlaceholderSession;
}

/**
 * A field may depend on fields further down, so all are computed again until nothing changes. Fields that depend on each
 * other would never end, so this is the limit.
 */
const MOST_ROUNDS = 5;

/**
 * Writes all computed answers into the data. Those that need no lookup are written before the function returns its promise.
 * The promise tells whether any answer has changed, including those that were looked up, and never fails.
 */
export async function applyComputedFields(
  slides: FormPages['slides'],
  data: object,
  suffix = '',
  session = currentSession(),
): Promise<boolean> {
  const form = formOf(slides, data, suffix, session);
  const hasChanged = computeFields(form);
  const lookups = await Promise.all(form.fields.filter(isLookedUp).map((field) => lookUp(field, form)));
  if (!lookups.includes(true)) return hasChanged;
  computeFields(form);
  return true;
}

/** Whether the answer depends on who fills in the form, where or when. Lookups may name the present moment all the same. */
const isOfSession = ({ formula, computationValue, computationWhere }: FormField): boolean => {
  const asked = JSON.stringify(computationWhere ?? '').replaceAll(SessionPlaceholder.sessionDateNow, '');
  return [formula, computationValue, asked].some((text) => text?.includes('#session'));
};

/**
 * A question for somebody who does not answer it himself. What follows from other answers is computed again, and looked up when
 * these have changed; who has answered, and when, stays.
 */
export const asAnswered = <Field extends FormField>(field: Field): Field =>
  isOfSession(field) ? { ...field, isComputed: false, formula: undefined } : { ...field, waitsForChange: 'always' };

/** A question that may have been answered by somebody else: then it is like an answered one. */
export const asPerhapsAnswered = <Field extends FormField>(field: Field): Field =>
  isOfSession(field)
    ? { ...field, computationAdvancedMode: 'get/set', computationLookupMode: 'get/set' }
    : { ...field, waitsForChange: 'answered' };

const formOf = (slides: FormPages['slides'], data: object, suffix: string, session: PlaceholderSession): Form => ({
  fields: getSlideFields(slides),
  data,
  suffix,
  session,
});

function computeFields(form: Form): boolean {
  const computed = form.fields.filter(({ type, isComputed }) => isComputed || type === FormFieldType.formula);
  let rounds = 0;
  while (rounds < MOST_ROUNDS && computed.map((field) => compute(field, form)).includes(true)) rounds++;
  return rounds > 0;
}

/** Computes the answer of a field. Answers whether it has changed. */
function compute(field: FormField, form: Form): boolean {
  if (field.type === FormFieldType.formula) {
    const isFree = !isOfSession(field) || mayCompute(field, field.computationAdvancedMode, form);
    return Boolean(field.formula) && isFree && write(field, evaluateFormula(field.formula ?? '', form), form, false);
  }
  switch (field.computationType) {
    case 'field':
      return copyField(field, form);
    case 'link': {
      const { selectedDescription, fields } = field.computation ?? {};
      if (!selectedDescription?.name || !fields?.length || !mayCompute(field, field.computationLinkMode, form)) return false;
      return write(field, getAtPath(form.data, `${selectedDescription.name}${form.suffix}.${fields[0].name}`), form);
    }
    case 'advanced':
      if (!field.computationValue || !mayCompute(field, field.computationAdvancedMode, form)) return false;
      return write(field, valueOf(field.computationValue, form), form);
    default:
      return false;
  }
}

function write(field: FormField, value: unknown, { data, suffix, session }: Form, force = true): boolean {
  const path = force && field.type === FormFieldType.planassign ? `${suffix}.users` : suffix;
  const before = getFieldValue(field, data, path);
  setFieldValue(field, answerFor(field, value, wordsOf(session)), data, suffix, force);
  filled.get(data)?.set(field.name, getFieldValue(field, data, suffix));
  return !isDeepEqual(before ?? null, getFieldValue(field, data, path) ?? null);
}

/** What was filled into the answers of a form since the user has turned to the question that he is answering. */
const filled = new WeakMap<object, Map<string, unknown>>();
/** Call this when he turns to a question: what follows from it goes on to do so while he types, else "1" would stay for "12". */
export const followAnswer = (data: object): unknown => filled.set(data, new Map());

/** Whether the answer may be replaced. In the mode "get/set" only an empty answer is filled in. */
function mayCompute(field: FormField, mode: string | undefined, { data, suffix }: Form): boolean {
  if (!mode || mode === 'get') return true;
  const value = getFieldValue(field, data, suffix);
  return mode === 'get/set' && (isEmptyValue(value) || value === filled.get(data)?.get(field.name));
}

/**
 * Copies the answer of another field, or a part of it. In modes that end with "set" it also writes this field's answer back
 * to the other field.
 */
function copyField(field: FormField, form: Form): boolean {
  const { computationField: name, computationAdvancedMode: mode = 'get', computationAdvancedEntityAttributePath: part } = field;
  if (!name) return false;
  const { fields, data, suffix } = form;
  const source = fields.find((other) => other.name === name);
  const inPart = part ? `.${part}` : '';
  let hasChanged = false;
  if (mode.startsWith('get')) {
    const isSum = source?.type === FormFieldType.table && part && !part.startsWith('[');
    const value = isSum ? sumOf(getFieldValue(source, data, suffix), part) : getAtPath(data, name + suffix + inPart);
    hasChanged = write(field, value, form);
  }
  if (mode.endsWith('set') && source) hasChanged = write(source, getFieldValue(field, data, suffix + inPart), form) || hasChanged;
  return hasChanged;
}

function sumOf(rows: unknown, part: string): number | undefined {
  if (!Array.isArray(rows) || !rows.length) return 0;
  const numbers = rows.map((row) => numberOf(getAtPath(row, part))).filter((value) => !Number.isNaN(value));
  return numbers.length ? numbers.reduce((sum, value) => sum + value, 0) : undefined;
}

/**
 * The value that a text stands for: "#path#" for the value at this path of the data, "#session…#" for a value of the
 * session. In other texts the placeholders are filled in.
 */
function valueOf(text: string, { fields, data, suffix, session }: Form): unknown {
  if (!/^#[^#]+#$/.test(text)) return fillPlaceholders(text, 'shown', fields, data, suffix, session);
  return text.startsWith('#session') ? resolveSessionPlaceholder(text, session) : getAtPath(data, text.replaceAll('#', ''));
}

/**
 * Calculates a formula that contains the titles or names of fields. If at least one of these fields has a number, empty ones
 * count as 0.
 */
function evaluateFormula(formula: string, { fields, data, suffix, session }: Form): number | null {
  const expression = replaceTexts(
    formula,
    getTextReplacements(formula, fields, suffix, '', session),
    ({ original, replacement, isSession }) => `getAttributeValue(${JSON.stringify(isSession ? original : replacement)})`,
  );
  const { written } = wordsOf(session);
  const said = (value: unknown): unknown => (typeof value === 'string' ? written(value) : value);
  const used = fields.filter((field) => !isDateLikeField(field) && expression.includes(field.name));
  const hasNumber = used.some((field) => !Number.isNaN(numberOf(said(getFieldValue(field, data, suffix)))));
  const empty = new Set(hasNumber ? used.map(({ name }) => name + suffix) : []);
  const read = (path: string): unknown => {
    if (path.startsWith('#session')) return resolveSessionPlaceholder(path, session);
    const value = said(getAtPath(data, path));
    return empty.has(path) && Number.isNaN(numberOf(value)) ? 0 : value;
  };
  const variable = (path: string): unknown => readVariable(data, path) ?? read(path + suffix);
  const result = evaluateExpression(expression, { read, variable }, null);
  return Number.isFinite(result) ? Math.round((result as number) * 100) / 100 : null;
}

const isLookedUp = (field: FormField): boolean =>
  Boolean(field.isComputed && field.computationType === 'lookup' && field.computationRemoteField);

/** What was last looked up for each field, by the data to which its answer belongs. */
const questions = new WeakMap<object, Map<string, string>>();
/** Marks a question that got no answer, and is asked again. */
const unanswered = (question: string): string => `unanswered ${question}`;

/**
 * Lets the application look up an answer, unless exactly this was looked up last time. If something else was looked up for
 * the field in the meantime, the result is ignored.
 */
async function lookUp(field: FormField, form: Form): Promise<boolean> {
  if (!mayCompute(field, field.computationLookupMode, form)) return false;
  const { data, suffix } = form;
  const asked = questions.get(data) ?? new Map<string, string>();
  questions.set(data, asked);
  const before = asked.get(field.name);
  let question = '';
  const stood = getFieldValue(field, data, suffix);
  // Somebody may have answered himself meanwhile.
  const isFree = (): boolean =>
    getFieldValue(field, data, suffix) === stood || mayCompute(field, field.computationLookupMode, form);
  const take = (answer: unknown): boolean => isFree() && write(field, answer, form);
  try {
    const where =
      typeof field.computationWhere === 'string' ? field.computationWhere : JSON.stringify(field.computationWhere ?? {});
    // Leaves out the current time, which would make every lookup differ from the one before.
    question = JSON.stringify([
      field.computationRemoteField,
      fillJson(where.replaceAll(SessionPlaceholder.sessionDateNow, '0'), form),
    ]);
    if (before === question) return false;
    asked.set(field.name, question);
    const { waitsForChange } = field;
    if (before === undefined && (waitsForChange === 'always' || (waitsForChange && !isEmptyValue(stood)))) return false;
    const params = { field: { ...field, computationWhere: fillJson(where, form) }, data, suffix };
    const answer = await sendHostRequest({ type: 'field-computation', params });
    return asked.get(field.name) === question && take(answer);
  } catch (error) {
    sayOnce(`The value of "${field.title ?? field.name}" cannot be looked up: ${String(error)}`);
    if (asked.get(field.name) !== question) return false;
    asked.set(field.name, unanswered(question));
    // The answer stays, unless it belongs to another question: the price of one product must not stand beside the next one.
    return before !== undefined && before !== unanswered(question) && take(undefined);
  }
}

/** Fills in the placeholders of a JSON text. They are parts of texts, or stand for whole values, then without quotes. */
function fillJson(text: string, { fields, data, suffix, session }: Form): unknown {
  if (isJson(text)) return fillPlaceholders(JSON.parse(text), 'written', fields, data, suffix, session);
  const replacements = getTextReplacements(text, fields, suffix, '', session);
  const filled = replaceTexts(text, replacements, ({ replacement, isSession }) =>
    JSON.stringify((isSession ? replacement : mapTexts(getAtPath(data, String(replacement)), wordsOf(session).written)) ?? null),
  );
  return JSON.parse(filled || '{}');
}

function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}
