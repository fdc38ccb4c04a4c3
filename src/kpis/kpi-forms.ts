/**
 * The forms of all kinds of figures: one table holds the fields, another says which of them a kind has. They come with the
 * editor, since whoever only reads charts needs none.
 */
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '@models/form-field';
import { ModelRegistry } from '@models';
import { Field } from '@models/decorators';
import { choice, tagPicker } from '@models/shared/pickers';
import { getChartTypes } from './kpi-catalogue';

const { text, textarea, number, checkbox, autocomplete, filterdate, missionfield } = FormFieldType;

type Rules = Partial<FormField>;
const setup = { tab: 'SETUP', tabIndex: 1 };
const filter = { ...setup, section: 'FILTERS' };
const look = { tab: 'APPEARANCE', tabIndex: 2 };

const level = (title: string, condition: string): Rules => ({
  ...{ ...setup, type: autocomplete, collectionName: 'tagGroups', icon: 'tag', title, placeholder: 'SELECTTAGGROUP', condition },
});

/** Campaigns that are named, or those that bear a tag. */
const either =
  (other: string) =>
  (value: unknown, data: Record<string, unknown>): void => {
    if (Array.isArray(value) && value.length) data[other] = null;
  };

const FIELDS: Record<string, Rules> = {
  title: { ...setup, type: text, required: true },
  campaigns: {
    ...{ ...setup, type: autocomplete, collectionName: 'missiondescriptions', multiple: true },
    ...{ header: 'CHARTSELECTDATA', title: 'GRAPHMISSIONDESCRIPTIONS', queryFields: ['title', '_id', 'scoring', 'icon'] },
    onChange: either('campaignTags'),
  },
  campaignTags: {
    ...{ ...setup, ...tagPicker('missiondescriptions'), allowCustomTag: false, title: 'GRAPHCAMPAIGNTAGS' },
    onChange: either('campaigns'),
  },
  missionfields: { ...setup, type: missionfield, header: 'CHARTSELECTDATA', title: 'GRAPHFIELD', required: true },
  photofields: {
    ...{ ...setup, name: 'missionfields', type: missionfield, title: 'GRAPHFIELD', header: 'CHARTSELECTDATA', required: true },
    ...{ multiple: true, fieldFilter: (field: FormField) => ModelRegistry.isPhotoOrMultiPhotosField(field) },
  },
  accumulator: { ...setup, title: 'ACCUMULATOR', ...choice('avg', 'sum', 'count') },
  groupByAnswer: {
    ...{ ...setup, name: 'groupBy', title: 'GROUPBY', icon: 'sort-up' },
    ...choice('GLOBAL', 'DATE', 'LOCATIONTYPE', 'LOCATION', 'LOCATIONTAGS', 'HIERARCHY'),
  },
  duedatefield: {
    ...{ ...setup, type: missionfield, header: 'CHARTSELECTDATA', title: 'DUEDATE', required: true },
    fieldFilter: (field: FormField) => ModelRegistry.isDateTimeField(field),
  },
  marginDays: { ...setup, type: number, title: 'MARGINDAYS' },
  paymentType: { ...setup, type: text, title: 'PAYMENTTYPE' },
  groupBy: {
    ...{ ...setup, title: 'GROUPBY', icon: 'sort-up' },
    ...choice('LOCATIONTYPE', 'LOCATION', 'LOCATIONTAGS', 'HIERARCHY', 'GLOBAL', 'CAMPAIGN', 'MISSIONTITLE'),
  },
  groupByMoment: { ...setup, name: 'groupBy', title: 'GROUPBY', icon: 'sort-up', ...choice('GLOBAL', 'CAMPAIGN') },
  tagGroup1: level('LEVEL1', 'groupBy == "LOCATIONTAGS"'),
  tagGroup2: level('LEVEL2', 'groupBy == "LOCATIONTAGS" and length("tagGroup1._id") > 0'),
  tagGroup3: level('LEVEL3', 'groupBy == "LOCATIONTAGS" and length("tagGroup2._id") > 0'),
  customDates: { ...setup, type: filterdate, title: 'DATES', placeholder: 'SELECTDATES' },
  customDateGrouping: { ...setup, title: 'DATEGROUPBY', ...choice('hour', 'day', 'week', 'month', 'year') },
  locationTags: { ...filter, ...tagPicker('locations'), allowCustomTag: false, title: 'LOCATIONTAGS' },
  userTags: { ...filter, ...tagPicker('user'), allowCustomTag: false, title: 'TAGSOFPEOPLE' },
  ...Object.fromEntries(
    [
      ...['validatedOnly', 'ignoreRejected', 'showValidationStatus', 'useReasonKey', 'useCreationDate', 'countStoreOnlyOnce'],
      ...['showCumulate'],
    ].map((name) => [name, { ...filter, type: checkbox, title: `KPI${name.toUpperCase()}` }]),
  ),
  description: { ...look, type: textarea },
  showAs: { ...look, title: 'SHOWAS', clearable: false, ...choice('chart', 'grid') },
  stacked: { ...look, title: 'STACKED', ...choice('normal', 'percent') },
  ...Object.fromEntries(
    ['showValues', 'showLegend', 'locked', 'lockedDate'].map((name) => [
      name,
      { ...look, type: checkbox, title: `KPI${name.toUpperCase()}` },
    ]),
  ),
};

const LOOK = ['description', 'showAs', 'chartType', 'stacked', 'showValues', 'showLegend', 'locked', 'lockedDate'];
const OF_CAMPAIGNS = ['title', 'campaigns', 'campaignTags'];
const LEVELS = ['groupBy', 'tagGroup1', 'tagGroup2', 'tagGroup3', 'customDates'];
const TAGS = ['locationTags', 'userTags'];
const counted = (...filters: string[]): string[] => [...OF_CAMPAIGNS, ...LEVELS, ...TAGS, ...filters, 'useCreationDate', ...LOOK];
const overTime = (...filters: string[]): string[] => [
  ...[...OF_CAMPAIGNS, 'groupByMoment', 'customDates', 'customDateGrouping', ...TAGS, ...filters, ...LOOK],
];

export interface KpiKind {
  icon: string;
  fields: string[];
}

/** Those that somebody may put on a dashboard. Each has a title and a description under its name in capitals. */
export const KPIS: Record<string, KpiKind> = {
  CampaignsProgressKpi: {
    icon: 'stats',
    fields: counted('validatedOnly', 'ignoreRejected', 'showValidationStatus', 'useReasonKey'),
  },
  CampaignsValidationProgressKpi: { icon: 'stats', fields: counted() },
  CampaignsConformityProgressKpi: { icon: 'stats', fields: counted('useReasonKey') },
  CampaignsConformityRelativeProgressKpi: { icon: 'stats', fields: counted() },
  CampaignsAuditProgressKpi: { icon: 'audit', fields: counted('validatedOnly', 'ignoreRejected') },
  CampaignsDurationKpi: { icon: 'ongoing', fields: counted('validatedOnly', 'ignoreRejected') },
  CampaignsTransformationRateKpi: {
    icon: 'ongoing',
    fields: ['title', 'duedatefield', 'marginDays', ...LEVELS, ...TAGS, 'validatedOnly', 'ignoreRejected', ...LOOK],
  },
  CampaignsActivePOSKpi: { icon: 'stats', fields: counted() },
  CampaignsActiveValidationPOSKpi: { icon: 'stats', fields: counted() },
  CampaignsTemporalProgressKpi: { icon: 'chart', fields: overTime('validatedOnly', 'ignoreRejected', 'showCumulate') },
  CampaignsTemporalValidationKpi: { icon: 'chart', fields: overTime('validatedOnly', 'showCumulate') },
  CampaignsTemporalLearningCurveKpi: { icon: 'chart', fields: overTime().filter((name) => name !== 'chartType') },
  CampaignsTemporalPOSKpi: { icon: 'chart', fields: overTime('countStoreOnlyOnce', 'showCumulate') },
  CampaignsTemporalValidationPOSKpi: { icon: 'chart', fields: overTime('showCumulate') },
  CampaignsTemporalUserKpi: { icon: 'chart', fields: overTime('showCumulate') },
  MissionDatasKpi: {
    icon: 'analysis',
    fields: [
      ...['title', 'missionfields', 'accumulator', 'groupByAnswer', 'tagGroup1', 'tagGroup2', 'tagGroup3'],
      ...['customDates', 'customDateGrouping', ...TAGS, ...LOOK],
    ],
  },
  MissionPhotosKpi: { icon: 'photo-library', fields: ['title', 'photofields', 'customDates', 'locationTags', 'description'] },
  PaymentsTemporalKpi: { icon: 'chart', fields: ['title', 'paymentType', 'customDates', 'customDateGrouping', ...LOOK] },
};

/** What narrows all charts of a dashboard. */
export const FILTER_FORM = 'KpiGenericFilter';
const FILTER = ['campaigns', 'campaignTags', 'locationTags', 'dates', 'groupBy', 'tagGroup1', 'tagGroup2', 'tagGroup3'];
for (const name of FILTER) {
  const {
    tab: _tab,
    tabIndex: _index,
    header: _header,
    section: _section,
    ...rules
  } = FIELDS[name === 'dates' ? 'customDates' : name];
  Field(FILTER_FORM, rules)({}, name);
}

export const formOf = (kpiType: string): string => `${kpiType}Form`;

// Each form is a model, as those of records are.
for (const [kpiType, { fields }] of Object.entries(KPIS)) {
  const chartType: Rules = { ...look, title: 'GRAPHCHARTTYPE', ...choice(...getChartTypes(kpiType)) };
  for (const name of fields) {
    const rules = name === 'chartType' ? chartType : FIELDS[name];
    Field(formOf(kpiType), rules)({}, rules.name ?? name);
  }
}
