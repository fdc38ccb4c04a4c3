/**
 * Builds the tree that the form creator draws: each field gets the conditions on its answer, with the fields that these
 * show. A dependent field directly below is drawn inside its parent's block (sequential), and one elsewhere only as a
 * link. The links refer to other fields, so they must be removed before pages are copied or stored.
 */
import { getSlideFields } from '@helpers/conditions/field-value';
import type { FormCondition, FormField } from '../form-field';
import { type UnattachedParentCondition, conditionsOf, testedFields } from './conditions';
import type { FormSlide } from './definition';
import type { ParentCondition, SequentialLink } from './field-members';
import type { FieldPosition } from './positions';

export function removeConditionLinks(slides: FormSlide[]): FormSlide[] {
  for (const field of getSlideFields(slides)) {
    delete field.parentConditions;
    delete field.sequentialConditionalField;
    delete field.nonSequentialConditionalFieldPosition;
  }
  return slides;
}

interface Placed extends FieldPosition {
  field: FormField;
}

/** Adds all links. Earlier ones must have been removed. */
export function linkConditionalFields(slides: FormSlide[]): FormSlide[] {
  const places = new Map<string, Placed>();
  slides.forEach(({ items }, slideIndex) =>
    (items ?? []).forEach((field, itemIndex) => {
      if (!places.has(field.name)) places.set(field.name, { field, slideIndex, itemIndex });
    }),
  );
  // Older conditions have no id, so the condition itself is the key.
  const groups = new Map<unknown, ParentCondition>();
  const groupOf = (condition: FormCondition): ParentCondition => {
    const id = condition._id ?? condition;
    const group = groups.get(id) ?? { condition };
    groups.set(id, group);
    return group;
  };
  slides.forEach(({ items }, slideIndex) => {
    const conditions = (items ?? []).map(conditionsOf);
    (items ?? []).forEach((field, itemIndex) => {
      for (const condition of conditions[itemIndex]) {
        const parent = places.get(testedFields(condition)[0]?.name);
        if (!parent || parent.field === field) continue;
        const isBelow =
          parent.slideIndex === slideIndex && isSequential(items, conditions, parent.itemIndex, itemIndex, condition);
        if (isBelow) field.sequentialConditionalField = linkTo(parent.field, condition);
        else field.nonSequentialConditionalFieldPosition = { slideIndex, itemIndex };
        (groupOf(condition).fields ??= []).push(field);
      }
    });
  });
  slides.forEach((slide, slideIndex) => {
    for (const condition of conditionsOf(slide)) if (condition.field) (groupOf(condition).pages ??= []).push(slideIndex);
  });
  for (const group of groups.values()) {
    for (const { name } of testedFields(group.condition)) {
      const parent = places.get(name)?.field;
      if (parent) (parent.parentConditions ??= []).push(group);
    }
  }
  return slides;
}

const linkTo = (parent: FormField, { _id }: FormCondition): SequentialLink => ({
  conditionId: _id,
  parentFieldName: parent.name,
  parentCustomFieldName: parent.customName,
});

/** Whether all fields between parent and child depend on the parent, too. */
function isSequential(
  items: readonly FormField[],
  conditions: readonly FormCondition[][],
  parentIndex: number,
  childIndex: number,
  { _id }: FormCondition,
): boolean {
  for (let child = childIndex; child > parentIndex; child--) {
    const above = items[child - 1];
    if (child - 1 === parentIndex) return true;
    // Its only condition is the one that makes it part of the block.
    const hangsAbove =
      conditions[child].length > 1 &&
      conditions[child].some((other) => other._id !== _id && testedFields(other)[0]?.name === above.name);
    // What hangs on a field before the parent is not part of its block.
    const block = new Set(items.slice(parentIndex, child - 1).map(({ name }) => name));
    const isInBlock = conditions[child - 1].some((other) => block.has(testedFields(other)[0]?.name));
    if (hangsAbove || !isInBlock || !above.sequentialConditionalField) return false;
  }
  return false;
}

/** Adds the conditions of a parent on which no field depends yet. */
export function reattachParentConditions(unattached: readonly UnattachedParentCondition[], slides: FormSlide[]): FormSlide[] {
  for (const { condition, slideIndex, itemIndex } of unattached) {
    const field = slides[slideIndex]?.items?.[itemIndex];
    if (!field || field.parentConditions?.some((parent) => parent.condition._id === condition._id)) continue;
    (field.parentConditions ??= []).push({ condition });
  }
  return slides;
}

/** Adds a condition to a field. What it shows is chosen later. */
export function addParentCondition(
  slides: FormSlide[],
  unattached: readonly UnattachedParentCondition[],
  slideIndex: number,
  itemIndex: number,
  condition: FormCondition,
): { slides: FormSlide[]; unattachedParentConditions: UnattachedParentCondition[] } {
  const field = slides[slideIndex]?.items?.[itemIndex];
  if (!field) return { slides, unattachedParentConditions: [...unattached] };
  (field.parentConditions ??= []).push({ condition, expandOnLoad: true });
  return { slides, unattachedParentConditions: [...unattached, { condition, slideIndex, itemIndex }] };
}

export interface ParentConditionPosition extends FieldPosition {
  conditionIndex: number;
}

/** The field on whose answer a condition depends, and the index of the condition there. */
export function locateParentCondition(slides: readonly FormSlide[], conditionId: string | undefined): ParentConditionPosition {
  for (const [slideIndex, { items }] of slides.entries()) {
    for (const [itemIndex, { parentConditions = [] }] of (items ?? []).entries()) {
      const conditionIndex = parentConditions.findIndex(({ condition }) => condition._id === conditionId);
      if (conditionIndex !== -1) return { slideIndex, itemIndex, conditionIndex };
    }
  }
  return { slideIndex: -1, itemIndex: -1, conditionIndex: -1 };
}

/** The same, with the number of all conditions on that field's answer. */
export function findParentConditionHolder(
  slides: readonly FormSlide[],
  conditionId: string | undefined,
): FieldPosition & { length: number } {
  const { slideIndex, itemIndex } = locateParentCondition(slides, conditionId);
  return { slideIndex, itemIndex, length: slides[slideIndex]?.items[itemIndex]?.parentConditions?.length ?? 0 };
}

/**
 * Called before a field is deleted. If one of its conditions is the only one on its parent's answer, the condition is kept
 * with the parent.
 */
export function collectOrphanedConditions(
  slides: readonly FormSlide[],
  { slideIndex, itemIndex }: FieldPosition,
  unattached: readonly UnattachedParentCondition[] = [],
): UnattachedParentCondition[] {
  const field = slides[slideIndex]?.items?.[itemIndex];
  const orphaned = (field ? conditionsOf(field) : []).flatMap((condition) => {
    const { length, ...position } = findParentConditionHolder(slides, condition._id);
    return length === 1 ? [{ ...position, condition }] : [];
  });
  return [...unattached, ...orphaned];
}

export function splitConditionFields({ fields = [], condition }: ParentCondition): {
  sequentialFields: FormField[];
  nonSequentialFields: (Omit<FormField, 'condition'> & { condition: FormCondition })[];
} {
  const isBelow = ({ sequentialConditionalField }: FormField) => sequentialConditionalField?.conditionId === condition._id;
  return {
    sequentialFields: fields.filter(isBelow),
    nonSequentialFields: fields.filter((field) => !isBelow(field)).map((field) => ({ ...field, condition })),
  };
}

/** How many of the following fields are drawn inside the field's block, and move with it. */
export function countSequentialDescendants(field: FormField): number {
  return sequentialDescendants(field).size;
}

function sequentialDescendants(field: FormField, found = new Set<FormField>()): Set<FormField> {
  for (const child of (field.parentConditions ?? []).flatMap(({ fields }) => fields ?? [])) {
    if (child.sequentialConditionalField?.parentFieldName !== field.name || found.has(child)) continue;
    found.add(child);
    sequentialDescendants(child, found);
  }
  return found;
}

/** A dependent field, in the order in which the form creator draws them. */
export interface ChildFieldEntry {
  name: string;
  sequentialConditionalField?: SequentialLink;
}

/** The number of the last field that is drawn below a condition. */
export interface SequentialConditionIndex {
  conditionId?: string;
  lastSequentialFieldIndex: number;
}

/** All fields that depend on a field, directly or through others. */
export function collectConditionChildFields(
  parentConditions: readonly ParentCondition[],
  start = 0,
): { childFields: ChildFieldEntry[]; sequentialConditionFields: SequentialConditionIndex[] } {
  const sequential = new Map<string | undefined, number>();
  const childFields: ChildFieldEntry[] = [];
  // Two fields may depend on each other, which would never end.
  const visited = new Set<FormField>();
  let index = start;
  const visit = (conditions: readonly ParentCondition[], level: number): void => {
    for (const child of conditions.flatMap(({ fields }) => fields ?? [])) {
      if (visited.has(child)) continue;
      visited.add(child);
      visit(child.parentConditions ?? [], level + 1);
      const link = child.sequentialConditionalField;
      if (link && level === 0) sequential.set(link.conditionId, ++index);
      childFields.push({ name: child.customName ?? child.name, sequentialConditionalField: link });
    }
  };
  visit(parentConditions, 0);
  nameTopmostParents(childFields);
  return {
    childFields,
    sequentialConditionFields: Array.from(sequential, ([conditionId, lastSequentialFieldIndex]) => ({
      conditionId,
      lastSequentialFieldIndex,
    })),
  };
}

function nameTopmostParents(childFields: readonly ChildFieldEntry[]): void {
  const links = new Map(childFields.map(({ name, sequentialConditionalField }) => [name, sequentialConditionalField]));
  for (const { sequentialConditionalField: link } of childFields) {
    if (!link) continue;
    const passed = new Set<SequentialLink>();
    let top = link;
    while (!passed.has(top)) {
      passed.add(top);
      top = links.get(top.parentCustomFieldName ?? top.parentFieldName) ?? top;
    }
    link.masterParentFieldName = top.parentFieldName;
  }
}
