/**
 * The forms for all kinds of figures: one table contains the fields, and another one says which of them each kind has.
 * They load with the editor, as they are not necessary for reading charts.
 */
import { isOneOf } from '@helpers/conditions/field-kinds';
import { FormFieldType as T } from '@helpers/field-types';
import { notBattleFilter } from '@core/services/learning/plan-filters';
import type { FormField } from '@models/form-field';
import { ModelRegistry } from '@models';
import { addField } from '@models/decorators';
import { type Filters, is } from '@models/filters';
import { type Pages, type RenderedForm, fieldOfFirstPage } from '@models/shared/form-hooks';
import { aislePicker, choice, groupPicker, storePicker, tagPicker } from '@models/shared/pickers';
import { RoleCondition } from '@models/shared/role-conditions';
import { getChartTypes } from './kpi-catalogue';
import { LEARNING_KPIS } from './types/learning';

const { text, textarea, number, checkbox, autocomplete, filterdate, missionfield, datasetfield, information } = T;

/**
 * Rules are partial because they are put together by spreading: what is written after a spread
 * replaces what came with it. The name is usually left out too, and then the key in the table
 * serves as the name.
 */
type Rules = Partial<FormField>;
const setup = { tab: 'SETUP', tabIndex: 1 };
/**
 * The filters stay in the first tab, under a heading of their own. `includeTags` and `includeData`
 * spread this as well, but set `section` afterwards and so end up under `COLUMNS`.
 */
const filter = { ...setup, section: 'FILTERS' };
const look = { tab: 'APPEARANCE', tabIndex: 2 };

/**
 * Without a condition, the level does not depend on another field. The table of missions uses it
 * that way, while charts pass a condition on `groupBy` and on the level before.
 */
const level = (title: string, condition?: string): Rules => ({
  ...setup,
  type: autocomplete,
  collectionName: 'tagGroups',
  icon: 'tag',
  title,
  placeholder: 'SELECTTAGGROUP',
  condition,
});
/**
 * These numbers are used twice: they make the entries `level1` to `level5` in `FIELDS`, and they
 * list the same keys for `CampaignsPivotTableKpi`. Both have to come from the same list, as a key
 * without an entry fails when the forms are registered.
 */
const LEVELS_OF_TABLE = [1, 2, 3, 4, 5];
/** Only administrators can choose what is shown from outside. For everybody else, these fields are hidden and keep their values. */
const byAdministrators: Rules = { condition: RoleCondition.isAdmin, deleteOnHidden: false };

/** A chart has either chosen campaigns or tags of campaigns. Filling in one field clears the other. */
const either =
  (other: string) =>
  (value: unknown, data: Record<string, unknown>): void => {
    // Only a filled list clears the other field. Emptying a field gives null or an empty list, and
    // then the other one keeps its choice.
    if (Array.isArray(value) && value.length) data[other] = null;
  };

/** The campaign to which the chosen question or score belongs. */
const chosenIn = (value: unknown): { _id?: string } | undefined =>
  (value as { selectedDescription?: { _id?: string } } | null | undefined)?.selectedDescription;

/** Two answers can only be compared within the same campaign. So if the user changes the campaign of one, the other gets the same. */
const ofSameCampaign =
  (other: string) =>
  (value: unknown, data: Record<string, unknown>): void => {
    // Nothing happens while no campaign is chosen, so clearing one answer does not touch the
    // other.
    const campaign = chosenIn(value);
    // If x moves from campaign A to C while y still has a question of A, y becomes campaign C with
    // no question, because the old question does not belong to C. If y already has C, its question
    // is kept. The comparison also means that running the handler of the other field on the new
    // value would change nothing more, so the two can't overwrite each other in turns.
    if (campaign && campaign._id !== chosenIn(data[other])?._id) data[other] = { selectedDescription: campaign, fields: null };
  };
/**
 * The two axes need figures, so just numbers and formulas are offered here. This is narrower than
 * `isCounted`, which also lets through answers that can merely be counted.
 */
const isNumber = ({ type }: FormField): boolean => type === T.number || type === T.formula;
/**
 * `other` is the name of the field for the second answer, as it is stored in the data of the form.
 * `xfield` and `yfield` name each other, so the rule works in both directions.
 */
const answer = (title: string, other: string): Rules => ({
  ...setup,
  type: missionfield,
  header: 'CHARTSELECTDATA',
  title,
  required: true,
  fieldFilter: isNumber,
  onChange: ofSameCampaign(other),
});
/** These fields ask no question or, like photos, have answers that can't be counted. */
const isNotCounted = isOneOf(
  ...[T.information, T.image, T.videoplayer, T.link, T.document, T.podcast, T.wiki, T.textsequence, T.imagecollection],
  ...[T.reveal, T.scratch, T.photo, T.multiphotos, T.video, T.audio, T.signature],
);
/**
 * This is a list of exceptions: a type that is not named above passes. A new type of field is
 * therefore offered for charts until it is added to the list.
 */
const isCounted = (field: FormField): boolean => !isNotCounted(field);
/**
 * Unlike `campaigns`, these fields name no collection, and no choices are given here either.
 * `isLocal` marks them as such, as it does for `category`.
 */
const members = (title: string): Rules => ({
  ...setup,
  type: autocomplete,
  multiple: true,
  isLocal: true,
  required: true,
  title,
});

/** A chart is about a question or about a score. Choosing one clears the other. */
const instead =
  (other: string) =>
  (value: unknown, data: Record<string, unknown>): void => {
    // This works together with the `required` rules of `answerfields` and `missionscores`: each is
    // required as long as the other has no campaign. Choosing a score empties the question, which
    // is then no longer required. An emptied field leaves the other alone, as otherwise clearing
    // one would lose both.
    if (chosenIn(value)) data[other] = null;
  };

/** Each store has aisles of its own. */
export const aislesOf = (store: unknown): Filters => [[is('locationRef', 'inq', [store ?? null])]];
/**
 * Runs when the store of a chart changes. It narrows the choice of aisles to that store, forgets
 * the aisles chosen before and has the field drawn again.
 */
function offerAisles(store: unknown, data: Record<string, unknown>, _field: FormField, pages: Pages, form: RenderedForm): void {
  const aisles = fieldOfFirstPage(pages, 'aisleIds');
  // `ProductBatchDailyKpi` and `ProductBatchTimeSpentTemporalKpi` have a store but no aisles in
  // their forms, so there is nothing to narrow there.
  if (!aisles) return;
  // The filters are written into the field of the opened form, as they depend on a value that is
  // not known when the forms are registered. Without a store, `aislesOf` looks for null instead of
  // leaving out the filter, which would offer the aisles of all stores.
  aisles.filters = aislesOf(store);
  // The ids chosen so far belong to the store before. If they stayed, the chart would ask for
  // aisles that its store doesn't have.
  data['aisleIds'] = null;
  // This comes last, so that the field is drawn with the new filters and without the old choice.
  form.forceFieldUpdate(aisles);
}

/**
 * The keys are used by the lists of fields below. The form stores a value under `name` if the
 * rules have one, and otherwise under the key. So several entries can be variants of one stored
 * field: `groupBy`, `groupByAnswer` and `groupByMoment` all write `groupBy`, but offer different
 * choices. A form should list only one variant of each. `chartType` is missing here because its
 * choices depend on the kind; it is made where the forms are registered.
 */
const FIELDS: Record<string, Rules> = {
  title: { ...setup, type: text, required: true },
  campaigns: {
    ...setup,
    type: autocomplete,
    collectionName: 'missiondescriptions',
    multiple: true,
    header: 'CHARTSELECTDATA',
    title: 'GRAPHMISSIONDESCRIPTIONS',
    queryFields: ['title', '_id', 'type', 'scoring', 'icon'],
    onChange: either('campaignTags'),
  },
  /** Only campaigns whose missions are judged. For others, nobody knows how good the missions were. */
  judgedCampaigns: {
    ...setup,
    name: 'campaigns',
    type: autocomplete,
    collectionName: 'missiondescriptions',
    multiple: true,
    header: 'CHARTSELECTDATA',
    title: 'GRAPHMISSIONDESCRIPTIONS',
    queryFields: ['title', '_id', 'scoring', 'icon'],
    filters: [
      [
        { field: 'archived', operator: { _id: 'neq' }, value: true },
        { field: 'withoutValidation', operator: { _id: 'neq' }, value: true },
      ],
    ],
    hiddenFields: ['archived', 'withoutValidation'],
    onChange: either('campaignTags'),
  },
  campaignTags: {
    ...setup,
    ...tagPicker('missiondescriptions'),
    forceDisableCustomTags: true,
    title: 'GRAPHCAMPAIGNTAGS',
    onChange: either('campaigns'),
  },
  missionfields: { ...setup, type: missionfield, header: 'CHARTSELECTDATA', title: 'GRAPHFIELD', required: true },
  answerfields: {
    ...setup,
    name: 'missionfields',
    type: missionfield,
    header: 'CHARTSELECTDATA',
    title: 'GRAPHFIELD',
    fieldFilter: isCounted,
    required: 'length("missionscores.selectedDescription._id") < 1',
    onChange: instead('missionscores'),
  },
  missionscores: {
    ...setup,
    type: missionfield,
    isOfScores: true,
    title: 'GRAPHSCORE',
    required: 'length("missionfields.selectedDescription._id") < 1',
    onChange: instead('missionfields'),
  },
  xfield: answer('GRAPHXFIELD', 'yfield'),
  yfield: answer('GRAPHYFIELD', 'xfield'),
  compared: { ...setup, name: 'yfield', title: 'GRAPHCOMPAREDWITH', clearable: false, ...choice('SCORE', 'CONFORMITY') },
  datasetfields: {
    ...setup,
    type: datasetfield,
    header: 'CHARTSELECTDATA',
    title: 'GRAPHDATASETFIELD',
    required: true,
    fieldFilter: isCounted,
  },
  groupByDate: { ...setup, type: checkbox, title: 'KPIGROUPBYDATE' },
  measures: { ...members('GRAPHMEASURES'), header: 'CHARTSELECTDATA' },
  dimensions: members('GRAPHDIMENSIONS'),
  dashboardId: { ...setup, type: text, title: 'VIEWADDRESS', required: true, ...byAdministrators },
  provider: { ...setup, title: 'VIEWPROVIDER', required: true, ...choice('Tableau', 'Url'), ...byAdministrators },
  status: { ...filter, title: 'STATUS', ...choice('available', 'booked', 'scheduled', 'finished', 'archived'), multiple: true },
  ...Object.fromEntries(LEVELS_OF_TABLE.map((at) => [`level${at}`, { ...level(`LEVEL${at}`), name: `tagGroup${at}` }])),
  ...Object.fromEntries(
    ['includeTags', 'includeData'].map((name) => [
      name,
      { ...filter, section: 'COLUMNS', type: checkbox, title: `KPI${name.toUpperCase()}` },
    ]),
  ),
  /** One of the figures that the tenant keeps about its stores. The editor adds the choices. */
  category: { ...setup, type: autocomplete, isLocal: true, idOnly: true, clearable: false, required: true, title: 'GRAPHFIGURE' },
  locationRef: { ...setup, ...storePicker, idOnly: true, required: true, title: 'LOCATION', onChange: offerAisles },
  aisleIds: { ...setup, ...aislePicker, idOnly: true, multiple: true, title: 'AISLES' },
  dueStatus: { ...setup, name: 'status', title: 'STATUS', clearable: false, ...choice('all', 'markdown', 'withdrawal') },
  ...Object.fromEntries(
    ['useRatio', 'useGlobalTotal'].map((name) => [name, { ...setup, type: checkbox, title: `KPI${name.toUpperCase()}` }]),
  ),
  /** The teams; their courses are chosen in the next field. */
  groups: { ...setup, ...groupPicker, header: 'CHARTSELECTDATA', title: 'GROUPS', required: true },
  plans: {
    ...setup,
    type: autocomplete,
    collectionName: 'plans',
    icon: 'courses',
    title: 'COURSES',
    required: true,
    idOnly: true,
    multiple: true,
    filters: [[notBattleFilter()]],
    hiddenFields: ['type'],
  },
  about: { ...setup, name: 'description', type: textarea },
  photofields: {
    ...setup,
    name: 'missionfields',
    type: missionfield,
    title: 'GRAPHFIELD',
    header: 'CHARTSELECTDATA',
    required: true,
    multiple: true,
    // The function around the call makes sure that `ModelRegistry` is asked when a field is
    // tested, not while this table is built, and that the method keeps its `this`.
    fieldFilter: (field: FormField) => ModelRegistry.isPhotoOrMultiPhotosField(field),
  },
  accumulator: { ...setup, title: 'ACCUMULATOR', ...choice('avg', 'sum', 'count') },
  groupByAnswer: {
    ...setup,
    name: 'groupBy',
    title: 'GROUPBY',
    icon: 'sort-up',
    ...choice('GLOBAL', 'DATE', 'LOCATIONTYPE', 'LOCATION', 'LOCATIONTAGS', 'HIERARCHY'),
  },
  duedatefield: {
    ...setup,
    type: missionfield,
    header: 'CHARTSELECTDATA',
    title: 'DUEDATE',
    required: true,
    fieldFilter: (field: FormField) => ModelRegistry.isDateTimeField(field),
  },
  marginDays: { ...setup, type: number, title: 'MARGINDAYS' },
  paymentType: { ...setup, type: text, title: 'PAYMENTTYPE' },
  groupBy: {
    ...setup,
    title: 'GROUPBY',
    icon: 'sort-up',
    ...choice('LOCATIONTYPE', 'LOCATION', 'LOCATIONTAGS', 'HIERARCHY', 'GLOBAL', 'CAMPAIGN', 'MISSIONTITLE'),
  },
  regions: { ...setup, type: information, description: 'REGIONSINCHARTS', hideLabel: true, condition: 'groupBy == "HIERARCHY"' },
  groupByMoment: { ...setup, name: 'groupBy', title: 'GROUPBY', icon: 'sort-up', ...choice('GLOBAL', 'CAMPAIGN') },
  /** Required, as there would be nothing to group by without it. */
  tagGroup1: { ...level('LEVEL1', 'groupBy == "LOCATIONTAGS"'), required: true },
  tagGroup2: level('LEVEL2', 'groupBy == "LOCATIONTAGS" and length("tagGroup1._id") > 0'),
  tagGroup3: level('LEVEL3', 'groupBy == "LOCATIONTAGS" and length("tagGroup2._id") > 0'),
  customDates: { ...setup, type: filterdate, title: 'DATES', placeholder: 'SELECTDATES' },
  customDateGrouping: { ...setup, title: 'DATEGROUPBY', ...choice('hour', 'day', 'week', 'month', 'year') },
  locationTags: { ...filter, ...tagPicker('locations'), forceDisableCustomTags: true, title: 'LOCATIONTAGS' },
  userTags: { ...filter, ...tagPicker('user'), forceDisableCustomTags: true, title: 'TAGSOFPEOPLE' },
  ...Object.fromEntries(
    [
      ...['validatedOnly', 'ignoreRejected', 'showValidationStatus', 'useReasonKey', 'useCreationDate', 'countStoreOnlyOnce'],
      ...['showCumulate'],
    ].map((name) => [name, { ...filter, type: checkbox, title: `KPI${name.toUpperCase()}` }]),
  ),
  description: { ...look, type: textarea },
  showAs: { ...look, title: 'SHOWAS', clearable: false, ...choice('chart', 'grid') },
  /** Here, the days of a year can also be shown as squares. */
  showAsTime: { ...look, name: 'showAs', title: 'SHOWAS', clearable: false, ...choice('chart', 'grid', 'calendar') },
  stacked: { ...look, title: 'STACKED', ...choice('normal', 'percent') },
  ...Object.fromEntries(
    ['showValues', 'showLegend', 'locked', 'lockedDate'].map((name) => [
      name,
      { ...look, type: checkbox, title: `KPI${name.toUpperCase()}` },
    ]),
  ),
};

/**
 * The order of the names in this list, and in those below, is the order in which the fields are
 * added to a form.
 */
const LOOK = ['description', 'showAs', 'chartType', 'stacked', 'showValues', 'showLegend', 'locked', 'lockedDate'];
/**
 * There is no type to choose here, and nothing to stack: `getChartTypes` returns an empty list for
 * both kinds that use these fields.
 */
const OF_POINTS = ['description', 'showAs', 'locked', 'lockedDate'];
/**
 * The two ways to choose campaigns belong together, as the handler of each writes into the other.
 */
const OF_CAMPAIGNS = ['title', 'campaigns', 'campaignTags'];
/** For these charts, the user can't choose the type, as it depends on the data. */
const OF_BATCHES = LOOK.filter((name) => !['chartType', 'stacked'].includes(name));
/**
 * `groupBy` has to be in the same form as the others, because their conditions read it: `regions`
 * appears for `HIERARCHY`, and the tag groups for `LOCATIONTAGS`. `tagGroup2` also waits for the
 * first group and `tagGroup3` for the second. `MissionDatasKpi` lists these fields by itself, with
 * `groupByAnswer` in place of `groupBy`; its value has the same name, so the conditions still
 * hold.
 */
const LEVELS = ['groupBy', 'regions', 'tagGroup1', 'tagGroup2', 'tagGroup3', 'customDates'];
const TAGS = ['locationTags', 'userTags'];
/**
 * The filters that only some kinds have are put between the tags and `useCreationDate`. Called
 * without arguments, this gives the form that such kinds have in common.
 */
const counted = (...filters: string[]): string[] => [...OF_CAMPAIGNS, ...LEVELS, ...TAGS, ...filters, 'useCreationDate', ...LOOK];
/**
 * Only the choices differ: `showAsTime` adds the calendar, but is stored as `showAs` like the
 * other one. Swapping the name in place keeps the order of the fields.
 */
const LOOK_OF_TIME = LOOK.map((name) => (name === 'showAs' ? 'showAsTime' : name));
/**
 * Charts over time are grouped by `groupByMoment`, which offers just `GLOBAL` and `CAMPAIGN`. So
 * the tag groups and the regions, whose conditions need other values, are left out.
 */
const overTime = (...filters: string[]): string[] => [
  ...[...OF_CAMPAIGNS, 'groupByMoment', 'customDates', 'customDateGrouping', ...TAGS, ...filters, ...LOOK_OF_TIME],
];

/**
 * What the editor needs to know of a kind, apart from how its figures are counted.
 */
export interface KpiKind {
  icon: string;
  /**
   * Keys of `FIELDS`, or `chartType`. They are plain strings, so the type checker does not notice
   * a wrong one: it finds no rules, and reading their name throws as soon as this module is
   * loaded.
   */
  fields: string[];
}

/** All kinds that can be added to a dashboard. The keys for their titles and descriptions are made from their names in capitals. */
export const KPIS: Record<string, KpiKind> = {
  CampaignsProgressKpi: {
    icon: 'stats',
    fields: counted('validatedOnly', 'ignoreRejected', 'showValidationStatus', 'useReasonKey'),
  },
  CampaignsValidationProgressKpi: { icon: 'stats', fields: counted() },
  CampaignsConformityProgressKpi: {
    icon: 'stats',
    fields: counted('useReasonKey').map((name) => (name === 'campaigns' ? 'judgedCampaigns' : name)),
  },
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
      ...[
        'title',
        'answerfields',
        'missionscores',
        'accumulator',
        'groupByAnswer',
        'regions',
        'tagGroup1',
        'tagGroup2',
        'tagGroup3',
      ],
      ...['customDates', 'customDateGrouping', ...TAGS, ...LOOK],
    ],
  },
  CampaignsFreqencyPOSKpi: {
    icon: 'stats',
    fields: [...OF_CAMPAIGNS, 'customDates', ...TAGS, 'validatedOnly', 'ignoreRejected', ...LOOK],
  },
  CampaignsCorrelationPOSKpi: {
    icon: 'analysis',
    fields: [...OF_CAMPAIGNS, 'compared', 'customDates', ...TAGS, 'validatedOnly', 'ignoreRejected', ...OF_POINTS],
  },
  CampaignsCorrelationDataKpi: { icon: 'analysis', fields: ['title', 'xfield', 'yfield', 'customDates', ...TAGS, ...OF_POINTS] },
  CampaignsPivotTableKpi: {
    icon: 'table',
    fields: [
      ...[...OF_CAMPAIGNS, ...LEVELS_OF_TABLE.map((at) => `level${at}`), 'customDates', 'customDateGrouping', 'status', ...TAGS],
      ...['useCreationDate', 'includeTags', 'includeData', 'description', 'locked', 'lockedDate'],
    ],
  },
  CampaignsMapKpi: {
    icon: 'map',
    fields: [
      ...OF_CAMPAIGNS,
      'customDates',
      'status',
      ...TAGS,
      'validatedOnly',
      'useCreationDate',
      'description',
      'locked',
      'lockedDate',
    ],
  },
  DatasetKpi: {
    icon: 'database',
    fields: ['title', 'datasetfields', 'accumulator', 'groupByDate', 'customDates', 'customDateGrouping', ...LOOK],
  },
  WorkflowOpenedKpi: { icon: 'hr', fields: overTime() },
  WorkflowClosedKpi: { icon: 'hr', fields: overTime() },
  WorkflowStatusKpi: { icon: 'hr', fields: [...OF_CAMPAIGNS, 'customDates', ...TAGS, ...LOOK] },
  CubejsKpi: { icon: 'database-search', fields: ['title', 'measures', 'dimensions', ...LOOK] },
  ChartIOKpi: { icon: 'tableau', fields: ['title', 'dashboardId', 'provider', 'description'] },
  MissionPhotosKpi: { icon: 'photo-library', fields: ['title', 'photofields', 'customDates', 'locationTags', 'description'] },
  PaymentsTemporalKpi: { icon: 'chart', fields: ['title', 'paymentType', 'customDates', 'customDateGrouping', ...LOOK] },
  SalesDatasKpi: { icon: 'analysis', fields: ['title', 'category', 'accumulator', 'locationTags', ...LOOK] },
  ProductBatchTemporalKpi: {
    icon: 'analysis',
    fields: [
      'title',
      'locationRef',
      'aisleIds',
      'useRatio',
      'useGlobalTotal',
      'customDates',
      'customDateGrouping',
      ...OF_BATCHES,
    ],
  },
  ProductBatchTimeSpentTemporalKpi: {
    icon: 'analysis',
    fields: ['title', 'locationRef', 'customDates', 'customDateGrouping', ...OF_BATCHES],
  },
  ProductBatchDailyKpi: { icon: 'analysis', fields: ['title', 'locationRef', 'dueStatus', ...OF_BATCHES] },
  ...Object.fromEntries(
    Object.keys(LEARNING_KPIS).map((name) => [
      name,
      { icon: name.endsWith('REPARTITION') ? 'scale-rating' : 'chart', fields: ['title', 'about', 'groups', 'plans'] },
    ]),
  ),
};

/** The form for the filter that applies to all charts of a dashboard. */
export const FILTER_FORM = 'KpiGenericFilter';
/**
 * `groupBy` is needed for the conditions of the tag groups, and `campaigns` and `campaignTags` for
 * each other. `dates` is no key of `FIELDS`: it takes the rules of `customDates`, but is stored
 * under its own name.
 */
const FILTER = ['campaigns', 'campaignTags', 'locationTags', 'dates', 'groupBy', 'tagGroup1', 'tagGroup2', 'tagGroup3'];
// Importing this module is enough to register the filter and the forms of all kinds, as both loops
// run while it loads. They have to stay below the tables that they read.
for (const name of FILTER) {
  // Tabs, headings and sections arrange the long form of a chart and are taken out here.
  // Conditions, handlers and `required` remain, so the first tag group is still required when it
  // is shown.
  const {
    tab: _tab,
    tabIndex: _index,
    header: _header,
    section: _section,
    ...rules
  } = FIELDS[name === 'dates' ? 'customDates' : name];
  // A shorter title, as there is little room in the row above the charts.
  addField(FILTER_FORM, name, name === 'campaignTags' ? { ...rules, title: 'CAMPAIGNTAGS' } : rules);
}

/**
 * `CampaignsMapKpi` becomes `CampaignsMapKpiForm`. The forms are registered under the names made
 * here, so whoever opens one should ask this function too.
 */
export const formOf = (kpiType: string): string => `${kpiType}Form`;

// Each form is registered as a model, like the forms of records.
for (const [kpiType, { fields }] of Object.entries(KPIS)) {
  // Made anew for each kind, because the choices differ: `CampaignsTemporalPOSKpi` offers five
  // types and `MissionDatasKpi` eleven. For kinds whose list has no `chartType`, it is not used.
  const chartType: Rules = { ...look, title: 'GRAPHCHARTTYPE', ...choice(...getChartTypes(kpiType)) };
  for (const name of fields) {
    const rules = name === 'chartType' ? chartType : FIELDS[name];
    // `judgedCampaigns` is added as `campaigns`, and `showAsTime` as `showAs`. Thus the code that
    // reads the values needs to know just one name, whichever variant the form has.
    addField(formOf(kpiType), rules.name ?? name, rules);
  }
}
