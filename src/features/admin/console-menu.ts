/** The menu of the console, and who may do what in its lists. */
import { KEPT_BY_BACKEND } from '@contract/kept-by-backend';
import type { UserRights } from '@core/session/user-rights';
import type { WebMenuItem } from '@design-system/widgets/menus/side-menu-entries';
import { ModelRegistry } from '@models';
import type { AdminEntry, AdminList } from '@shell/grid/admin-entry';

/** From here on entries are for administrators alone. */
export const FOR_ADMINISTRATORS = 400;

/** People, stores, content, the company, and what it runs on. */
const groupOf = ({ position }: AdminEntry): number => Math.floor(position / 100);

export function menuOf(
  entries: readonly AdminEntry[],
  selected: AdminEntry | undefined,
  open: (entry: AdminEntry) => unknown,
): WebMenuItem[] {
  return entries.map((entry, at) => ({
    text: entry.title,
    icon: entry.icon,
    selected: entry === selected,
    handler: () => open(entry),
    hasDivider: at < entries.length - 1 && groupOf(entry) !== groupOf(entries[at + 1]),
  }));
}

/** Of a collection without a list of its own. */
export function writersOf(collectionName: string): AdminList['create'] {
  if (KEPT_BY_BACKEND.includes(collectionName)) return 'nobody';
  return ModelRegistry.hasNoTenant(collectionName) ? 'operator' : undefined;
}

/** The backend decides; buttons that it would refuse are not shown. */
export function mayDo(who: AdminList['create'], rights: Pick<UserRights, 'isAdmin'>): boolean {
  if (who === 'nobody') return false;
  return !who || rights.isAdmin(who === 'operator');
}
