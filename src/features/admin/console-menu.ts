/** The menu of the console, and who may do what in its lists. */
import { KEPT_BY_BACKEND } from '@contract/kept-by-backend';
import type { UserRights } from '@core/session/user-rights';
import type { WebMenuItem } from '@design-system/widgets/menus/side-menu-entries';
import { ModelRegistry } from '@models';
import type { AdminEntry, AdminList } from '@shell/lists/admin-entry';

/** Entries from this position on are only for administrators. */
export const FOR_ADMINISTRATORS = 400;

/** The hundreds of the position stand for a group: people, stores, content, the company, and technical records. */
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

/** Who may add records to a collection that has no list of its own. */
export function writersOf(collectionName: string): AdminList['create'] {
  if (KEPT_BY_BACKEND.includes(collectionName)) return 'nobody';
  return ModelRegistry.hasNoTenant(collectionName) ? 'operator' : undefined;
}

/** Whether to show a button. The backend decides in the end; this hides buttons that it would refuse. */
export function mayDo(who: AdminList['create'], rights: Pick<UserRights, 'isAdmin'>): boolean {
  if (who === 'nobody') return false;
  return !who || rights.isAdmin(who === 'operator');
}
