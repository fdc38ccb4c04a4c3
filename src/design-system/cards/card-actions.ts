/** Makes the icons and buttons that a list offers on each record for one of its records. */
import { type ButtonConfig, type EntityAction, buildActionButton } from '@helpers/actions';
import type { CardIcon } from './card-entry';

/** A value for all records, or a function that gives the value for one of them. */
type Told<Item, Value> = Value | ((item: Item) => Value | null | undefined) | null;

/** An icon that a list shows on its records: likes, comments, answers. */
export interface CardIconDefinition<Item = unknown> {
  text?: Told<Item, string | number>;
  icon?: Told<Item, string>;
  color?: Told<Item, string>;
  cssClass?: Told<Item, string>;
  /** For an icon that is drawn as a button: "outline" while another button is the next step. */
  fill?: Told<Item, string>;
  handler?: (item: Item) => unknown;
  isVisible?: (item: Item) => boolean;
  subIcons?: { text?: string; icon?: string; handler?: (item: Item) => unknown }[] | null;
}

export function toIcon<Item>(definition: CardIconDefinition<Item>, item: Item): CardIcon {
  const of = <Value>(told: Told<Item, Value> | undefined): Value | null | undefined =>
    typeof told === 'function' ? (told as (item: Item) => Value)(item) : told;
  const text = of(definition.text) ?? '';
  return {
    text,
    value: text,
    icon: of(definition.icon) ?? '',
    cssClass: of(definition.cssClass) ?? '',
    color: of(definition.color) ?? 'stable-alt',
    ...(definition.fill && { fill: of(definition.fill) ?? undefined }),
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
