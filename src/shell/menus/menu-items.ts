/** What menus are made of, and what the tables of both editions share. */
import type { InAppBadges } from '@core/session/in-app-badges';
import type { UserRights } from '@core/session/user-rights';
import type { RoutePath } from '@design-system/foundation/helpers/field-types';
import { translateKey } from '@design-system/foundation/helpers/texts';
import type { WebMenuItem as DrawnItem } from '@design-system/widgets/menus/side-menu-entries';
import type { ModuleKey } from '../utils/feature';

/** An entry of the web's side menu. */
export interface WebMenuItem extends DrawnItem {
  icon: string;
  /** The page below "menu/"; none where the entry opens its sub-menu. */
  path?: string;
  subMenu?: WebMenuItem[];
  /** The page opens over the frame; `module` brings it. */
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
  /** The title under which the entry stands on the "More" page. */
  category?: string;
  module?: ModuleKey;
}

/** Decides what a menu shows. */
export interface MenuSource {
  rights: UserRights;
  badges: InAppBadges;
  /** Somebody has shared a course with the user, who may make none. */
  hasSharedCourses?: unknown;
}

/** The order that a tenant gives to the tabs of its people. */
export interface PageOrder {
  active?: { values?: { name: string }[] };
  /** They come last. */
  available?: { values?: { name: string }[] };
}

type Page = `${RoutePath}`;
/** The members that have a name of their own. */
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

/** How the insights open on the web: over everything, and the Escape key does not close them. */
export const OVER_THE_FRAME = {
  forceModal: true,
  module: '@insight',
  cssClass: 'fullscreen no-esc-close hidden-overflow fixed-pos',
  enterAnimation: 'fadeEnterAnimation',
  leaveAnimation: 'fadeLeaveAnimation',
} as const;

/** A sub-menu keeps its entry, even when nothing in it is for the user. */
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

/** What the tenant does not name comes first. `pages` tells which page a name stands for, where they differ. */
export function inTenantOrder(
  items: MobileMenuItem[],
  order: PageOrder | undefined,
  pages: Record<string, string>,
): MobileMenuItem[] {
  const names = [order?.active, order?.available].flatMap((part) => (part?.values ?? []).map(({ name }) => name));
  const positionOf = (item: MobileMenuItem): number => names.findIndex((name) => [name, pages[name]].includes(item.name));
  return [...items].sort((one, other) => positionOf(one) - positionOf(other));
}
