/** Decides which records count: those of which campaigns, stores, people and period. */
import type { PipelineStage } from '@contract/wire';
import { FormFieldType } from '@helpers/field-types';
import { type FilterField, type Filters, is, NO_TODOS_FROM_ANSWERS, oneOf } from '@models/filters';
import type { KpiFormValues } from '../kpi-type';
import { type DateBounds, getDates } from './date-buckets';

/** The backend marks what figures leave out: answers that nobody has sent, and what was rejected and done again. */
export const COUNTED: PipelineStage = { $match: { isUncounted: { $ne: true } } };

/** The states of unfinished missions. Some have none. */
const UNFINISHED = ['booked', 'archived', 'scheduled', null];

/** Finds records by the tags of another one to which they belong, such as missions by the tags of their store. */
const taggedBy = (collectionName: string, field: string, tags?: readonly string[] | null): FilterField[] =>
  tags?.length
    ? [
        {
          ...oneOf('tags', tags),
          collectionName,
          type: FormFieldType.autocomplete,
          subQuery: { field, values: '_id', withArchived: true },
        },
      ]
    : [];

const idOf = (record: { _id: string } | string): string => (typeof record === 'string' ? record : record._id);

export interface DateRules {
  /** "finishedDate" by default. */
  dateField?: string;
  /** Whether records without this date count as well, for any period. */
  withUndated?: boolean;
  /** The date for records that have no `dateField`. */
  elseField?: string;
  isPreviousYear?: boolean;
  /** The fields for the campaign and the person. Answers have other ones than missions. */
  campaignRef?: string;
  userRef?: string;
}

/** The conditions on missions. If campaigns were chosen, the tags of campaigns are ignored. */
export function missionFilters(values: KpiFormValues, rules: DateRules = {}): Filters {
  const { campaigns, campaignTags, missionType, locations, locationTags, userTags } = values;
  const { campaignRef = 'descriptionRef', userRef = 'ownerRef' } = rules;
  const own = [
    ...(campaigns?.length ? [oneOf(campaignRef, campaigns.map(idOf))] : []),
    ...(campaigns?.length || campaignTags?.length ? [NO_TODOS_FROM_ANSWERS] : []),
    ...(missionType ? [is('type', 'inq', [missionType])] : []),
    ...(locations?.length ? [oneOf('locationRef', locations.map(idOf))] : []),
  ];
  // Conditions on other records apply to all groups, so they are only added to the first.
  const related = [
    ...taggedBy('missiondescriptions', campaignRef, campaigns?.length ? [] : campaignTags),
    ...taggedBy('locations', 'locationRef', locationTags),
    ...taggedBy('user', userRef, userTags),
  ];
  const [first, ...others] = withDates([own], getDates(values, rules.isPreviousYear), rules);
  return [[...first, ...related], ...others];
}

/** Limits a group of filters to a period. If records without a date count as well, they need a second group. */
export function withDates([group = []]: Filters, { startDate, endDate }: DateBounds, rules: DateRules = {}): Filters {
  const { dateField = 'finishedDate', withUndated = true, elseField } = rules;
  if (!startDate && !endDate) return [group];
  const isWithin = (field: string): FilterField[] => [
    ...(startDate ? [is(field, 'gte', startDate)] : []),
    ...(endDate ? [is(field, 'lt', endDate)] : []),
  ];
  const within = isWithin(dateField);
  if (elseField)
    return [
      [...group, ...within],
      [...group, is(dateField, 'inq', [null]), ...isWithin(elseField)],
    ];
  const undated = dateField === 'finishedDate' ? oneOf('status', UNFINISHED) : is(dateField, 'exists', false);
  return [[...group, ...within], ...(withUndated && dateField !== '_ect' ? [[...group, undated]] : [])];
}
