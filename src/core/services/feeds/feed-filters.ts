/** Which posts a user sees: published ones, those that wait for his release, and his own that are planned for later. */
import type { SubQuery } from '@contract/wire';
import { SessionPlaceholder } from '@helpers/conditions/session-placeholders';
import { readLanguages } from '@helpers/read-languages';
import type { FilterField, Filters } from '@models';
import { is } from '@models/filters';

export interface FeedFilterOptions {
  /** The time by which planned posts have to be due: the moment at which the list is read, unless it is given here. */
  currentDate?: string;
  /** Only featured posts when true, otherwise only the others. */
  sticky?: boolean;
  /** Conditions that are added to every group. Pages use this spelling. */
  baseFitlers?: FilterField[];
  ignoreSelf?: boolean;
  /** Shows featured posts and others alike. */
  ignoreType?: boolean;
  /** Only posts of this author. */
  userId?: string | null;
}

/** The user who reads the posts, and his language. */
export interface Reader {
  userId: string | null;
  language: string;
}

export const scheduledCondition = (isScheduled: boolean): FilterField => is('postType', isScheduled ? 'eq' : 'neq', 'schedule');

/** Released posts of others are shown when they are due and in the reader's language; his own always. */
export function feedFilters(options: FeedFilterOptions, reader: Reader): Filters {
  const { sticky = false, baseFitlers = [], ignoreSelf, ignoreType, userId } = options;
  const shared = [...(ignoreType ? [] : [is('sticky', sticky ? 'eq' : 'neq', true)]), ...baseFitlers];
  const people = [
    ...(ignoreSelf ? [is('userRef', 'neq', userId ?? reader.userId)] : []),
    ...(userId ? [is('userRef', 'inq', [userId])] : []),
  ];
  const released = [...shared, is('validated', 'neq', false), ...people];
  const ofOthers = [...released, is('language', 'inq', readLanguages(reader.language))];
  const due = is('startDate', 'lte', options.currentDate ?? SessionPlaceholder.sessionDateNow);
  return [
    [...ofOthers, scheduledCondition(false)],
    [...ofOthers, scheduledCondition(true), due, is('userRef', 'neq', reader.userId)],
    ...(ignoreSelf ? [] : [[...released, is('userRef', 'eq', reader.userId)]]),
    // Also planned ones, so that they are released before their time.
    [...shared, is('validated', 'eq', false), ...people],
  ];
}

/**
 * Posts that the user has to confirm: released, due, and written by others. Together with `readSubQuery`, those that he has
 * not read yet.
 */
export function unreadFilters({ currentDate, sticky, ignoreType }: FeedFilterOptions, reader: Reader): Filters {
  const baseFitlers = [is('requireReadReceipts', 'eq', true), is('userRef', 'neq', reader.userId)];
  return feedFilters({ currentDate, sticky, ignoreType, baseFitlers, ignoreSelf: true }, reader).slice(0, 2);
}

/** Leaves out what the user has read. */
export const readSubQuery = (userId: string | null): SubQuery => ({
  collectionName: 'activity',
  where: { entityName: 'feeds', action: 'read', userRef: userId },
  field: '_id',
  values: 'entityRef',
  exclude: true,
});

/** The user's own posts that are planned for later. */
export const scheduledFilters = (
  { currentDate = SessionPlaceholder.sessionDateNow, sticky, ignoreType }: FeedFilterOptions,
  reader: Reader,
): Filters => [
  [
    ...(ignoreType ? [] : [is('sticky', sticky ? 'eq' : 'neq', true)]),
    ...[scheduledCondition(true), is('userRef', 'eq', reader.userId), is('startDate', 'gte', currentDate)],
  ],
];

/** Posts that wait for a release, as the lists show them. */
export const pendingFilters = (reader: Reader, currentDate?: string): Filters =>
  feedFilters({ currentDate, ignoreType: true }, reader).slice(3);
