/** Queries for product batches that are due today: those of an aisle, and the counts for all aisles. */
import type { PipelineStage } from '@contract/wire';
import { type Days, type Delay, type DueReason, type Shelf, daysOf, dueReasons, dueReasonsIn } from '@helpers/batch-rules';
import { addToDate, endOfUnit, startOfUnit } from '@helpers/dates';
import { type FilterField, type Filters, is } from '@models/filters';

const DAY = 86_400_000;
/** The most days that a delay can have. */
const LONGEST = 400;

/** The end of the day that is so many days from today. */
const endOfDay = (days: number): string => (endOfUnit(addToDate(new Date(), 'day', days), 'day') as Date).toISOString();

/** Filters for the batches of an aisle that are due today. `shared` are conditions that hold for all of them, such as the aisle. */
export const dueFilters = (aisle: Shelf, isMarkdownFixed: boolean, shared: FilterField[]): Filters =>
  dueReasonsIn(aisle, isMarkdownFixed).map(({ field, after, until, isOpen, isOutOfStock }) => [
    ...shared,
    ...(until ? [is(field, 'lte', endOfDay(daysOf(until, aisle)))] : [is(field, 'eq', null)]),
    ...(after ? [is(field, 'gt', endOfDay(daysOf(after, aisle)))] : []),
    ...(isOpen ? [is('archived', 'neq', true)] : []),
    ...(isOutOfStock === undefined ? [] : [is('isOutOfStock', isOutOfStock ? 'eq' : 'neq', true)]),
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

/**
 * Days have 23 or 25 hours when the clocks change. Each entry says by how many milliseconds midnights from that day on
 * differ from whole days after today's midnight.
 */
function clockShifts(): { from: number; shift: number }[] {
  const today = new Date();
  const midnightIn = (days: number): number => new Date(today.getFullYear(), today.getMonth(), today.getDate() + days).getTime();
  const start = midnightIn(0);
  const shifts: { from: number; shift: number }[] = [];
  for (let from = -LONGEST; from <= LONGEST; from++) {
    const shift = midnightIn(from) - start - from * DAY;
    if (shift !== shifts[0]?.shift) shifts.unshift({ from, shift });
  }
  return shifts;
}

/** One row for each aisle. The delays are read from the aisle's own fields. */
export function activityPipeline(isMarkdownFixed: boolean, skip: number, limit: number): PipelineStage[] {
  const today = (startOfUnit(new Date(), 'day') as Date).toISOString();
  const delayOf = (delay: Delay) => ({ $ifNull: [`$${delay}`, 0] });
  const shifts = clockShifts();
  /** The end of a day, as the first moment of the next one. */
  const endOf = ({ delay, isBack, plus = 0 }: Days) => {
    const days = { $add: [delay ? { $multiply: [delayOf(delay), isBack ? -1 : 1] } : 0, plus + 1] };
    const branches = shifts.map(({ from, shift }) => ({ case: { $gte: [days, from] }, then: shift }));
    return {
      $add: [{ $dateFromString: { dateString: today } }, { $multiply: [days, DAY] }, { $switch: { branches, default: 0 } }],
    };
  };
  const bounds = new Map<string, object>();
  const boundOf = (days: Days): string => {
    const name = `end${bounds.size}`;
    bounds.set(name, endOf(days));
    return `$${name}`;
  };
  const holds = ({ with: needed, isOpen, isOutOfStock, field, after, until }: DueReason) => {
    const date = `$batch.${field}`;
    return {
      $and: [
        ...(isOpen ? [{ $ne: ['$batch.archived', true] }] : []),
        ...(isOutOfStock === undefined ? [] : [{ [isOutOfStock ? '$eq' : '$ne']: ['$batch.isOutOfStock', true] }]),
        ...(needed ? [{ $gt: [delayOf(needed), 0] }] : []),
        ...(until ? [{ $gt: [date, null] }, { $lt: [date, boundOf(until)] }] : [{ $not: [{ $gt: [date, null] }] }]),
        ...(after ? [{ $gte: [date, boundOf(after)] }] : []),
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
        latest: { $max: [endOf({ delay: 'withdrawalDelay' }), endOf({ delay: 'markdownDelay' })] },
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
