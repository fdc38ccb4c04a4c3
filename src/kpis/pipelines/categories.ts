/** Groups records by what they belong to, such as a store, a type of stores, a region or a campaign. */
import type { PipelineStage } from '@contract/wire';
import type { KpiFormValues } from '../kpi-type';
import { lookUpRecord } from './with-archive';

/** How the name of a category is found. */
interface Category {
  /** The field of the counted record that refers to the category. */
  ref: string;
  lookUp?: (ref: string) => PipelineStage[];
  name: unknown;
}

const FOUND = 'found';
const lookUpIn = (from: string) => (ref: string) => lookUpRecord(from, ref, FOUND);
const nameIn = (ref: string, from: string, field = 'title'): Category => ({
  ref,
  lookUp: lookUpIn(from),
  name: `$${FOUND}.${field}`,
});

function categoryOf(values: KpiFormValues): Category | undefined {
  const level = Math.max(values.levelSlider ?? 1, 1);
  switch (values.groupBy) {
    case 'LOCATIONTYPE':
      return nameIn('locationTypeRef', 'locationtypes', 'name');
    case 'LOCATION':
      return nameIn('locationRef', 'locations');
    case 'CAMPAIGN':
      return nameIn('descriptionRef', 'missiondescription');
    case 'MISSIONTITLE':
      return { ref: 'title', name: '$_id.ref' };
    case 'LOCATIONTAGS': {
      const { tags = [] } = (values[`tagGroup${level}`] ?? {}) as { tags?: string[] };
      const own = { $filter: { input: { $ifNull: [`$${FOUND}.tags`, []] }, as: 'tag', cond: { $in: ['$$tag', tags] } } };
      return { ref: 'locationRef', lookUp: lookUpIn('locations'), name: { $arrayElemAt: [own, 0] } };
    }
    case 'HIERARCHY':
      return {
        ref: 'locationRef',
        lookUp: (localField) => [{ $lookup: { from: 'hierarchy', localField, foreignField: 'locationRef', as: FOUND } }],
        name: `$${FOUND}.level${level}`,
      };
    default:
      return undefined;
  }
}

/** The text key of the category for records that belong to nothing. */
export const OTHERS = 'OTHER1';

/**
 * Counts the records by their `status` within their category, as { _id: category, serie: status, value, keys }. Without a
 * category, the key is the status itself. With a `figure`, the value is not the count, but what the `accumulator` makes of
 * that expression, such as the average.
 */
export function groupedByCategory(
  values: KpiFormValues,
  status: unknown = '$status',
  figure?: unknown,
  accumulator = 'avg',
): PipelineStage[] {
  const category = categoryOf(values);
  const sums = figure === undefined ? { value: { $sum: 1 } } : { total: { $sum: figure }, count: { $sum: 1 } };
  const ofFigure = { sum: '$total', count: '$count' }[accumulator] ?? { $divide: ['$total', '$count'] };
  const value = figure === undefined ? 1 : ofFigure;
  const byName = { $sort: { _id: 1 } };
  if (!category) {
    return [{ $group: { _id: status, ...sums, keys: { $addToSet: '$_id' } } }, { $project: { value, keys: 1 } }, byName];
  }
  const { ref, lookUp, name } = category;
  const again = Object.fromEntries(Object.keys(sums).map((sum) => [sum, { $sum: `$${sum}` }]));
  const kept = Object.fromEntries(Object.keys(sums).map((sum) => [sum, 1]));
  // Records are grouped by reference first, so that each name is looked up only once.
  return [
    { $group: { _id: { ref: `$${ref}`, status }, ...sums, keys: { $addToSet: '$_id' } } },
    ...(lookUp ? [...lookUp('_id.ref'), { $unwind: { path: `$${FOUND}`, preserveNullAndEmptyArrays: true } }] : []),
    { $project: { category: { $ifNull: [name, OTHERS] }, status: '$_id.status', ...kept, keys: 1 } },
    { $group: { _id: { category: '$category', status: '$status' }, ...again, keys: { $push: '$keys' } } },
    { $project: { _id: '$_id.category', serie: '$_id.status', value, keys: 1 } },
    byName,
  ];
}
