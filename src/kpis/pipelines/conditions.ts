/** Which records count: of which campaigns, stores and people, and from when. */
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { type FilterField, type Filters, is } from '@models/filters';
import type { KpiFormValues } from '../kpi-type';
import { type DateBounds, getDates } from './date-buckets';

/** A mission has one of these, or none, until it is finished. */
const UNFINISHED = ['booked', 'archived', 'scheduled', null];

/** Records that belong to one which bears one of the tags. */
const taggedBy = (collectionName: string, field: string, tags?: readonly string[] | null): FilterField[] =>
  tags?.length
    ? [
        {
          ...is('tags', 'inq', tags),
          collectionName,
          type: FormFieldType.autocomplete,
          subQuery: { field, values: '_id' },
        },
      ]
    : [];

const idOf = (record: { _id: string } | string): string => (typeof record === 'string' ? record : record._id);

export interface DateRules {
  /** "finishedDate" when absent. */
  dateField?: string;
  /** Whether records without the date count as well, whatever the time. */
  withUndated?: boolean;
  /** The date of records without the other one. */
  elseField?: string;
  isPreviousYear?: boolean;
  /** Answers name their campaign and their author otherwise than missions. */
  campaignRef?: string;
  userRef?: string;
}

/** The conditions on missions. Campaigns that are named win over those that bear a tag. */
export function missionFilters(values: KpiFormValues, rules: DateRules = {}): Filters {
  const { campaigns, campaignTags, missionType, locations, locationTags, userTags } = values;
  const { campaignRef = 'descriptionRef', userRef = 'ownerRef' } = rules;
  const own = [
    ...(campaigns?.length ? [is(campaignRef, 'inq', campaigns.map(idOf))] : []),
    ...(missionType ? [is('type', 'inq', [missionType])] : []),
    ...(locations?.length ? [is('locationRef', 'inq', locations.map(idOf))] : []),
  ];
  // A condition on other records holds for all groups: it stands once.
  const related = [
    ...taggedBy('missiondescriptions', campaignRef, campaigns?.length ? [] : campaignTags),
    ...taggedBy('locations', 'locationRef', locationTags),
    ...taggedBy('user', userRef, userTags),
  ];
  const [first, ...others] = withDates([own], getDates(values, rules.isPreviousYear), rules);
  return [[...first, ...related], ...others];
}

/** Adds the time to filters of one group; records without a date that count all the same make a second one. */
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
  const undated = dateField === 'finishedDate' ? is('status', 'inq', UNFINISHED) : is(dateField, 'exists', false);
  return [[...group, ...within], ...(withUndated && dateField !== '_ect' ? [[...group, undated]] : [])];
}
