/** What the views of all work of one kind show: how much of it is done, and of what there is most. */
import { OUTSIDE_VIEW_PATHS } from '@contract/outside-views';
import type { EntityBase, Where } from '@contract/wire';
import type { Backend, Caller } from '../backend';
import { displayNameOf } from '../missions/mission-rights';
import type { Bar } from './course-figures';

interface Kind {
  title: string;
  collectionName: 'missions' | 'memos' | 'feeds' | 'waitlistZuvexaVisits';
  where?: Where;
  isDone?(record: EntityBase): boolean;
  /** By this the records are counted. */
  by: 'title' | 'userRef' | 'locationRef';
}

/** More than these would not be read. */
const BARS = 12;

const work = (title: string, type: string): Kind => ({
  title,
  collectionName: 'missions',
  where: { type },
  isDone: ({ status }) => status === 'finished',
  by: 'title',
});

const KINDS: Partial<Record<string, Kind>> = {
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
    where: { callType: 'videocall' },
    by: 'locationRef',
  },
};

const kindOf = (path: string): Kind | undefined => {
  const [view = '', query] = path.split('?');
  // With a campaign or a course in its address a view is about that alone.
  return /\b(campaign|plan)_id=/.test(query ?? '') ? undefined : KINDS[view];
};

/** The views of the tenant's own have their name from their address: "PollsAnalysis" is read as "Polls Analysis". */
export const titleOfView = (path: string): string =>
  kindOf(path)?.title ??
  path
    .split('?')[0]!
    .split('/')
    .pop()!
    .replace(/[_-]+|(?<=[a-z])(?=[A-Z])/g, ' ');

/** The missions of the kind that a view is about; the stores that have done most of them stand below its bars. */
export const missionsOfKind = (path: string): Where | undefined => {
  const kind = kindOf(path);
  return kind?.collectionName === 'missions' ? kind.where : undefined;
};

export function workFigures({ database, records }: Backend, caller: Caller, path: string): Bar[] | undefined {
  const kind = kindOf(path);
  if (!kind) return undefined;
  const { collectionName, where, isDone, by } = kind;
  const all = records.find(caller, collectionName, { where, limit: 0 });
  if (!isDone) {
    const nameOf = (id: string): string =>
      by === 'userRef' ? displayNameOf(database, id) : String(records.get(caller, 'locations', id)?.['title'] ?? '');
    return mostOf(all, by).map(([id, count]) => [nameOf(id), count]);
  }
  const done = all.filter((record) => isDone(record));
  return [['Completed', done.length], ['Open', all.length - done.length], ...mostOf(done, by)];
}

export function mostOf(records: readonly EntityBase[], name: string, atMost = BARS): Bar[] {
  const counts = new Map<string, number>();
  for (const { [name]: value } of records) if (typeof value === 'string') counts.set(value, (counts.get(value) ?? 0) + 1);
  return [...counts].sort((one, other) => other[1] - one[1]).slice(0, atMost);
}
