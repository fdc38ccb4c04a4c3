/** The types of menu entries, and helpers for the menus of both editions. */
import type { InAppBadges } from '@core/session/in-app-badges';
import type { UserRights } from '@core/session/user-rights';
import type { RoutePath } from '@helpers/route-paths';
import { translateKey } from '@helpers/texts';
import type { WebMenuItem as DrawnItem } from '@design-system/widgets/menus/side-menu-entries';
import type { ModuleKey } from '../utils/feature';

/** An entry of the web's side menu. */
export interface WebMenuItem extends DrawnItem {
  icon: string;
  /** The page below "menu/". Missing in entries that open a sub-menu. */
  path?: string;
  subMenu?: WebMenuItem[];
  /** Opens the page over the frame; `module` names the code that has it. */
  forceModal?: boolean;
  module?: ModuleKey;
  cssClass?: string;
  enterAnimation?: string;
  leaveAnimation?: string;
}

/** An entry of the phone's tab bar. */
export interface MobileMenuItem {
  text: string;
  icon: string;
  /** The page below "menu/". */
  name: string;
  notif?: boolean;
  secondaryHeader?: boolean;
  /** The heading under which the entry stands on the "More" page. */
  category?: string;
  module?: ModuleKey;
}

/** The facts that decide which entries a menu shows. */
export interface MenuSource {
  rights: UserRights;
  badges: InAppBadges;
  /** Set when others have shared a course with a user who may not create courses himself. */
  hasSharedCourses?: boolean;
  /** Entries of features for the tab bar. */
  added?: MobileMenuItem[];
}

/** The order of the tabs that a tenant has set for its people. */
export interface PageOrder {
  active?: { values?: { name: string }[] };
  /** Tabs that come after all active ones. */
  available?: { values?: { name: string }[] };
}

type Page = `${RoutePath}`;
/** The declared members of a type, without its index signature. */
type Known<T> = { [Name in keyof T as string extends Name ? never : Name]: T[Name] };

/** An entry in the table of a menu: `title` is the key of its text. */
export interface PlannedWebItem extends Omit<Partial<Known<WebMenuItem>>, 'text' | 'path' | 'subMenu'> {
  title: string;
  icon: string;
  path?: Page;
  subMenu?: PlannedWebItem[];
  isShown: boolean;
}

export interface PlannedMobileItem extends Omit<MobileMenuItem, 'text'> {
  title: string;
  isShown: boolean;
}

/** Options for the insights on the web: they open over the whole client, and Escape does not close them. */
export const OVER_THE_FRAME = {
  forceModal: true,
  module: '@insight',
  cssClass: 'fullscreen no-esc-close hidden-overflow fixed-pos',
  enterAnimation: 'fadeEnterAnimation',
  leaveAnimation: 'fadeLeaveAnimation',
} as const;

/** Makes the entries of the side menu. An entry with a sub-menu stays even if nothing in that is for the user. */
export const webMenuOf = (items: PlannedWebItem[]): WebMenuItem[] =>
  items
    .filter(({ isShown }) => isShown)
    .map(({ isShown: _, title, subMenu, ...item }): WebMenuItem => ({
      text: translateKey(title),
      ...item,
      ...(subMenu && { subMenu: webMenuOf(subMenu) }),
    }));

export const mobileMenuOf = (items: PlannedMobileItem[]): MobileMenuItem[] =>
  items.filter(({ isShown }) => isShown).map(({ isShown: _, title, ...item }) => ({ text: translateKey(title), ...item }));

/**
 * Sorts entries as the tenant has set it; entries that it does not name come first. `pages` says which page a name stands
 * for where they differ.
 */
export function inTenantOrder(
  items: MobileMenuItem[],
  order: PageOrder | undefined,
  pages: Record<string, string>,
): MobileMenuItem[] {
  const names = [order?.active, order?.available].flatMap((part) => (part?.values ?? []).map(({ name }) => name));
  const positionOf = (item: MobileMenuItem): number => names.findIndex((name) => [name, pages[name]].includes(item.name));
  return [...items].sort((one, other) => positionOf(one) - positionOf(other));
}
