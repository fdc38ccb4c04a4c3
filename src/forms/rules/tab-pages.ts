/** The pages of a record's form: one for each tab that its fields name. */
import { translateKey } from '@helpers/texts';
import type { FormSlide } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';

export const hasTabs = (fields: readonly FormField[]): boolean => fields.some(({ tab }) => tab);

export const getTabName = ({ tab }: FormField): string => (tab ? translateKey(tab) : '');

/** The page of the fields without a tab comes first. If several fields have a condition for their tab, the last one counts. */
export function getSlides(fields: readonly FormField[]): FormSlide[] {
  const general = { title: translateKey('GENERAL'), value: 'GENERAL', items: [] as FormField[], order: -1 };
  const pages = new Map<string, FormSlide & { order: number }>([['GENERAL', general]]);
  let counter = 0;
  for (const field of fields) {
    const { tab, tabValue, tabIcon: icon, tabCondition: condition, tabIndex } = field;
    const value = tabValue || tab || 'GENERAL';
    const page = pages.get(value);
    page?.items.push(field);
    if (page && condition) page.condition = condition;
    if (!page)
      pages.set(value, { title: getTabName(field), value, icon, condition, items: [field], order: tabIndex || counter++ });
  }
  return [...pages.values()].filter(({ items }) => items.length).sort((a, b) => a.order - b.order);
}
