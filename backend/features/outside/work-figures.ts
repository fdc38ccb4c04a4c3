/** The figures for views of all work of one kind: how much of it is done, and what there is most of. */
import { OUTSIDE_VIEW_PATHS } from '@contract/outside-views';
import type { EntityBase, Where } from '@contract/wire';
import { RECORD_STATES, type RecordState } from '@helpers/record-states';
import type { Backend, Caller } from '../../backend';
import { whereTest } from '../../query/where';
import { censusOf, isCounted, readable } from '../../records/census';
import { reading } from '../../records/matches';
import { readTest } from '../../rights/rights';
import type { Work } from '../../work/turns';
import { displayNameOf } from '../missions/mission-rights';
import type { Bar } from './course-figures';
import { campaignOf } from './todo-figures';

interface Kind {
  title: string;
  collectionName: 'missions' | 'memos' | 'feeds' | 'waitlistZuvexaVisits' | 'broadcasts';
  where?: Where;
  isDone?(record: EntityBase): boolean;
  /** The field by which the records are counted. */
  by: 'title' | 'userRef' | 'locationRef';
  /** How much a record counts; 1 without this function. */
  weigh?(record: EntityBase): number;
}

/** The most bars in a chart: more would be unreadable. */
const BARS = 12;
const STORES = 8;

const work = (title: string, type?: string): Kind => ({
  title,
  collectionName: 'missions',
  where: { isUncounted: { neq: true }, ...(type && { type }) },
  isDone: ({ status }) => status === 'finished',
  by: 'title',
});

const inState = ({ conditions }: RecordState): Where =>
  Object.fromEntries(conditions.map(([field, operator, values]) => [field, { [operator]: values }]));

const KINDS: Partial<Record<string, Kind>> = {
  // The details of the home page: for administrators, and for all others.
  'ProductAnalyticsv2/Operate': work('All missions'),
  'homepage_analytics/homepage_analytics': work('All missions'),
  [OUTSIDE_VIEW_PATHS.campaigns]: work('Campaigns', 'mission'),
  [OUTSIDE_VIEW_PATHS.requests]: work('Requests', 'service'),
  [OUTSIDE_VIEW_PATHS.todos]: work('To-do lists', 'todo'),
  [OUTSIDE_VIEW_PATHS.polls]: work('Polls', 'poll'),
  [OUTSIDE_VIEW_PATHS.tasks]: { title: 'Tasks', collectionName: 'memos', isDone: ({ done }) => done === true, by: 'title' },
  [OUTSIDE_VIEW_PATHS.engagement]: { title: 'Posts', collectionName: 'feeds', by: 'userRef' },
  'Waitlist/VirtualQueuing': { title: 'Customer queue', collectionName: 'waitlistZuvexaVisits', by: 'locationRef' },
  'Waitlist/VirtualShopping': {
    title: 'Live shopping',
    collectionName: 'waitlistZuvexaVisits',
    where: { callType: 'videocall', ...inState(RECORD_STATES.visit.COMPLETE) },
    by: 'locationRef',
  },
  'Waitlist/LiveShopping': {
    title: 'Who has watched live shopping',
    collectionName: 'broadcasts',
    where: { liveshoppingRef: { exists: true } },
    by: 'title',
    // Whoever filmed it may have watched it, too.
    weigh: ({ watchersRef, userRef }) => ((watchersRef ?? []) as string[]).filter((id) => id !== userRef).length,
  },
};

const kindOf = (path: string): Kind | undefined => {
  const [view = '', query] = path.split('?');
  // When its address names a campaign or a course, a view is about that alone.
  return OF_ONE.test(query ?? '') ? undefined : KINDS[view];
};
const OF_ONE = /\b(campaign|plan)_id=/;

/** Whether there are figures for this view. */
export const isKnownView = (path: string): boolean => kindOf(path) !== undefined || OF_ONE.test(path.split('?')[1] ?? '');

/** Whether a record counts in a view, which may be about some people only: those with one of the tags, in one of the groups. */
function chosenOf({ accounts, database }: Backend, { tenantId }: Caller, path: string): (record: EntityBase) => boolean {
  const [tags, groups] = ['tag', 'group_id'].map((name) => {
    const [, list = ''] = new RegExp(`(?:^|&)${name}=([^&]+)`).exec(path.split('?')[1] ?? '') ?? [];
    return list.split(',').flatMap((entry) => (entry ? decodeURIComponent(entry) : []));
  }) as [string[], string[]];
  if (!tags.length && !groups.length) return () => true;
  const members = groups.length ? new Set(accounts.usersOfGroups(tenantId, groups)) : undefined;
  const isChosen = ({ _id, tags: own }: EntityBase): boolean =>
    members?.has(_id) !== false && (!tags.length || tags.some((tag) => (own as string[] | undefined)?.includes(tag)));
  const people = new Set(database.collection('user').all(tenantId).filter(isChosen).map(({ _id }) => _id)); // prettier-ignore
  return ({ ownerRef, userRef, creatorRef }) => people.has(String(ownerRef ?? userRef ?? creatorRef));
}

/** What the views of a course and of a to-do list are called, by the last part of their address. */
const OF_ONE_TITLES: Partial<Record<string, string>> = {
  course_kpi_bar: 'How far people are',
  course_details: 'Lessons that each has finished',
  LessonAnalytics: 'How many have passed each lesson',
  QuestionAnalytics: 'How many have answered each question',
  todo_analytics: 'What is done',
};

/** The title of a view. Views of the tenant's own are named after their address: "PollsAnalysis" becomes "Polls Analysis". */
export function titleOfView(path: string): string {
  const name = path.split('?')[0]!.split('/').pop()!;
  return kindOf(path)?.title ?? OF_ONE_TITLES[name] ?? name.replace(/[_-]+|(?<=[a-z])(?=[A-Z])/g, ' ');
}

export interface Figures {
  bars: Bar[];
  /** The stores that have done most of it, where that is asked. */
  stores: Bar[];
}

/** The figures of all work of one kind, or of the missions of one campaign; nothing for other views. */
export function* workFigures(backend: Backend, caller: Caller, path: string): Work<Figures | undefined> {
  const { database, records } = backend;
  const campaign = campaignOf(path);
  const kind = kindOf(path) ?? (campaign === undefined ? undefined : work(''));
  if (!kind) return undefined;
  const { collectionName, where, isDone, by, weigh = () => 1 } = kind;
  const isChosen = chosenOf(backend, caller, path);
  let [done, open] = [0, 0];
  const [most, stores] = [new Map<string, number>(), new Map<string, number>()];
  const take = (record: EntityBase, count: number): void => {
    if (!isChosen(record)) return;
    if (isDone?.(record) === false) return void (open += count);
    done += count;
    for (const [counts, name] of [
      [most, by],
      [stores, 'locationRef'],
    ] as const) {
      const value = record[name];
      if (typeof value === 'string') counts.set(value, (counts.get(value) ?? 0) + count);
    }
  };
  if (isCounted(collectionName)) {
    const fits = whereTest(where);
    const kinds = yield* censusOf(database, collectionName).kinds(caller.tenantId, campaign);
    for (const { record, count } of yield* readable(kinds, readTest(database, caller, collectionName))) {
      if (fits(record)) take(record, count);
      yield;
    }
  } else {
    yield* reading([database, caller, collectionName, { where }], (some) =>
      some.forEach((record) => take(record, weigh(record))),
    );
  }
  const nameOf = (id: string): string => {
    if (by === 'userRef') return displayNameOf(database, id);
    return by === 'title' ? id : String(records.get(caller, 'locations', id)?.['title'] ?? '');
  };
  const named = mostOf(most, BARS).map(([id, count]): Bar => [nameOf(id), count]);
  return {
    bars: isDone ? [['Completed', done], ['Open', open], ...named] : named,
    stores: collectionName === 'missions' ? mostOf(stores, STORES) : [],
  };
}

const mostOf = (counts: ReadonlyMap<string, number>, atMost: number): Bar[] =>
  [...counts].sort((one, other) => other[1] - one[1] || (one[0] < other[0] ? -1 : 1)).slice(0, atMost);
