/** Columns for people and stores in lists that are no tables. Cells contain markup, in which texts of records are escaped. */
import { roleName } from '@helpers/role-name';
import { formatDate } from '@helpers/dates';
import { readSession } from '@helpers/host-bridge';
import { escapeMarkup } from '@helpers/markup';
import type { Location } from '../location.model';
import type { User } from '../user.model';

export interface ListColumn<T> {
  title: string;
  /** In pixels. */
  width: number;
  useTooltip: boolean;
  /** The column is hidden until the user adds it. */
  hidden?: boolean;
  /**
   * Implementations escape the record's texts themselves, which the columns below do through
   * textOf. A missing value has to give an empty string, as the result is never null.
   */
  getValue(record: T): string;
}

/**
 * Tests for null and undefined instead of truthiness, so that 0 gives "0" and false gives "false",
 * while a missing value leaves the cell empty.
 */
const textOf = (value: unknown): string => escapeMarkup(value === null || value === undefined ? '' : String(value));
const momentOf = (value: string | Date | null | undefined): string => (value ? formatDate(value, 'L LT') : '');

/**
 * Only the wrapping element is markup of its own; each tag's text is escaped before it goes in. A
 * person without tags gets an empty string.
 */
const tagsOf = ({ tags }: User): string =>
  (tags ?? []).map((tag) => `<zux-tag size="small" color="stable" class="margin">${textOf(tag)}</zux-tag>`).join('');

/**
 * The user holds just the ids of groups, so their titles are looked up in the session, which is
 * read again for each cell.
 */
function groupsOf({ _acl }: User): string {
  const groups = readSession<{ allGroups?: { _id: string; title?: string }[] }>()?.allGroups ?? [];
  // An id that the session doesn't know gives undefined here, and so does a group without a title.
  const titles = (_acl?.groups?.r ?? []).map((id) => groups.find(({ _id }) => _id === id)?.title);
  // Filtering has to come before textOf, which would turn undefined into an empty text and leave a
  // stray separator: "A", undefined, "B" becomes "A, B", not "A, , B".
  return titles.filter(Boolean).map(textOf).join(', ');
}

/** The columns for lists of people, besides the names. Only people who see several companies need the company. */
export const userListColumns = (withCompany = false): ListColumn<User>[] => [
  { title: 'USERTAGS', width: 200, useTooltip: true, getValue: tagsOf },
  { title: 'ACLROLE', width: 80, useTooltip: true, getValue: ({ role }) => (role ? textOf(roleName(role)) : '') },
  { title: 'GROUPS', width: 200, useTooltip: true, getValue: groupsOf },
  { title: 'LASTSEEN', width: 150, useTooltip: true, getValue: ({ lastSeen }) => momentOf(lastSeen) },
  { title: 'LANGUAGE', width: 60, useTooltip: false, hidden: true, getValue: ({ language }) => textOf(language) },
  ...(withCompany
    ? [{ title: 'COMPANY', width: 100, useTooltip: false, hidden: true, getValue: ({ _tenant }: User) => textOf(_tenant?.name) }]
    : []),
  { title: 'DEVICE', width: 100, useTooltip: false, hidden: true, getValue: ({ device }) => textOf(device) },
  { title: 'PLATFORM', width: 100, useTooltip: false, hidden: true, getValue: ({ platform }) => textOf(platform) },
  { title: 'VERSION', width: 200, useTooltip: false, hidden: true, getValue: ({ version }) => textOf(version) },
  { title: 'MOBILEVERSION', width: 200, useTooltip: false, hidden: true, getValue: ({ mobileVersion }) => textOf(mobileVersion) },
];

/**
 * Builds a new array on each call, so a caller can change its columns without affecting other
 * lists.
 */
export const locationGeocodeColumns = (): ListColumn<Location>[] => [
  { title: 'CLIENTID', width: 150, useTooltip: true, getValue: ({ clientid }) => textOf(clientid) },
  { title: 'ADDRESS', width: 250, useTooltip: true, getValue: ({ address }) => textOf(address) },
  { title: 'LOCATIONTYPE', width: 250, useTooltip: true, getValue: ({ type }) => textOf(type?.name) },
  {
    title: 'LASTVISIT',
    width: 150,
    useTooltip: true,
    // The cast only satisfies the compiler and converts nothing; a store without a visit still
    // gets an empty cell from momentOf.
    getValue: ({ lastVisit }) => momentOf(lastVisit as string | Date | undefined),
  },
];
