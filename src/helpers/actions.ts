/** Describes buttons of menus, sheets and toolbars as data, and makes them from the actions that lists offer on their records. */
import { isSecondClick } from './second-click';
import { translateKey } from './texts';

/** A button to draw; where a value is null or missing, the button has its default. */
export interface ButtonConfig {
  actionType?: string;
  text?: string | null;
  description?: string | null;
  icon?: string | null;
  iconSlot?: string | null;
  iconSize?: string | null;
  iconColor?: string | null;
  textClass?: string | null;
  cssClass?: string | null;
  color?: string | null;
  type?: string | null;
  size?: string | null;
  shape?: string | null;
  fill?: string | null;
  rippleType?: string | null;
  disabled?: boolean | null;
  animated?: boolean | null;
  handler?: (event?: Event) => unknown;
  /** The button is shown when this is missing or returns true. */
  isVisible?: () => boolean;
  isBeta?: boolean;
  /** A badge on the button: a number, a text, or true for a dot. */
  notif?: number | string | boolean | null;
  /** A second icon at the end of the row, with a handler of its own. */
  actionableIcon?: ButtonConfig;
  subMenu?: ButtonConfig[];
  /** Draws a line above this row. */
  separator?: boolean;
}

/** An entry of a menu, by its text key. Entries that delete something are red. */
export const menuEntry = (text: string, icon: string, handler: () => unknown, more?: ButtonConfig): ButtonConfig => ({
  text: translateKey(text),
  icon,
  handler,
  ...(icon === 'delete' && { iconColor: 'danger', textClass: 'danger' }),
  ...more,
});

type Look =
  | ('text' | 'icon' | 'iconSlot' | 'iconColor' | 'textClass' | 'cssClass')
  | ('color' | 'size' | 'fill' | 'rippleType' | 'shape' | 'type');

type Word = string | null | undefined;

/** An action that a list offers on its records; everything about it may depend on the record. */
export interface EntityAction<Item = unknown> extends Partial<Record<Look, Word | ((item: Item) => Word)>> {
  actionType?: string;
  isAnimated?: (item: Item) => boolean | null;
  isDisabled?: (item: Item) => boolean | null;
  isVisible?: (item: Item) => boolean;
  separator?: (item: Item) => boolean;
  /** Puts the action into the "more" menu of the row, even where there is room for a button. */
  forceInMoreMenu?: (item: Item) => boolean;
  /** Gives the action a button of its own, however many others there are. */
  forceInCard?: (item: Item) => boolean;
  /** Offers the action also in the footer of the opened record. */
  showInFormFooter?: boolean;
  handler?: (item: Item) => unknown;
  subActions?: EntityAction<Item>[];
}

/** The button that offers an action on one item. */
export function buildActionButton<Item>(action: EntityAction<Item>, item: Item, hideIcon = false): ButtonConfig {
  const answer = <Value>(member: Value | ((item: Item) => Value) | undefined): Value | null =>
    typeof member === 'function' ? (member as (item: Item) => Value).call(action, item) : (member ?? null);
  return {
    actionType: action.actionType,
    text: answer(action.text),
    icon: hideIcon ? null : answer(action.icon),
    iconSlot: answer(action.iconSlot),
    iconColor: answer(action.iconColor),
    textClass: answer(action.textClass),
    cssClass: answer(action.cssClass),
    color: answer(action.color),
    size: answer(action.size),
    fill: answer(action.fill),
    animated: answer(action.isAnimated),
    disabled: answer(action.isDisabled),
    rippleType: answer(action.rippleType),
    shape: answer(action.shape),
    type: answer(action.type),
    handler: () => (isSecondClick() ? undefined : answer(action.handler)),
    isVisible: () => !action.isVisible || action.isVisible(item),
    separator: answer(action.separator) === true,
    ...(action.subActions && { subMenu: action.subActions.map((sub) => buildActionButton(sub, item, hideIcon)) }),
  };
}
