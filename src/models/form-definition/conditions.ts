/**
 * Finds, creates, attaches and removes the conditions of a form. Their evaluation is in the folder `conditions` of the
 * design system's helpers.
 */
import { getSlideFields } from '@helpers/conditions/field-value';
import { FormFieldType } from '@helpers/field-types';
import { generateUniqueId } from '@helpers/ids';
import { deepCopy } from '@helpers/objects';
import type { ConditionField, Expression, FormCondition, FormField } from '../form-field';
import { type OperandKind, fieldCatalogue } from '../shared/field-catalogue';
import type { FormSlide, Workflow, WorkflowStep } from './definition';
import { optionText, optionsOf } from './options';
import { findFieldPosition, type FieldPosition } from './positions';

type Holder = Pick<FormField, 'condition'>;

/** A condition on a field's answer on which no other field depends yet, or any more. */
export interface UnattachedParentCondition {
  condition: FormCondition;
  slideIndex: number;
  itemIndex: number;
}

export interface ConditionChange {
  slides: FormSlide[];
  unattachedParentConditions: UnattachedParentCondition[];
}

const isRecord = (entry: unknown): entry is FormCondition => !!entry && typeof entry === 'object';

/** The conditions of a field or a page that are records, without expressions. */
export const conditionsOf = ({ condition }: Holder): FormCondition[] => [condition].flat().filter(isRecord);

export const testedFields = ({ type, field }: FormCondition): ConditionField[] =>
  type === 'field' && field ? [field].flat() : [];

/** All conditions of pages, fields and steps of the workflow, as far as they are records. */
export function allConditions(slides: readonly FormSlide[], workflow?: Workflow | null): FormCondition[] {
  const ofSteps = (steps: readonly WorkflowStep[]): FormCondition[] =>
    steps.flatMap((step) => [...(step.conditions ?? []), ...ofSteps((step.steps ?? []).flat())]);
  return [...[...slides, ...getSlideFields(slides)].flatMap(conditionsOf), ...ofSteps(workflow?.steps ?? [])];
}

/** Restrictions depend on the store and the user, all other conditions on answers. */
export function splitConditions(condition: FormField['condition']): {
  restrictionConditions: FormCondition[];
  fieldConditions: FormCondition[];
} {
  const all = conditionsOf({ condition });
  return {
    restrictionConditions: all.filter(({ type }) => type !== 'field'),
    fieldConditions: all.filter(({ type }) => type === 'field'),
  };
}

const CHOICE_OPERATORS = ['in', 'notin', 'equals', 'notequals'];
const operands = new Map<unknown, OperandKind | undefined>(
  fieldCatalogue.map(({ type, conditionalValues }) => [type, conditionalValues]),
);
/** The kind of value with which an answer to the field is compared; undefined for fields without an answer. */
export const operandKindOf = (field?: { type?: unknown } | null): OperandKind | undefined => operands.get(field?.type);

/** Whether two choices have the same text: then nobody could tell which one was chosen, or which one brings points. */
export function hasEqualChoices(field: FormField): boolean {
  const texts = operandKindOf(field) === 'fieldvalue' ? optionsOf(field).map(optionText).filter(Boolean) : [];
  return new Set(texts).size < texts.length;
}

const operators = new Map(fieldCatalogue.map(({ type, conditionalOperators }) => [type, conditionalOperators]));

/** The operators for conditions on a field. */
export function operatorsOf({ type, multiple }: Pick<FormField, 'type' | 'multiple'>): string[] | undefined {
  const isPicker = type === FormFieldType.autocomplete || type === FormFieldType.selectimage;
  return isPicker && multiple ? CHOICE_OPERATORS : type && operators.get(type);
}

/** A new condition on the answer to `field` or, without a field, a new restriction. */
export function newCondition(type: string, field?: FormField): FormCondition {
  const condition: FormCondition = { _id: generateUniqueId(), type, operator: '' };
  if (type !== 'field' || !field) return condition;
  const values = deepCopy(optionsOf(field)) as ConditionField['values'];
  const operand = operandKindOf(field);
  // A field keeps its options when its type changes to one without a choice.
  const isChosen = operand === 'fieldvalue' || field.type === FormFieldType.feedback;
  const first = operand === 'truefalse' ? true : isChosen ? values?.[0] : undefined;
  return {
    ...condition,
    field: { name: field.name, title: field.title, type: field.type, values },
    values: first === undefined ? null : [first],
    operator: operatorsOf(field)?.[0],
  };
}

/**
 * Conditions store the title and the type of the field that they test: this updates both. When the field has another kind
 * of answers now, operator and values are reset.
 */
export function followTestedFields(slides: readonly FormSlide[], workflow?: Workflow | null): void {
  const fields = new Map(getSlideFields(slides).map((field) => [field.name, field]));
  for (const condition of allConditions(slides, workflow)) {
    for (const tested of testedFields(condition)) {
      const field = fields.get(tested.name);
      if (!field) continue;
      const { title, type } = field;
      const isOther = tested.type && operandKindOf(tested) !== operandKindOf(field);
      Object.assign(tested, { title, type });
      if (!isOther) continue;
      const { operator, values } = newCondition('field', field);
      delete condition.value;
      Object.assign(condition, { operator, values });
    }
  }
}

/** An expression that the holder has already stays, and no condition is added twice. */
export function attachCondition(holder: Holder, condition: FormCondition): void {
  if (condition._id && conditionsOf(holder).some(hasId(condition._id))) return;
  const present = [holder.condition].flat().filter(Boolean) as (Expression | FormCondition)[];
  holder.condition = [...present, deepCopy(condition)];
}

/** Removes conditions and returns them. When none is left, the holder has no `condition` any more. */
export function detachConditions(holder: Holder, isGone: (condition: FormCondition) => boolean): FormCondition[] {
  const removed = conditionsOf(holder).filter(isGone);
  if (!removed.length) return [];
  const kept = [holder.condition].flat().filter((entry) => !removed.includes(entry as FormCondition)) as FormCondition[];
  if (kept.length) holder.condition = kept;
  else delete holder.condition;
  return removed;
}

const hasId =
  (conditionId: string | undefined) =>
  ({ _id }: FormCondition): boolean =>
    _id === conditionId;

/** Conditions that are not used any more are kept with the field that they test, so that they can be attached again. */
function keepUnattached(
  slides: FormSlide[],
  removed: readonly FormCondition[],
  unattached: readonly UnattachedParentCondition[],
): ConditionChange {
  const attached = new Set(allConditions(slides).map(({ _id }) => _id));
  const kept = removed.flatMap((condition) => {
    const isKept = attached.has(condition._id) || unattached.some((entry) => entry.condition._id === condition._id);
    const position = findFieldPosition(slides, testedFields(condition)[0]?.name);
    return isKept || position.itemIndex === -1 ? [] : [{ condition, ...position }];
  });
  return { slides, unattachedParentConditions: [...unattached, ...kept] };
}

/** Without `conditionId`, the field loses all its conditions. */
export function removeFieldCondition(
  slides: FormSlide[],
  name: string,
  unattached: readonly UnattachedParentCondition[] = [],
  conditionId?: string,
  location?: Partial<FieldPosition>,
): ConditionChange {
  const { slideIndex = -1, itemIndex = -1 } =
    location?.slideIndex === undefined || location.itemIndex === undefined ? findFieldPosition(slides, name) : location;
  const field = slides[slideIndex]?.items?.[itemIndex];
  if (!field) return { slides, unattachedParentConditions: [...unattached] };
  if (conditionId) return keepUnattached(slides, detachConditions(field, hasId(conditionId)), unattached);
  const removed = conditionsOf(field);
  delete field.condition;
  return keepUnattached(slides, removed, unattached);
}

export function removePageCondition(
  slides: FormSlide[],
  slideIndex: number,
  conditionId: string,
  unattached: readonly UnattachedParentCondition[] = [],
): ConditionChange {
  const slide = slides[slideIndex] as FormSlide | undefined;
  return keepUnattached(slides, slide ? detachConditions(slide, hasId(conditionId)) : [], unattached);
}

export function removeConditionEverywhere(slides: readonly FormSlide[], conditionId: string): void {
  for (const holder of [...slides, ...getSlideFields(slides)]) detachConditions(holder, hasId(conditionId));
}

/** Removes conditions on questions that no longer exist, as what depends on them would never be shown. */
export function detachLostConditions(slides: readonly FormSlide[]): void {
  const names = new Set(getSlideFields(slides).map(({ name }) => name));
  for (const holder of [...slides, ...getSlideFields(slides)]) {
    detachConditions(holder, (condition) => {
      const tested = testedFields(condition);
      return tested.length > 0 && !tested.some(({ name }) => names.has(name));
    });
  }
}

/** Replaces an edited condition everywhere. */
export function updateConditionInSlides(slides: FormSlide[], condition: FormCondition): FormSlide[] {
  for (const holder of [...slides, ...getSlideFields(slides)]) {
    if (!conditionsOf(holder).some(({ _id }) => _id === condition._id)) continue;
    const entries = [holder.condition].flat() as (Expression | FormCondition)[];
    holder.condition = entries.map((entry) => (isRecord(entry) && entry._id === condition._id ? deepCopy(condition) : entry));
  }
  return slides;
}
