/** The menu beside the insights: its entries, and who sees them. */
import type { Permissions } from '@contract/permissions';
import type { UserRights } from '@core/session/user-rights';
import { translateStoredText } from '@helpers/text';
import { asTitle, translateKey } from '@helpers/texts';
import type { WebMenuItem } from '@design-system/widgets/menus/side-menu-entries';
import type { Dashboard } from '@models/dashboard.model';
import { OUTSIDE_VIEWS } from '../outside/outside-views';

/** Which dashboards the list shows. */
export type InsightPlace = 'ALL' | 'CREATEDBYME' | 'SHAREDWITHME';
/**
 * Names the view that is open, or the one to which an entry leads. `title` takes no part in
 * deciding which entry is selected.
 */
export interface Shown {
  page: 'mydashboards' | 'dashboard' | 'tableau' | 'users' | 'locations' | 'salesai';
  /** The id of the dashboard or view. */
  id?: string;
  title?: string;
}
interface Ways {
  show(shown: Shown, listed?: InsightPlace): void;
  leave(): void;
}

/**
 * Each first word is both the value of the list and its translation key, the second is the icon.
 * The menu keeps this order.
 */
const LISTS: [InsightPlace, string][] = [
  ['ALL', 'list'],
  ['CREATEDBYME', 'user'],
  ['SHAREDWITHME', 'group'],
];
export const PLACES = LISTS.map(([place]) => place);

/** Whether the user may see the analysis of sales. The backend checks the same. */
export const maySeeSalesRules = (rights: UserRights): boolean => rights.hasRole('stat') && rights.getPermissions().canViewSalesAI;

/**
 * Builds the entries anew from its arguments and keeps no state, so a change of `shown`, `listed`
 * or `latest` shows only after another call.
 */
export function topItemsOf(
  rights: UserRights,
  latest: readonly Pick<Dashboard, '_id' | 'title'>[],
  shown: Shown,
  listed: InsightPlace,
  { show, leave }: Ways,
): WebMenuItem[] {
  // An entry is selected when page and id both match: with `{ page: 'dashboard', id: 'a' }` open,
  // only the dashboard 'a' is marked. Entries without an id match because both ids are undefined.
  const entry = (text: string, to: Shown, icon?: string): WebMenuItem => ({
    text,
    icon,
    selected: shown.page === to.page && shown.id === to.id,
    handler: () => show(to),
  });
  const views = OUTSIDE_VIEWS.filter((view) => view.isShown(rights)).map(({ id, title, icon }) =>
    entry(translateKey(title, { smart_count: 2 }), { page: 'tableau', id, title }, icon),
  );
  // `views` is a fresh array, so this push leaves `OUTSIDE_VIEWS` as it is. It also makes the
  // group appear when no outside view is shown.
  if (maySeeSalesRules(rights)) views.push(entry(translateKey('SALESAI'), { page: 'salesai' }, 'badge-brain'));
  const lists = LISTS.map(([text, icon]): WebMenuItem => ({
    text: translateKey(text),
    icon,
    selected: shown.page === 'mydashboards' && listed === text,
    handler: () => show({ page: 'mydashboards' }, text),
  }));
  // The entry shows the translated title, while `show` receives the title as it is stored.
  const dashboards = latest.map(({ _id, title = '' }) =>
    entry(asTitle(translateStoredText(title)), { page: 'dashboard', id: _id, title }, 'chart'),
  );
  return [
    {
      text: translateKey('BACKTOMAINMENU'),
      icon: 'left-circle',
      iconColor: 'app-color',
      hasDivider: true,
      handler: leave,
    },
    ...(views.length ? [{ text: translateKey('AUTOMATEDDASHBOARDS'), icon: 'analysis', subMenu: views }] : []),
    { text: translateKey('MYDASHBOARDS'), icon: 'dashboards', subMenu: [...lists, ...dashboards] },
  ];
}

/**
 * The two rights are checked separately, so locations can be listed without users. `as const`
 * keeps the page names literal, as `Shown` demands.
 */
export const bottomItemsOf = (can: Permissions, shown: Shown, show: (shown: Shown) => void): WebMenuItem[] =>
  [
    { text: 'LOCATIONS', icon: 'store', page: 'locations' as const, isThere: can.canViewUsersOrStores },
    { text: 'USERS', icon: 'group', page: 'users' as const, isThere: can.canViewUsers },
  ]
    .filter(({ isThere }) => isThere)
    .map(({ text, icon, page }) => ({
      text: translateKey(text),
      icon,
      selected: shown.page === page,
      handler: () => show({ page }),
    }));
