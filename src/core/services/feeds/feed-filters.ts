/** Which posts somebody sees: what is out, what waits for a release that he may give, and his own that wait for their day. */
import type { SubQuery } from '@contract/wire';
import { SessionPlaceholder } from '@design-system/foundation/helpers/conditions/session-placeholders';
import type { FilterField, Filters } from '@models';
import { is } from '@models/filters';

export interface FeedFilterOptions {
  /** Scheduled posts are due by then: whenever a list is read, unless told otherwise. */
  currentDate?: string;
  /** The featured ones, or the others. */
  sticky?: boolean;
  /** Hold in every group. Spelled as pages write it. */
  baseFitlers?: FilterField[];
  ignoreSelf?: boolean;
  /** Featured and others alike. */
  ignoreType?: boolean;
  /** Of this author alone. */
  userId?: string | null;
}

/** Who reads, and in which language. */
export interface Reader {
  userId: string | null;
  language: string;
}

export const scheduledCondition = (isScheduled: boolean): FilterField => is('postType', isScheduled ? 'eq' : 'neq', 'schedule');
const inLanguage = ({ language }: Reader): FilterField => is('language', 'inq', ['all', language]);

export function feedFilters(options: FeedFilterOptions, reader: Reader): Filters {
  const { sticky = false, baseFitlers = [], ignoreSelf, ignoreType, userId } = options;
  const shared = [...(ignoreType ? [] : [is('sticky', sticky ? 'eq' : 'neq', true)]), ...baseFitlers];
  const people = [
    ...(ignoreSelf ? [is('userRef', 'neq', userId ?? reader.userId)] : []),
    ...(userId ? [is('userRef', 'inq', [userId])] : []),
  ];
  const released = [...shared, is('validated', 'neq', false), ...people];
  const pending = [...shared, is('validated', 'eq', false), ...people];
  return [...withOwn(released, [inLanguage(reader)], options, reader), ...withOwn(pending, [], options, reader)];
}

/** What everybody else writes is there at its time and in the reader's language, the own posts always. */
function withOwn(conditions: FilterField[], ofOthers: FilterField[], options: FeedFilterOptions, { userId }: Reader): Filters {
  const due = is('startDate', 'lte', options.currentDate ?? SessionPlaceholder.sessionDateNow);
  return [
    [...conditions, ...ofOthers, scheduledCondition(false)],
    [...conditions, ...ofOthers, scheduledCondition(true), due, is('userRef', 'neq', userId)],
    ...(options.ignoreSelf ? [] : [[...conditions, is('userRef', 'eq', userId)]]),
  ];
}

/** Posts that the user is asked to read: released, due, and of others. With `readSubQuery` only those that are left. */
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

/** The user's own posts whose day is still to come. */
export const scheduledFilters = (
  { currentDate = SessionPlaceholder.sessionDateNow, sticky, ignoreType }: FeedFilterOptions,
  reader: Reader,
): Filters => [
  [
    ...(ignoreType ? [] : [is('sticky', sticky ? 'eq' : 'neq', true)]),
    ...[scheduledCondition(true), is('userRef', 'eq', reader.userId), is('startDate', 'gte', currentDate)],
  ],
];

/** What waits for a release, as the lists show it. */
export const pendingFilters = (reader: Reader, currentDate?: string): Filters =>
  feedFilters({ currentDate, ignoreType: true }, reader).slice(3);
