/** Adds to people how much they write, like and read in the news. */
import type { PipelineStage } from '@contract/wire';
import type { SortModel } from '@core/data/broker-options';

interface Stat {
  /** The key of the title. */
  title: string;
  name: string;
  from: string;
  action?: string;
}

export const STATS: readonly Stat[] = [
  { title: 'FEEDS', name: 'feedsCount', from: 'feeds' },
  { title: 'VIEWCOMMENTS', name: 'commentsCount', from: 'feedsComments' },
  { title: 'LIKESHEADER', name: 'likesCount', from: 'activity', action: 'like' },
  { title: 'VIEWS', name: 'viewsCount', from: 'activity', action: 'view' },
];

const counted = ({ name, from, action }: Stat): PipelineStage[] => {
  const isOf = { $expr: { $eq: ['$userRef', '$$userId'] } };
  const pipeline = [
    { $match: action ? { ...isOf, entityName: 'feeds', action } : isOf },
    { $group: { _id: null, count: { $sum: 1 } } },
  ];
  return [
    { $lookup: { from, let: { userId: '$_id' }, pipeline, as: name } },
    { $unwind: { path: `$${name}`, preserveNullAndEmptyArrays: true } },
    { $addFields: { [name]: { $ifNull: [`$${name}.count`, 0] } } },
  ];
};

/** Only the figure by which the list is sorted is counted for all people; the others only for those on the page. */
export const usersWithStats = (sortedBy: string | undefined, onColumn?: () => void) => {
  let before: string | undefined;
  return (skip: number, limit: number, sortModel?: SortModel | null): PipelineStage[] => {
    // When the user sorts by a column afterwards, that order replaces the first one.
    const asked = JSON.stringify(sortModel);
    before ??= asked;
    if (sortedBy && before !== asked) onColumn?.();
    const first = STATS.filter(({ name }) => name === sortedBy && before === asked);
    const sorts = (sortModel ?? []).flatMap((entry): [string, 1 | -1][] =>
      typeof entry === 'string' ? [] : [[entry.colId, entry.sort === 'asc' ? 1 : -1]],
    );
    const order = first.length ? { [first[0].name]: -1, _id: 1 } : { ...Object.fromEntries(sorts), _id: 1 };
    return [
      ...first.flatMap(counted),
      { $sort: order },
      ...(skip > 0 ? [{ $skip: skip }] : []),
      ...(limit > 0 ? [{ $limit: limit }] : []),
      ...STATS.filter((stat) => !first.includes(stat)).flatMap(counted),
      { $addFields: { stats: Object.fromEntries(STATS.map(({ name }) => [name, `$${name}`])) } },
      { $lookup: { from: 'aclRole', localField: 'aclRoleRef', foreignField: '_id', as: 'aclRole' } },
      { $unwind: { path: '$aclRole', preserveNullAndEmptyArrays: true } },
      { $lookup: { from: 'locations', localField: 'locationRef', foreignField: '_id', as: 'location' } },
      { $unwind: { path: '$location', preserveNullAndEmptyArrays: true } },
    ];
  };
};
