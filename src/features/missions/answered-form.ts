/** Shows a form as its user saw it. Head office, which corrects his answers, is in other stores and groups, with other questions. */
import { type ConditionRecord, type ConditionSession, evaluateConditionList } from '@helpers/conditions/condition-list';
import { getSlideFields } from '@helpers/conditions/field-value';
import { isEmptyValue } from '@helpers/objects';
import { testedFields } from '@models/form-definition/conditions';
import type { FormSlide } from '@models/form-definition/definition';
import { optionText, optionsOf } from '@models/form-definition/options';
import type { FormCondition, FormField } from '@models/form-field';

/** The types of conditions that ask about the store or the user. */
const PERSONAL = ['tags', 'groups', 'roles'];

/** The pages and questions that were shown in `session`, which is that of the user who has answered them. */
export const slidesFor = (slides: readonly FormSlide[], session: ConditionSession): FormSlide[] =>
  slides
    .flatMap((slide) => settled(slide, session))
    .map((slide) => ({ ...slide, items: slide.items.flatMap((field) => settled(field, session)) }));

function settled<Holder extends Pick<FormField, 'condition'>>(holder: Holder, session: ConditionSession): Holder[] {
  const conditions = [holder.condition ?? []].flat() as (string | ConditionRecord)[];
  const isPersonal = (condition: string | ConditionRecord): boolean =>
    typeof condition === 'object' && PERSONAL.includes(condition.type ?? '');
  const personal = conditions.filter(isPersonal);
  if (!personal.length) return [holder];
  const others = conditions.filter((condition) => !isPersonal(condition)) as FormField['condition'];
  return evaluateConditionList(personal, {}, {}, '', session) ? [{ ...holder, condition: others }] : [];
}

/**
 * If an option was renamed after somebody had chosen it, conditions no longer recognise his choice. Questions that he has answered because
 * of it are shown all the same. With `isWhole`, answers to questions for certain stores and users are shown, too.
 */
export function slidesAsAnswered(slides: readonly FormSlide[], answers: object, isWhole = false): FormSlide[] {
  const given = new Map(Object.entries(answers).map(([name, answer]) => [name, (answer as { value?: unknown } | null)?.value]));
  const isAnswered = ({ name }: FormField): boolean => !isEmptyValue(given.get(name));
  const former = new Set(
    getSlideFields<FormField>(slides).flatMap((field) => {
      const offered = new Set(optionsOf(field).map(optionText));
      const isOffered = (choice: unknown) => offered.has(optionText(choice));
      return offered.size && isAnswered(field) && ![given.get(field.name)].flat().every(isOffered) ? [field.name] : [];
    }),
  );
  if (!former.size && !isWhole) return [...slides];
  const isOpen = (condition: string | FormCondition): boolean => {
    if (typeof condition === 'string') return true;
    if (isWhole && PERSONAL.includes(condition.type)) return false;
    return !testedFields(condition).some(({ name }) => former.has(name));
  };
  const opened = <Holder extends Pick<FormField, 'condition'>>(holder: Holder, isMeant: boolean): Holder =>
    isMeant ? { ...holder, condition: [holder.condition ?? []].flat().filter(isOpen) as FormField['condition'] } : holder;
  return slides.map((slide) => ({
    ...opened(slide, slide.items.some(isAnswered)),
    items: slide.items.map((field) => opened(field, isAnswered(field))),
  }));
}
