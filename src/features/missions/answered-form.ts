/** A form as it was shown to whoever answered it: head office corrects answers from another place, and in other groups. */
import {
  type ConditionRecord,
  type ConditionSession,
  evaluateConditionList,
} from '@design-system/foundation/helpers/conditions/condition-list';
import type { FormSlide } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';

/** What restrictions ask of the store, and of the user. */
const PERSONAL = ['tags', 'groups', 'roles'];

/** Without the pages and questions that were kept from them, and with the others whoever looks at them now. */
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
