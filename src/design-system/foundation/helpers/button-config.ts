/** The plain description of a button that menus, action sheets and rows of buttons draw. */
export interface ButtonConfig {
  /** Menus and sheets show it as markup. */
  text?: string;
  icon?: string;
  /** Where the icon stands in the button. */
  iconSlot?: 'start' | 'end';
  iconSize?: string;
  iconColor?: string;
  color?: string;
  type?: 'button' | 'submit' | 'reset';
  size?: string;
  shape?: string;
  fill?: string;
  rippleType?: string;
  disabled?: boolean;
  animated?: boolean;
  cssClass?: string;
  handler?: (...args: never[]) => unknown;
  /** Shown when it is missing or answers true. */
  isVisible?: () => boolean;

  // Rows of an action sheet.
  description?: string;
  textClass?: string;
  isBeta?: boolean;
  /** A count, a text, or true for a dot. */
  notif?: number | string | boolean;
  actionableIcon?: { icon: string; handler?: () => unknown; [name: string]: unknown };

  // Rows of a context menu.
  subMenu?: ButtonConfig[];
  /** A line above the row. */
  separator?: boolean;
}
