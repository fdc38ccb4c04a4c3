/** The small form in which a condition is edited: how an answer is compared, and with which value. */
import { FormFieldType } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';
import { operandKindOf, operatorsOf } from '@models/form-definition/conditions';
import { nameOfOption, optionText, optionsOf } from '@models/form-definition/options';
import type { FormCondition, FormField } from '@models/form-field';
import { FieldCategory } from '@models/shared/field-catalogue';
import { choice, groupPicker, tagPicker } from '@models/shared/pickers';

const T = FormFieldType;
const RESTRICTION_OPERATORS = ['in', 'notin'];
const SEVERAL = ['in', 'notin'];

/**
 * Typed loosely so that any category, even a missing one, can be looked up.
 */
const WITHOUT_ANSWER: unknown[] = [FieldCategory.information, FieldCategory.multimedia];
/** Whether conditions can test the answer of a field. */
export const isTestable = (field: Pick<FormField, 'type' | 'category'>): boolean =>
  Boolean(operandKindOf(field)) && !WITHOUT_ANSWER.includes(field.category);

/**
 * The data of the condition's form. Its keys must match the field names that conditionFields gives
 * out; answersOf fills them from a condition and withAnswers writes them back.
 */
export interface ConditionAnswers {
  operator?: string | null;
  values?: unknown;
  /** The lower bound of "between". */
  from?: unknown;
  tags?: string[];
  group?: string[];
}

const isPair = ({ operator }: ConditionAnswers | FormCondition): boolean => operator === 'between';
/**
 * Ratings are compared using their own kind of input; other numeric fields get a plain number
 * field.
 */
const numberTypes: Partial<Record<FormFieldType, FormFieldType>> = { [T.starrating]: T.starrating, [T.feedback]: T.feedback };

/** The field for the value with which the answer is compared; undefined for fields without an answer. */
function operandOf(field: FormField, operator?: string | null): Partial<FormField> | undefined {
  const placeholder = 'ENTERVALUE';
  switch (operandKindOf(field)) {
    case 'number':
      return {
        type: numberTypes[field.type as FormFieldType] ?? T.number,
        max: field.max,
        useButtons: field.useButtons,
        placeholder,
      };
    case 'string':
      return { type: T.text, placeholder };
    case 'date':
      return { type: T.date };
    case 'time':
      return { type: T.time };
    case 'datetime':
      return { type: T.datetime };
    case 'fieldvalue': {
      const options = optionsOf(field);
      // The choices are identified by the option's text, so the form answers with texts, which
      // withAnswers turns back into options.
      const values = options.map((option) => ({ _id: optionText(option), title: nameOfOption(option, options) }));
      const several = {
        multiple: SEVERAL.includes(operator ?? ''),
        placeholder: 'PLEASESELECTVALUE',
        idOnly: true,
        isLocal: true,
      };
      // A question that has no options yet gets a notice in place of the choice.
      return values.length
        ? { type: T.autocomplete, values, ...several }
        : { type: T.information, hideLabel: true, value: 'NOVALUESPLEASEADD', translate: true };
    }
    case 'truefalse': {
      // The ids are real booleans, so the condition stores true or false and not their names.
      const values = [true, false].map((value) => ({ _id: value, title: `${String(value).toUpperCase()}ABSOLUTE` }));
      return { type: T.autocomplete, values, translate: true, idOnly: true, isLocal: true, placeholder: 'PLEASESELECTVALUE' };
    }
    default:
      return undefined;
  }
}

/** `tested` is the field in its present state. The copy within the condition may be older. */
export function conditionFields({ type, operator }: FormCondition, tested?: FormField): FormField[] {
  // A condition on a field needs that field to know its operators; without it the form has no
  // fields at all. Tags and groups have a fixed pair of operators.
  const operators = type === 'field' ? tested && operatorsOf(tested) : RESTRICTION_OPERATORS;
  if (!operators) return [];
  const common = { clearable: false, optional: false, required: true };
  const operatorField = {
    name: 'operator',
    title: 'OPERATOR',
    placeholder: 'PLEASESELECTOPERATOR',
    ...choice(...operators),
    ...common,
  };
  if (type === 'tags')
    return [operatorField, { ...tagPicker('locations'), name: 'tags', title: 'TAGS', forceDisableCustomTags: true, ...common }];
  if (type !== 'field') return [operatorField, { ...groupPicker, name: 'group', title: 'GROUPS', ...common }];
  const operand = tested && operandOf(tested, operator);
  if (!operand) return [operatorField];
  // The operand is spread last, so its own settings win over the common ones.
  const values = { name: 'values', title: 'COMPAREDWITH', ...common, ...operand };
  // For "between" the same field appears twice: "from" takes the lower bound and "values" the
  // upper one.
  return [
    operatorField,
    ...(isPair({ operator })
      ? [
          { ...values, name: 'from', title: 'BETWEENFROM' },
          { ...values, title: 'BETWEENTO' },
        ]
      : [values]),
  ];
}

/**
 * Gives a list in every case: values come first, a single value is used only when they are empty,
 * and with neither the list is empty.
 */
const comparedWith = ({ values, value }: FormCondition): unknown[] =>
  isEmptyValue(values) ? (isEmptyValue(value) ? [] : [value]) : [values].flat();

/**
 * The reverse of withAnswers: "between" with values [2, 5] becomes from 2 and values 5. Tags and
 * groups are copied, so that editing the answers leaves the condition's own lists alone.
 */
export function answersOf(condition: FormCondition): ConditionAnswers {
  const { type, operator, tags, group } = condition;
  if (type !== 'field') return { operator, tags: tags ? [...tags] : [], group: group ? [...group] : [] };
  const compared = comparedWith(condition).map((value) => (typeof value === 'object' ? optionText(value) : value));
  if (isPair(condition)) return { operator, from: compared[0], values: compared[1] };
  // Only an option field with "in" or "notin" takes a list, matching its multiple choice; other
  // fields get the first value alone.
  return {
    operator,
    values: SEVERAL.includes(operator ?? '') && operandKindOf(fieldOf(condition)) === 'fieldvalue' ? compared : compared[0],
  };
}

const fieldOf = ({ field }: FormCondition) => [field].flat()[0];

/** The condition with the new answers of its form. When the operator changes, the values are dropped. */
export function withAnswers(condition: FormCondition, answers: ConditionAnswers, tested?: FormField): FormCondition {
  const { operator } = answers;
  // The single value is dropped, so an edited field condition keeps what it compares with in
  // values only.
  const { value: _, ...kept } = condition;
  const isOther = operator !== condition.operator;
  // Tags, like groups below, survive a change of operator; only the values of a field condition
  // are cleared.
  if (condition.type === 'tags') return { ...kept, operator: operator ?? '', tags: answers.tags ?? [] };
  if (condition.type !== 'field') return { ...kept, operator: operator ?? '', group: answers.group ?? [] };
  // The two bounds keep their places, even when one of them is missing.
  const given = isPair(answers) ? [answers.from ?? null, answers.values ?? null] : [answers.values].flat();
  // Looks up options by their text; if two share a text, the later one is used.
  const options = new Map(optionsOf(tested ?? {}).map((option) => [optionText(option), option]));
  // Blanks are removed except in a pair, where removing a missing lower bound would turn the upper
  // one into the lower. A text that matches an option becomes that option, and other values stay
  // as they are.
  const values = given
    .filter((value) => isPair(answers) || !isEmptyValue(value))
    .map((value) => (typeof value === 'string' ? (options.get(value) ?? value) : value));
  // A new operator clears the values even if the form still sent some. An empty list also ends up
  // as null.
  const isEmpty = isOther || values.every(isEmptyValue);
  return { ...kept, operator: operator ?? '', values: isEmpty ? null : values } as FormCondition;
}

/** Whether a condition has a value to compare with; "between" needs both bounds. */
export function isCompleteCondition(condition: FormCondition): boolean {
  const { type, operator, tags, group } = condition;
  if (!operator) return false;
  if (type === 'tags') return !!tags?.length;
  if (type !== 'field') return !!group?.length;
  // Blanks do not count, so a pair with one bound filled in has 1 of the 2 values it needs and is
  // incomplete.
  return comparedWith(condition).filter((value) => !isEmptyValue(value)).length >= (isPair(condition) ? 2 : 1);
}
