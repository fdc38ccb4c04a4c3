/** What lists offer on each record, made for one of them. */
import { type ButtonConfig, type EntityAction, buildActionButton } from '../foundation/helpers/actions';
import type { CardIcon } from './card-entry';

/** An icon that a list shows on its records: likes, comments, answers. */
export interface CardIconDefinition<Item = unknown> {
  text?: (item: Item) => string | number | null | undefined;
  icon?: (item: Item) => string | null | undefined;
  color?: (item: Item) => string | null | undefined;
  cssClass?: (item: Item) => string | null | undefined;
  handler?: (item: Item) => unknown;
  isVisible?: (item: Item) => boolean;
  subIcons?: { text?: string; icon?: string; handler?: (item: Item) => unknown }[] | null;
}

export function toIcon<Item>(definition: CardIconDefinition<Item>, item: Item): CardIcon {
  const text = definition.text?.(item) ?? '';
  return {
    text,
    value: text,
    icon: definition.icon?.(item) ?? '',
    cssClass: definition.cssClass?.(item) ?? '',
    color: definition.color?.(item) ?? 'stable-alt',
    handler: () => definition.handler?.(item),
    subIcons: (definition.subIcons ?? []).map((sub) => ({ ...sub, handler: () => sub.handler?.(item) })),
  };
}

type Offered<Item> = { isVisible?: (item: Item) => boolean };
const visibleFor = <Item, Offer extends Offered<Item>>(offers: readonly Offer[] | null | undefined, item: Item): Offer[] =>
  (offers ?? []).filter(({ isVisible }) => !isVisible || isVisible(item));

export const iconsFor = <Item>(definitions: readonly CardIconDefinition<Item>[] | null | undefined, item: Item): CardIcon[] =>
  visibleFor(definitions, item).map((definition) => toIcon(definition, item));

export const actionsFor = <Item>(actions: readonly EntityAction<Item>[] | null | undefined, item: Item): ButtonConfig[] =>
  visibleFor(actions, item).map((action) => buildActionButton(action, item));
