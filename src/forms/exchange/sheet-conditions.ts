/** Writes the conditions of fields into rows of a workbook, and reads them. The words in the cells may be English or French. */
import type { SheetRow } from '@contract/sheet-rows';
import { generateUniqueId } from '@helpers/ids';
import { isDeepEqual } from '@helpers/objects';
import { optionText } from '@models/form-definition/options';
import type { ConditionField, FormCondition, FormField } from '@models/form-field';
import { listOf, plainOf } from './sheet-cells';

const OPERATORS: Record<string, string[]> = {
  equals: ['equals', '==', '===', 'égal'],
  notequals: ['notequals', '!=', '!==', 'différentde'],
  greaterthan: ['greaterthan', '>=', 'plusgrandque'],
  lessthan: ['lessthan', '<=', 'pluspetitque'],
  in: ['in', 'contient', 'contains'],
  notin: ['notin', 'necontientpas', 'notcontains'],
};
const KINDS: Record<string, string[]> = { field: ['field', 'champ'], tags: ['tags'], groups: ['groups', 'groupes'] };
/** Types of fields that are compared with a single value; others are compared with a list. */
const SINGLE = ['text', 'email', 'number', 'date', 'tel', 'time', 'range', 'starrating'];
const LISTED = [...['checkbox', 'toggle', 'select', 'selectmulti', 'selectbuttons', 'selectbuttonsmulti'], 'autocomplete'];

const wordIn = (words: Record<string, string[]>, word: string): string | undefined =>
  Object.keys(words).find((name) => words[name].includes(word.toLowerCase().replace(/\s/g, '')));
const has = (list: unknown): boolean => Array.isArray(list) && list.length > 0;

export const convertOperator = (word?: string): string | undefined => (word ? wordIn(OPERATORS, word) : 'in');
export const convertType = (word?: string): string | undefined => (word ? (wordIn(KINDS, word) ?? '') : undefined);
export const convertField = (field?: FormField): ConditionField | undefined =>
  field && { name: field.name, title: field.title, type: field.type, values: field.values };

const fieldOf = ({ field }: FormCondition): ConditionField | undefined => [field].flat()[0];

export function isValid(condition?: FormCondition | null): condition is FormCondition {
  if (!condition?.title?.trim() || !condition.operator || !(condition.operator in OPERATORS)) return false;
  const { type, group, tags, value, values } = condition;
  if (type === 'groups') return has(group);
  if (type === 'tags') return has(tags);
  const tested = type === 'field' ? (fieldOf(condition)?.type ?? '') : '';
  return SINGLE.includes(tested) ? !!value : LISTED.includes(tested) && has(values);
}

export function areEqual(a: FormCondition, b: FormCondition): boolean {
  if (a._id && b._id) return a._id === b._id;
  const { _id: _, ...ofA } = a;
  const { _id: __, ...ofB } = b;
  return isDeepEqual(ofA, ofB);
}

export const generateConditionId = (): string => generateUniqueId();

/** Conditions may have their values in `value` or in `values`. This puts them where the type of the field expects them. */
export function inOneForm(condition: FormCondition): FormCondition {
  const { value, values } = condition;
  const given = has(values) ? [values].flat() : value === undefined || value === null ? [] : [value].flat();
  if (condition.type !== 'field' || !given.length) return condition;
  const { values: _, value: __, ...rest } = condition;
  return SINGLE.includes(fieldOf(condition)?.type ?? '') && given.length === 1
    ? { ...rest, value: given[0] }
    : { ...rest, values: given };
}

export function conditionRow(condition: FormCondition): Record<string, unknown> {
  const { title, type, operator, value, values, tags, group, _id } = condition;
  const compared = values ?? value ?? tags ?? group;
  return {
    title,
    type,
    field: fieldOf(condition)?.name ?? '',
    operator,
    id: _id,
    values: Array.isArray(compared) ? compared.map((entry) => optionText(entry)) : compared,
  };
}

/**
 * Reads a condition. Undefined when the row names no field of the sheet, or has no known type. `fields` are the fields of
 * the sheet by their ids.
 */
export function createCondition(row: SheetRow, fields: ReadonlyMap<string, FormField>): FormCondition | undefined {
  const [title, kind, id = '', operator, cell, _id] = row;
  const type = convertType(kind);
  const condition = { title, type: type ?? '', operator: convertOperator(operator), ...(_id && { _id }) };
  if (type === 'tags') return { ...condition, tags: listOf(cell) };
  if (type === 'groups') return { ...condition, group: listOf(cell) };
  const field = type === 'field' ? convertField(fields.get(id)) : undefined;
  if (!field) return undefined;
  return SINGLE.includes(field.type ?? '')
    ? { ...condition, field, value: plainOf(cell) }
    : { ...condition, field, values: listOf(cell) };
}
