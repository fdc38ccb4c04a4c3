/** What can be done, told as data: buttons of menus, sheets and toolbars, made from the actions of an entity. */
import { isSecondClick } from './second-click';
import { translateKey } from './texts';

/** A button to draw; a value that is null or missing leaves the button's own default. */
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
  /** Shown when missing or answering true. */
  isVisible?: () => boolean;
  isBeta?: boolean;
  /** A number or text to show as a badge, true for a dot. */
  notif?: number | string | boolean | null;
  /** An icon at the end of the row with a handler of its own. */
  actionableIcon?: ButtonConfig;
  subMenu?: ButtonConfig[];
  /** A line before this row. */
  separator?: boolean;
}

/** An entry of a menu, by the key of its text. What deletes is red. */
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

/** An action that an entity offers: all of it may depend on the item. */
export interface EntityAction<Item = unknown> extends Partial<Record<Look, Word | ((item: Item) => Word)>> {
  actionType?: string;
  isAnimated?: (item: Item) => boolean | null;
  isDisabled?: (item: Item) => boolean | null;
  isVisible?: (item: Item) => boolean;
  separator?: (item: Item) => boolean;
  /** Stands in the menu behind the row's buttons, however few they are. */
  forceInMoreMenu?: (item: Item) => boolean;
  /** Is a button of its own, however many there are. */
  forceInCard?: (item: Item) => boolean;
  /** Is a button below the item when it is open, too. */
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
