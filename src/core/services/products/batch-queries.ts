/** Queries for product batches that are due today: those of an aisle, and the counts for all aisles. */
import type { PipelineStage } from '@contract/wire';
import { chosenDay } from '@core/data/chosen-days';
import { type Days, type Delay, type DueReason, type Shelf, daysOf, dueReasons, dueReasonsIn } from '@helpers/batch-rules';
import { addToDate, currentTimeZone, endOfUnit, formatDate, startOfUnit } from '@helpers/dates';
import { type FilterField, type Filters, is } from '@models/filters';

const DAY = 86_400_000;

const dayIn = (days: number): string => formatDate(addToDate(new Date(), 'day', days), 'YYYY-MM-DD');
/** The end of the day that is so many days from today. */
const endOfDay = (days: number): string => (endOfUnit(addToDate(new Date(), 'day', days), 'day') as Date).toISOString();

/** The date on a product is a day that somebody has chosen; all others are moments. */
function within({ field, after, until }: DueReason, aisle: Shelf): FilterField[] {
  if (!until) return [is(field, 'eq', null)];
  const [first, last] = [after && daysOf(after, aisle) + 1, daysOf(until, aisle)];
  if (field === 'date') return [is(field, 'days', [first === undefined ? null : dayIn(first), dayIn(last)])];
  return [is(field, 'lte', endOfDay(last)), ...(first === undefined ? [] : [is(field, 'gt', endOfDay(first - 1))])];
}

/** Filters for the batches of an aisle that are due today. `shared` are conditions that hold for all of them, such as the aisle. */
export const dueFilters = (aisle: Shelf, isMarkdownFixed: boolean, shared: FilterField[]): Filters =>
  dueReasonsIn(aisle, isMarkdownFixed).map((reason) => [
    ...shared,
    ...within(reason, aisle),
    ...(reason.isOpen ? [is('archived', 'neq', true)] : []),
    ...(reason.isOutOfStock === undefined ? [] : [is('isOutOfStock', reason.isOutOfStock ? 'eq' : 'neq', true)]),
  ]);

/** The work of a day in an aisle: all batches, those that are done, and what is to be done with the others. */
export interface AisleActivity {
  _id: string;
  title?: string;
  total: number;
  treated: number;
  withdrawal: number;
  markdown: number;
  outOfStock: number;
}

/** One row for each aisle. The delays are read from the aisle's own fields. */
export function activityPipeline(isMarkdownFixed: boolean, skip: number, limit: number): PipelineStage[] {
  const today = (startOfUnit(new Date(), 'day') as Date).toISOString();
  const delayOf = (delay: Delay) => ({ $ifNull: [`$${delay}`, 0] });
  // Days are compared as texts, and counted in UTC: elsewhere they have 23 or 25 hours when the clocks change.
  const dayAfter = (days: unknown) => ({ $add: [{ $toDate: dayIn(0) }, { $multiply: [days, DAY] }] });
  const bounds = new Map<string, object>();
  const boundOf = ({ delay, isBack, plus = 0 }: Days): string => {
    const name = `end${bounds.size}`;
    const days = { $add: [delay ? { $multiply: [delayOf(delay), isBack ? -1 : 1] } : 0, plus] };
    bounds.set(name, { $dateToString: { date: dayAfter(days), format: '%Y-%m-%d' } });
    return `$${name}`;
  };
  const holds = ({ with: needed, isOpen, isOutOfStock, field, after, until }: DueReason) => {
    const date = `$batch.${field}`;
    const day = field === 'date' ? chosenDay(date) : { $dateToString: { date, format: '%Y-%m-%d', timezone: currentTimeZone() } };
    return {
      $and: [
        ...(isOpen ? [{ $ne: ['$batch.archived', true] }] : []),
        ...(isOutOfStock === undefined ? [] : [{ [isOutOfStock ? '$eq' : '$ne']: ['$batch.isOutOfStock', true] }]),
        ...(needed ? [{ $gt: [delayOf(needed), 0] }] : []),
        ...(until ? [{ $gt: [date, null] }, { $lte: [day, boundOf(until)] }] : [{ $not: [{ $gt: [date, null] }] }]),
        ...(after ? [{ $gt: [day, boundOf(after)] }] : []),
      ],
    };
  };
  const reasons = dueReasons(isMarkdownFixed).map((reason) => ({ name: reason.name, holds: holds(reason) }));
  const countOf = (name: string) => ({ $sum: { $cond: [{ $eq: ['$reason', name] }, 1, 0] } });
  const isOfToday = {
    $or: [{ $ne: ['$archived', true] }, { $gte: ['$treatedDate', { $dateFromString: { dateString: today } }] }],
  };
  const mayBeDue = { $or: [{ $lt: ['$date', '$$latest'] }, { $eq: ['$isOutOfStock', true] }, { $eq: ['$archived', true] }] };
  return [
    // Most batches can't be due, so they are left out before the others are examined.
    {
      $addFields: {
        ...Object.fromEntries(bounds),
        // Time zones differ, so this is later than the latest day that can be due anywhere.
        latest: dayAfter({ $add: [{ $max: [delayOf('withdrawalDelay'), delayOf('markdownDelay')] }, 2] }),
      },
    },
    {
      $lookup: {
        from: 'productbatch',
        let: { aisle: '$_id', latest: '$latest' },
        as: 'batch',
        pipeline: [
          {
            $match: {
              // The same as `isOfToday` in plain words, so that the backend need not look at the batches of former years.
              $or: [{ archived: { $ne: true } }, { treatedDate: { $gte: today } }],
              $expr: { $and: [{ $eq: ['$aisleRef', '$$aisle'] }, isOfToday] },
            },
          },
          { $match: { $expr: mayBeDue } },
        ],
      },
    },
    { $unwind: { path: '$batch', preserveNullAndEmptyArrays: true } },
    {
      $addFields: {
        reason: {
          $switch: {
            branches: [
              { case: { $not: [{ $gt: ['$batch', null] }] }, then: null },
              // A batch that was treated today counts as done, even if it is due for another reason.
              ...[...reasons]
                .sort((one, other) => Number(other.name === 'treated') - Number(one.name === 'treated'))
                .map(({ name, holds: condition }) => ({ case: condition, then: name })),
            ],
            default: null,
          },
        },
      },
    },
    {
      $group: {
        _id: { _id: '$_id', title: '$title' },
        total: { $sum: { $cond: [{ $gt: ['$reason', null] }, 1, 0] } },
        ...Object.fromEntries(['treated', 'withdrawal', 'markdown', 'outOfStock'].map((name) => [name, countOf(name)])),
      },
    },
    { $project: { _id: '$_id._id', title: '$_id.title', total: 1, treated: 1, withdrawal: 1, markdown: 1, outOfStock: 1 } },
    { $sort: { title: 1 } },
    ...(skip > 0 ? [{ $skip: skip }] : []),
    ...(limit > 0 ? [{ $limit: limit }] : []),
  ];
}
