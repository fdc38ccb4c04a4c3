/**
 * Keys of the browser's storage that belong to the user, besides the session itself. They are removed at each logout and
 * when somebody else signs in. A feature that stores something for its user adds the key here.
 */
const KEYS = [...['sync.dates', 'push.playerId', 'push.registeredId', 'forms.keptValues', 'start.questions', 'acting.lastUse']];
/** Suffix of the keys under which pages keep the tab that was open last. */
const TAB = '.selectedTabIndex';

/** Keys under which pages keep something for the user. They are removed whenever the session is cleared. */
export const PAGE_KEYS = [
  'storemanager.activeorders',
  'storemanager.inactiveorders',
  'manager.activeorders',
  'manager.inactiveorders',
  'location-waitlist.webLocationId',
  'dashboards.currentPage',
  'dashboards.tableauPath',
  'dashboards.title',
  'dashboards.dashboardId',
];

export function forgetUserStorage(): void {
  const tabs = Object.keys(localStorage).filter((key) => key.endsWith(TAB));
  for (const key of [...KEYS, ...tabs]) localStorage.removeItem(key);
}
