/** Statistics about missions: the progress of campaigns, the contents of an inbox, and which people or stores need attention. */
import type { EntityBase, PipelineStage } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import { dateRangeFromPreset } from '@helpers/date-filters';
import { addToDate, endOfUnit, subtractFromDate } from '@helpers/dates';
import { type FilterField, type Filters, is, oneOf } from '@models/filters';
import { type Observable, map } from 'rxjs';

/**
 * Builds database aggregations over missions and recorded working times, and turns most of their
 * rows into figures for display. Small helpers yield 1 or 0 per record, so that a later $group can
 * count states and verdicts by summing them. Most functions run their query through the broker
 * they are given and return an observable. The follow-up function instead returns filters, a
 * pipeline builder and row handling, which the caller runs page by page. Nothing is shared between
 * calls, but names must agree between steps: a field that is summed has to be projected under the
 * same name before.
 */
type Broker = Pick<BrokerService, 'aggregateQuery'>;
type Counts = Partial<Record<'booked' | 'finished' | 'archived' | 'scheduled' | 'validated' | 'rejected' | 'count', number>>;

export interface CampaignProgressRow extends EntityBase {
  count: number;
  finished: number;
  /**
   * The last finishing date, or "0" if no mission of the campaign has one.
   */
  latest: string | Date;
  /** The share of validated missions among all, from 0 to 1. */
  percentage: number;
  overlay: { title: string };
  stats: { color: string; title: string; value: number }[];
}

interface GroupRow extends Counts {
  _id: string;
  latest?: string | Date;
  /**
   * Null if no mission in the group has a numeric progress, as $avg then has nothing to average.
   */
  progress?: number | null;
  foreign: EntityBase;
}

const STATES = ['booked', 'finished', 'archived', 'scheduled'] as const;
const when = (condition: object): object => ({ $cond: [condition, 1, 0] });
const equals = (field: string, value: unknown): object => ({ $eq: [`$${field}`, value] });
const isState = (state: string): object => when(equals('status', state));
/**
 * A mission without a verdict equals neither true nor false, so it adds to neither of the two
 * counts.
 */
const judged = (verdict: boolean): object => when(equals('validated', verdict));
const sumsOf = (names: readonly string[]): object => Object.fromEntries(names.map((name) => [name, { $sum: `$${name}` }]));
/**
 * Expects rows whose `_id` is already the reference to the other record, so it has to come after
 * the grouping. The $unwind also turns the list from $lookup into a single object.
 */
const joined = (from: string, as: string): PipelineStage[] => [
  { $lookup: { from, localField: '_id', foreignField: '_id', as } },
  // Leaves out rows whose record was deleted.
  { $unwind: `$${as}` },
];
/**
 * Returns new groups and leaves the caller's filters unchanged. Without filters there is still one
 * empty group, to which a caller can append its own conditions.
 */
const without = (field: string, filters: Filters = [[]]): Filters =>
  filters.map((group) => group.filter((condition) => condition.field !== field));
/**
 * Verdicts are also counted on missions with another status than "finished", so the difference can
 * drop below zero. With 3 finished, 3 validated and 1 rejected, it would be -1 and becomes 0.
 */
const toValidate = ({ finished = 0, validated = 0, rejected = 0 }: Counts): number =>
  Math.max(0, finished - validated - rejected);

/** Adds states, such as "tobevalidated" and "available", as conditions to the first group. */
export function addStatesToFilter(filters: Filters, states: readonly string[]): void {
  const verdicts: Record<string, unknown> = { tobevalidated: 'undefined', validated: true, rejected: false };
  const statuses: Record<string, string[]> = {
    finished: ['finished'],
    booked: ['booked'],
    available: ['undefined', 'scheduled'],
  };
  const validated = states.filter((state) => state in verdicts).map((state) => verdicts[state]);
  // Asking for a verdict implies the status "finished". For "tobevalidated" and "finished", that
  // status therefore appears twice and is reduced to one by the Set below. Unknown states add
  // nothing.
  const status = [...(validated.length ? ['finished'] : []), ...states.flatMap((state) => statuses[state] ?? [])];
  const among = (field: string, values: unknown[]): FilterField[] =>
    values.length ? [{ ...oneOf(field, [...new Set(values)]), handleUndefined: true }] : [];
  // Changes the given filters in place. If they have no group at all, nothing is added.
  filters[0]?.push(...among('validated', validated), ...among('status', status));
}

export function getCampaignsProgress(broker: Broker, type?: string): Observable<CampaignProgressRow[]> {
  const counters = ['booked', 'finished', 'validated', 'rejected'];
  const aggregateOptions: PipelineStage[] = [
    ...(type ? [{ $match: { type } }] : []),
    {
      $project: {
        descriptionRef: 1,
        finishedDate: 1,
        booked: isState('booked'),
        finished: isState('finished'),
        validated: judged(true),
        rejected: judged(false),
      },
    },
    { $group: { _id: '$descriptionRef', ...sumsOf(counters), latest: { $max: '$finishedDate' }, count: { $sum: 1 } } },
    ...joined('missiondescription', 'campaign'),
  ];
  type Row = Counts & { latest?: string | Date; campaign: EntityBase };
  return broker.aggregateQuery<Row>({ collectionName: 'missions', aggregateOptions }).pipe(
    map((rows) =>
      (rows ?? []).map((row): CampaignProgressRow => {
        // The percentage below divides by all missions, not just the finished ones: 4 missions
        // with 2 finished and 1 validated give 0.25. The follow-up rows divide by the finished
        // ones and would give 0.5.
        const { count = 0, finished = 0, validated = 0, rejected = 0, latest, campaign } = row;
        const { _id, title, archived, icon, type: ofType, background } = campaign;
        return {
          _id,
          title,
          archived,
          icon,
          type: ofType,
          background,
          count,
          finished,
          latest: latest ?? '0',
          percentage: count ? validated / count : 0,
          overlay: { title: 'VIEWMISSIONS' },
          stats: [
            { color: 'app-color', title: 'VALIDATED', value: validated },
            { color: 'danger', title: 'UNVALIDATED', value: rejected },
            { color: 'stable', title: 'TOBEVALIDATED', value: toValidate(row) },
          ],
        };
      }),
    ),
  );
}

/** Counts the missions that match the filters, but ignores the filters' conditions on states. */
function countAll(broker: Broker, filters: Filters, stages: PipelineStage[], names: readonly string[]): Observable<Counts> {
  // The constant `_id` puts all missions into a single row. "count" is left out of the sums
  // because it counts records rather than adding up a projected field. The last stage keeps only
  // the requested names, so "count" reaches the caller only if it was asked for.
  const aggregateOptions = [
    ...stages,
    { $group: { _id: '1', ...sumsOf(names.filter((name) => name !== 'count')), count: { $sum: 1 } } },
    { $project: Object.fromEntries(names.map((name) => [name, 1])) },
  ];
  const excludedFields = ['status', 'validated'];
  return broker
    .aggregateQuery<Counts & { _id?: string }>({ collectionName: 'missions', filters, excludedFields, aggregateOptions })
    .pipe(
      map((rows) => {
        // If nothing matches, there is no row and the result is an empty object, so callers must
        // treat missing counts as zero.
        const { _id, ...counts } = rows?.[0] ?? {};
        return counts;
      }),
    );
}

export function getInboxMissionStats(broker: Broker, filters: Filters): Observable<Counts> {
  // Here a verdict counts only on finished missions, unlike in the campaign progress.
  const finished = (verdict: boolean) => when({ $and: [equals('validated', verdict), equals('status', 'finished')] });
  const states = Object.fromEntries(STATES.map((state) => [state, isState(state)]));
  const stages = [{ $project: { ...states, validated: finished(true), rejected: finished(false) } }];
  return countAll(broker, filters, stages, [...STATES, 'validated', 'rejected', 'count']);
}

/** Counts the missions that were finished in the last week, or in another unit of time up to now. */
export function getInboxMissionTimeStats(broker: Broker, filters?: Filters, unit = 'week'): Observable<Counts> {
  const now = new Date();
  const since = addToDate(now, unit, -1).toISOString();
  const within = [is('finishedDate', 'gte', since), is('finishedDate', 'lte', now.toISOString())];
  // The period replaces conditions on the finishing date that the filters already had. It goes
  // into each group, because groups are alternatives and one without it would let in missions from
  // any time.
  const groups = without('finishedDate', filters).map((group) => [...group, ...within]);
  // The status has to be matched in the pipeline, as conditions on it in the filters are ignored
  // by `countAll`. $literal is needed because a plain 1 in $project would mean "keep the field"
  // instead of the number.
  const stages = [
    { $match: { status: 'finished' } },
    { $project: { finished: { $literal: 1 }, validated: judged(true), rejected: judged(false) } },
  ];
  return countAll(broker, groups, stages, ['finished', 'validated', 'rejected']);
}

const FOLLOWED: Record<string, [key: string, from: string] | undefined> = {
  campaign: ['$descriptionRef', 'missiondescription'],
  location: ['$locationRef', 'locations'],
  todo: ['$locationRef', 'locations'],
};

export interface FollowUpOptions {
  filters: Filters;
  options(skip: number, limit: number): PipelineStage[];
  transform(page: { data?: unknown }): { data: EntityBase[] };
  getMax(current: number, rows?: readonly { count?: number }[] | null): number;
}

/** Missions by campaign, store or person, sorted by their number, and read page by page. */
export function getFollowUpOptions(period: string, groupBy: string, order: string, filters?: Filters): FollowUpOptions {
  // Any other grouping than those listed goes by person.
  const [key, from] = FOLLOWED[groupBy] ?? ['$ownerRef', 'user'];
  const isTodo = groupBy === 'todo';
  const direction = order === 'desc' ? -1 : 1;
  const counters = ['booked', 'finished', 'archived', 'validated', 'rejected'];
  // For "all", both ends stay undefined and no condition on the date is added.
  const [start, end] = period === 'all' ? [] : dateRangeFromPreset(period);
  const within = start ? [is('finishedDate', 'gte', start), is('finishedDate', 'lte', end)] : [];
  return {
    filters: without('finishedDate', filters).map((group) => [...group, ...within]),
    // Sorting and paging come before the lookup, so only the records of one page are joined. A
    // page can therefore have fewer rows than its limit when records no longer exist. A limit of 0
    // adds no stage and returns all rows, as $limit accepts only positive numbers.
    options: (skip, limit) => [
      ...(isTodo ? [{ $match: { type: 'todo' } }] : []),
      {
        $project: {
          _id: key,
          progress: '$progress.value',
          finishedDate: 1,
          validated: judged(true),
          rejected: judged(false),
          ...Object.fromEntries(['booked', 'finished', 'archived'].map((state) => [state, isState(state)])),
        },
      },
      {
        $group: {
          _id: '$_id',
          ...sumsOf(counters),
          latest: { $max: '$finishedDate' },
          count: { $sum: 1 },
          progress: { $avg: '$progress' },
        },
      },
      { $sort: { count: direction, latest: direction } },
      ...(skip > 0 ? [{ $skip: skip }] : []),
      ...(limit > 0 ? [{ $limit: limit }] : []),
      ...joined(from, 'foreign'),
    ],
    transform: (page) => {
      const rows = Array.isArray(page.data) ? (page.data as GroupRow[]) : [];
      // The joined record is spread first, so that the figures of the group win over fields of the
      // same name.
      const data = rows.map(({ foreign, ...row }) => {
        const { _id, latest, count = 0, finished = 0, validated = 0 } = row;
        const stats = isTodo ? todoChips(row) : missionChips(row);
        return { ...foreign, _id, latest, count, percentage: finished ? validated / finished : 0, stats };
      });
      // Updates the page object itself, so its other properties survive.
      return Object.assign(page, { data });
    },
    // Carries the largest count from page to page: 12 so far and rows with 9 and 15 give 15.
    // Missing rows leave it as it is.
    getMax: (current, rows) => Math.max(current, ...(rows ?? []).map(({ count = 0 }) => count)),
  };
}

/**
 * Whatever is not finished counts as pending, including archived missions: 5 with 2 finished leave
 * 3.
 */
const todoChips = ({ progress, finished = 0, count = 0 }: Omit<GroupRow, 'foreign'>) => [
  { color: 'app-color', tooltip: 'progress', value: Math.round(progress ?? 0), percentage: true },
  { color: 'black', tooltip: 'finished', value: finished },
  { color: 'warning', tooltip: 'pending', value: count - finished },
];
const missionChips = (row: Counts) => [
  { color: 'app-color', tooltip: 'validated', value: row.validated ?? 0 },
  { color: 'danger', tooltip: 'unvalidated', value: row.rejected ?? 0 },
  { color: 'stable', tooltip: 'tobevalidated', value: toValidate(row) },
];

/** The working time that somebody has recorded in the last days. */
export function getTimesheetOverview(
  broker: Broker,
  userId: string,
  days = 7,
): Observable<{ _id: string; total: number; count: number }[]> {
  // Counts back from the end of today, so that today is one of the days. With 7 days on the 10th,
  // the period starts as the 3rd ends and covers the 4th to the 10th.
  const start = subtractFromDate(endOfUnit(new Date(), 'day') ?? new Date(), 'day', days).toISOString();
  // Yields one row for the person, or none if nothing was recorded in the period.
  return broker.aggregateQuery({
    collectionName: 'timesheets',
    filters: [[is('ownerRef', 'inq', [userId]), is('timer.startDate', 'gte', start)]],
    aggregateOptions: [
      { $project: { ownerRef: 1, diff: '$timer.diff' } },
      { $group: { _id: '$ownerRef', total: { $sum: '$diff' }, count: { $sum: 1 } } },
    ],
  });
}
