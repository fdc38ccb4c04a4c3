/** Shows conditions and fields as entries of menus. */
import type { ButtonConfig } from '@helpers/actions';
import { dayOf, formatDate, isDateValue } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import type { ConditionField, FormCondition } from '../form-field';
import { testedFields } from './conditions';
import { nameOfOption } from './options';

/** One entry for each condition: a click shows the condition, the icon at the end removes it. */
export function conditionActionItems(
  isRestriction: boolean,
  conditions: readonly FormCondition[],
  onClick: (detail: { conditionId?: string }) => void,
  onRemove: (detail: { conditionId?: string }) => void,
): ButtonConfig[] {
  return conditions.map((condition) => {
    const detail = { conditionId: condition._id };
    return {
      text: isRestriction ? condition.title : sentenceOf(condition),
      icon: isRestriction ? 'restriction' : 'condition',
      handler: () => onClick(detail),
      actionableIcon: { icon: 'delete', handler: () => onRemove(detail) },
    };
  });
}

/** "If Fridge equals: Broken" */
function sentenceOf(condition: FormCondition): string {
  const [tested] = testedFields(condition);
  const operator = translateKey((condition.operator ?? '').toUpperCase());
  const value = comparedValue([condition.values].flat()[0] ?? condition.value ?? '', tested);
  return `${translateKey('FIELDIF')} ${translateStoredText(tested?.title ?? '')} ${operator}: ${value}`;
}

/** The value with which an answer is compared, in words. */
export function comparedValue(value: unknown, tested?: ConditionField): string {
  if (typeof value === 'boolean') return translateKey(value ? 'TRUEABSOLUTE' : 'FALSEABSOLUTE');
  if (tested?.type === FormFieldType.date && isDateValue(value)) return formatDate(dayOf(value), 'L');
  if (tested?.type === FormFieldType.datetime && isDateValue(value)) return formatDate(value, 'L LT');
  return nameOfOption(value, tested?.values ?? []);
}

/** A page with its fields, as entries of a menu. */
export interface PageEntry {
  pageTitle: string;
  pageItems: { itemId: string; itemTitle: string; conditionIds?: (string | undefined)[] }[];
}

export interface FieldMenuOptions {
  /** The text of the only entry for a page without fields. */
  emptySubmenuHandlerTitle?: string;
  /** Fields that can't be chosen. */
  selectedFields?: { name: string }[];
  /** Entries at the top; the last one in this list stands first. With `useHandler`, the entry stands for the beginning of the page. */
  extraStartingItems?: { title: string; cssClass?: string; useHandler?: boolean; hideIfNoItems?: boolean }[];
}

/** A menu with all fields of a form. Each page has a menu of its own, unless there is only one page. */
export function buildFieldMenu(
  pages: readonly PageEntry[],
  condition: FormCondition | null | undefined,
  choose: (slideIndex: number, itemIndex: number, name: string | null) => unknown,
  { emptySubmenuHandlerTitle, selectedFields, extraStartingItems = [] }: FieldMenuOptions = {},
): ButtonConfig[] {
  const isTaken = ({ itemId, conditionIds = [] }: PageEntry['pageItems'][number]): boolean => {
    if (selectedFields) return selectedFields.some(({ name }) => name === itemId);
    return !!condition && (testedFields(condition).some(({ name }) => name === itemId) || conditionIds.includes(condition._id));
  };
  const menus = pages.map(({ pageTitle, pageItems }, slideIndex) => {
    const toStart = () => choose(slideIndex, 0, null);
    const subMenu: ButtonConfig[] = pageItems.map((item, itemIndex) => ({
      text: item.itemTitle,
      disabled: isTaken(item),
      handler: () => choose(slideIndex, itemIndex, item.itemId),
    }));
    if (!subMenu.length && emptySubmenuHandlerTitle) subMenu.push({ text: emptySubmenuHandlerTitle, handler: toStart });
    for (const { title, cssClass, useHandler, hideIfNoItems } of extraStartingItems) {
      if (hideIfNoItems && !pageItems.length) continue;
      subMenu.unshift({ text: title, cssClass, ...(useHandler && { handler: toStart }) });
    }
    return { text: pageTitle, subMenu };
  });
  return menus.length === 1 ? menus[0].subMenu : menus;
}
