/** What is due on the shelf today, as the backend is asked for it: the batches of an aisle, and the counters of all aisles. */
import type { PipelineStage } from '@contract/wire';
import {
  type Days,
  type Delay,
  type DueReason,
  type Shelf,
  daysOf,
  dueReasons,
  dueReasonsIn,
} from '@design-system/foundation/helpers/batch-rules';
import { addToDate, endOfUnit, startOfUnit } from '@design-system/foundation/helpers/dates';
import { type FilterField, type Filters, is } from '@models/filters';

const DAY = 86_400_000;
/** In days: delays are shorter. */
const LONGEST = 400;

/** The last moment of the day that lies so many days from today. */
const endOfDay = (days: number): string => (endOfUnit(addToDate(new Date(), 'day', days), 'day') as Date).toISOString();

/** `shared` holds for all of them, such as the aisle. */
export const dueFilters = (aisle: Shelf, isMarkdownFixed: boolean, shared: FilterField[]): Filters =>
  dueReasonsIn(aisle, isMarkdownFixed).map(({ field, after, until, isOpen, isOutOfStock }) => [
    ...shared,
    ...(until ? [is(field, 'lte', endOfDay(daysOf(until, aisle)))] : [is(field, 'eq', null)]),
    ...(after ? [is(field, 'gt', endOfDay(daysOf(after, aisle)))] : []),
    ...(isOpen ? [is('archived', 'neq', true)] : []),
    ...(isOutOfStock === undefined ? [] : [is('isOutOfStock', isOutOfStock ? 'eq' : 'neq', true)]),
  ]);

/** The day's work of an aisle: all of it, what is done, and what the rest asks for. */
export interface AisleActivity {
  _id: string;
  title?: string;
  total: number;
  treated: number;
  withdrawal: number;
  markdown: number;
  outOfStock: number;
}

/** By how much the midnights from some day on lie off whole days from that of today: a day has 23 or 25 hours when clocks change. */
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

/** A row for each aisle. Here the delays are fields of the aisle. */
export function activityPipeline(isMarkdownFixed: boolean, skip: number, limit: number): PipelineStage[] {
  const today = (startOfUnit(new Date(), 'day') as Date).toISOString();
  const delayOf = (delay: Delay) => ({ $ifNull: [`$${delay}`, 0] });
  const shifts = clockShifts();
  /** The first moment of the day behind. */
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
    // Few of all batches can be due: the others are left out before anything is said of them.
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
          { $match: { $expr: { $and: [{ $eq: ['$aisleRef', '$$aisle'] }, isOfToday] } } },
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
              // What was treated today is done, whatever else holds.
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
