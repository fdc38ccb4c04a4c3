/**
 * Scores, colours, right answers, conditions and workflow steps refer to an option by its text. This file changes them
 * when the text changes.
 */
import { getSlideFields } from '@helpers/conditions/field-value';
import { deepCopy, isEmptyValue } from '@helpers/objects';
import type { ConditionField, FormCondition, FormField } from '../form-field';
import { allConditions, operandKindOf, testedFields } from './conditions';
import type { FormDefinition, FormSlide, Scoring, Workflow } from './definition';
import type { ValueDecoration } from './field-members';
import { type RenamedOptions, optionText, optionsOf, renamedOptions } from './options';
import { isChoiceCategory, scoringCategoryOf } from './scoring';
import { renameScores } from './scorings';
import { type TranslationEntry, renamesByTranslation, translationKeyOf } from './translations';

/** For the name of each field, the new texts of its options. */
export type RenamedFields = ReadonlyMap<string, RenamedOptions>;

/** How a list shows the rows with a choice. */
export const DECORATIONS = ['valuesColor', 'valuesIcon', 'valuesType'] as const;

/** Updates everything that refers to renamed options; the options themselves have their new texts already. */
export function followRenamedOptions(form: FormDefinition, renames: RenamedFields): void {
  const fields = new Map(getSlideFields(form.slides).map((field) => [field.name, field]));
  if (form.scoring) form.scoring = renameScores(form.scoring, renames);
  for (const [name, options] of renames) {
    const field = fields.get(name);
    if (!field || !options.size) continue;
    for (const member of DECORATIONS) {
      if (field[member]) field[member] = field[member].map((entry) => ({ ...entry, key: renamed(entry.key, options) as string }));
    }
    if (field.answer !== undefined) field.answer = renamedAll(field.answer, options);
  }
  for (const condition of allConditions(form.slides ?? [], form.workflow)) {
    const field = fields.get(testedFields(condition)[0]?.name);
    const options = field && renames.get(field.name);
    if (options) renameInCondition(condition, field, options);
  }
}

/** Gives a field other options. What refers to a renamed one is updated. */
export function changeOptions(form: FormDefinition, field: FormField, options: unknown[]): void {
  const renames = renamedOptions(optionsOf(field), options);
  field.opValues = [options, ...(field.opValues ?? []).slice(1)];
  field.values = deepCopy(options) as FormField['values'];
  followRenamedOptions(form, new Map([[field.name, renames]]));
}

const renamed = (option: unknown, renames: RenamedOptions): unknown =>
  isEmptyValue(option) ? option : (renames.get(optionText(option)) ?? option);

const renamedAll = (options: unknown, renames: RenamedOptions): unknown =>
  Array.isArray(options) ? options.map((option) => renamed(option, renames)) : renamed(options, renames);

function renameInCondition(condition: FormCondition, field: Partial<FormField>, renames: RenamedOptions): void {
  if (condition.values !== undefined) condition.values = renamedAll(condition.values, renames);
  if (condition.value !== undefined) condition.value = renamedAll(condition.value, renames);
  takeOver(condition, field);
}

/** Updates the copy of the tested field that a condition contains. */
function takeOver(condition: FormCondition, { name, title, ...field }: Partial<FormField>): void {
  const values = deepCopy(optionsOf(field)) as ConditionField['values'];
  const update = (tested: ConditionField): ConditionField => (tested.name === name ? { ...tested, title, values } : tested);
  if (condition.field) condition.field = Array.isArray(condition.field) ? condition.field.map(update) : update(condition.field);
}

/** Updates the conditions on a field that has got new options and a new title. */
export function renameOptionInConditions(
  slides: readonly FormSlide[],
  fieldName: string,
  newValues: unknown[] | undefined,
  newTitle: string | undefined,
  workflow?: Workflow | null,
): void {
  if (!newValues) return;
  for (const condition of allConditions(slides, workflow)) {
    const tested = testedFields(condition)[0] as ConditionField | undefined;
    if (tested?.name !== fieldName || !tested.values) continue;
    const field = { ...tested, title: newTitle ?? tested.title, opValues: [newValues] };
    renameInCondition(condition, field, renamedOptions(tested.values, newValues));
  }
}

/**
 * Updates all conditions to the present options: renamed ones are replaced, deleted ones are removed. With a name, only
 * conditions on that field are updated, since the texts of other choices may be changing at the same time.
 */
export function remapConditions<Steps extends Workflow | null | undefined>(
  slides: FormSlide[],
  workflow: Steps,
  name?: string,
): { slides: FormSlide[]; workflow: Steps } {
  const fields = new Map(getSlideFields(slides).map((field) => [field.name, field]));
  for (const condition of allConditions(slides, workflow)) {
    const tested = testedFields(condition)[0] as ConditionField | undefined;
    const field = tested && fields.get(tested.name);
    if (!field || (name && field.name !== name) || !field.values?.length || !tested.values) continue;
    // A field keeps its options when its type changes to one without a choice.
    if (operandKindOf(field) !== 'fieldvalue') continue;
    renameInCondition(condition, field, renamedOptions(tested.values, optionsOf(field)));
    const current = new Set(optionsOf(field).map(optionText));
    const isOffered = (value: unknown) => current.has(optionText(value));
    if (Array.isArray(condition.values)) condition.values = condition.values.filter(isOffered);
    else if (!isEmptyValue(condition.values) && !isOffered(condition.values)) condition.values = undefined;
  }
  return { slides, workflow };
}

/** Updates the scores when options have become translation keys or, with `toValues`, are about to become texts again. */
export function renameScoringOptionKeys(
  slides: readonly FormSlide[],
  translations: readonly TranslationEntry[],
  scorings: readonly Scoring[],
  toValues = false,
): Scoring[] {
  const renamesOf = renamesByTranslation(translations, toValues);
  const choices = getSlideFields(slides).filter((field) => isChoiceCategory(scoringCategoryOf(field)));
  return renameScores(scorings, new Map(choices.map((field) => [field.name, renamesOf(optionsOf(field))])));
}

/** Does the same for the colours, icons and types of options. */
export function applyValueDecorations(
  slides: FormSlide[],
  translations: readonly TranslationEntry[],
  toValues = false,
): FormSlide[] {
  const renamesOf = renamesByTranslation(translations, toValues);
  for (const field of getSlideFields(slides)) {
    const options = optionsOf(field);
    const renames = renamesOf(options);
    for (const member of DECORATIONS) {
      if (field[member]) field[member] = convertDecorationKeys(field[member], options, renames, toValues);
    }
  }
  return slides;
}

/** A colour, icon or type whose option no longer exists gets an empty key. */
function convertDecorationKeys(
  decorations: readonly ValueDecoration[],
  options: readonly unknown[],
  renames: RenamedOptions,
  toValues: boolean,
): ValueDecoration[] {
  const current = new Set(options.map(optionText));
  return decorations.map((entry) => {
    const { key = '' } = entry;
    if (!!translationKeyOf(key) !== toValues) return entry;
    return { ...entry, key: (renames.get(key) as string | undefined) ?? (current.has(key) ? key : undefined) };
  });
}
