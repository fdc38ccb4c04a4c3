/** What names an option by its text follows when the text changes: scores, decorations, right answers, conditions and steps. */
import { getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import { deepCopy, isEmptyValue } from '@design-system/foundation/helpers/objects';
import type { ConditionField, FormCondition, FormField } from '../form-field';
import { allConditions, operandKindOf, testedFields } from './conditions';
import type { FormDefinition, FormSlide, Scoring, Workflow } from './definition';
import type { ValueDecoration } from './field-members';
import { type RenamedOptions, optionText, optionsOf, renamedOptions } from './options';
import { isChoiceCategory, scoringCategoryOf } from './scoring';
import { renameScores } from './scorings';
import { type TranslationEntry, renamesByTranslation, translationKeyOf } from './translations';

/** The new text of each option, by the name of its field. */
export type RenamedFields = ReadonlyMap<string, RenamedOptions>;

const DECORATIONS = ['valuesColor', 'valuesIcon', 'valuesType'] as const;

/** Applies renames that the options themselves have been through already. */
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

/** Gives a field other options. One that was only renamed keeps all that names it. */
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

/** The condition's copy of the field that it tests. */
function takeOver(condition: FormCondition, { name, title, ...field }: Partial<FormField>): void {
  const values = deepCopy(optionsOf(field)) as ConditionField['values'];
  const update = (tested: ConditionField): ConditionField => (tested.name === name ? { ...tested, title, values } : tested);
  if (condition.field) condition.field = Array.isArray(condition.field) ? condition.field.map(update) : update(condition.field);
}

/** One field has new options and a new title: the conditions on it follow. */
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
 * Brings conditions in line with the options as they are now: one that was renamed is followed, one that is gone is no longer
 * compared with. With a name only those on that field: a choice of another one may be on its way to a new text.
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
    // A field that was a choice once has its options still, but is answered with something else.
    if (operandKindOf(field) !== 'fieldvalue') continue;
    renameInCondition(condition, field, renamedOptions(tested.values, optionsOf(field)));
    const current = new Set(optionsOf(field).map(optionText));
    const isOffered = (value: unknown) => current.has(optionText(value));
    if (Array.isArray(condition.values)) condition.values = condition.values.filter(isOffered);
    else if (!isEmptyValue(condition.values) && !isOffered(condition.values)) condition.values = undefined;
  }
  return { slides, workflow };
}

/** The options have become translation keys, or with `toValues` are about to become texts again: their scores follow. */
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

/** The same for the colours, icons and types of options. */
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

/** A decoration whose option is gone is left without a key. */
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
