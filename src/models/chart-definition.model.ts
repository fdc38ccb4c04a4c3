import type { PipelineStage } from '@contract/wire';
import type { DateInput } from '@design-system/foundation/helpers/dates';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { chartTypeList } from '@design-system/foundation/helpers/shared-tables';
import { Field, Model, Searchable } from './decorators';
import type { Filters } from './filters';
import { Entity } from './shared/entity';
import type { DateGrouping, KpiFormValues } from './shared/kpi-form-values';
import { choice } from './shared/pickers';
import { query } from './shared/relations';

const { text, textarea, checkbox, missionfield } = FormFieldType;
// prettier-ignore
const timescales = [
  'last7days', 'last30days', 'last90days', 'last365days', 'lastweek', 'lastmonth', 'lastquarter', '6months', 'lastyear',
];

const isChart = '(isNullOrEmpty(getAttributeValue("showAs")) == 1 or showAs == "chart")';
/** A custom chart brings its own query. */
const isCounted = 'collectionName != "custom"';
const isByDate = `groupByDate == 1 and ${isCounted}`;

/** A chart that is edited on its own. Those on dashboards have the same members. */
@Model({ className: 'ChartDefinition', collectionName: 'chartdefinitions', ...query() })
export class ChartDefinition extends Entity {
  @Field('ChartDefinition', {
    ...choice('missions', 'missiondatas', 'custom'),
    title: 'QUERYON',
    required: true,
    clearable: false,
    autoselect: true,
  })
  collectionName?: string;

  /** The form and those of its fields whose answers are counted. */
  @Field('ChartDefinition', {
    type: missionfield,
    title: 'CAMPAIGN',
    required: true,
    condition: 'collectionName == "missiondatas"',
  })
  missionfields?: { selectedDescription?: { _id: string; title?: string }; fields?: { name: string }[] };

  @Searchable('ChartDefinition')
  @Field('ChartDefinition', { type: text, required: true })
  title?: string;

  @Searchable('ChartDefinition')
  @Field('ChartDefinition', { type: textarea })
  description?: string;

  @Field('ChartDefinition', choice('chart', 'grid', 'map', 'micro', 'calendar', 'carousel', 'chartio'))
  showAs?: string;

  @Field('ChartDefinition', { ...choice(...chartTypeList), clearable: false, condition: isChart })
  type?: string;

  @Field('ChartDefinition', {
    ...choice('palette0', 'palette1', 'palette2', 'palette3'),
    clearable: false,
    autoselect: true,
    condition: isChart,
  })
  palette?: string;

  @Field('ChartDefinition', { type: checkbox, condition: isCounted })
  groupByDate?: boolean;

  @Field('ChartDefinition', { ...choice(...timescales), condition: isByDate })
  timescale?: string;

  @Field('ChartDefinition', {
    ...choice('hour', 'day', 'week', 'month', 'year'),
    title: 'GROUPBY',
    clearable: false,
    condition: isByDate,
  })
  customDateGrouping?: DateGrouping | null;

  @Field('ChartDefinition', { type: checkbox, condition: isCounted })
  groupByTag?: boolean;

  @Field('ChartDefinition', { type: checkbox, condition: isCounted })
  groupByCampaign?: boolean;

  @Field('ChartDefinition', { type: checkbox })
  showLegend?: boolean;

  @Field('ChartDefinition', { type: checkbox })
  showValues?: boolean;

  @Field('ChartDefinition', { type: checkbox })
  colorByPoint?: boolean;

  @Field('ChartDefinition', { ...choice('normal', 'percent'), clearable: true })
  stacked?: string | null;

  /** The whole chart as JSON, for those who know how. */
  @Searchable('ChartDefinition')
  @Field('ChartDefinition', { type: textarea })
  custom?: string;

  // What it counts

  /** It names a kind of figure, whose form gave the values; else it says itself what is read. */
  kpi?: boolean;
  kpiType?: string;
  kpiFormValues?: KpiFormValues;
  filters?: Filters;
  /** Stored as JSON. */
  aggregateOptions?: PipelineStage[] | string;
  /** Rows that are there already. */
  data?: unknown[];
  dateField?: string;
  endDate?: DateInput;
  /** Next to this year's, the same of the year before. */
  showPreviousYear?: boolean;

  // How it looks

  /** Beside the title. */
  extraIcones?: { icon: string; color: string; text: string }[];

  /** A configuration that is ready to be shown. */
  chartConfig?: object;
  /** Of each series or category, by its name. */
  colors?: Record<string, string>;
  /** Which series the reader has hidden. */
  chartLegendState?: Record<string, boolean>;
  legendValue?: string;
  /** Of its only series. */
  legendName?: string;
  legendAlign?: 'left' | 'center' | 'right';
  legendVerticalAlign?: 'top' | 'middle' | 'bottom';
  legendWidth?: number;
  showLabelsY?: boolean;
  maxY?: number;
  unit?: string;
  /** Labels say how much has changed since the point before. */
  showDelta?: boolean;
  showDataLabelPercentage?: boolean;
  pieInnerSize?: number | string;
  pointPadding?: number;
  numberPrecision?: number;
  /** Below a single figure. */
  microInfo?: string;
  /** The keys of its rows are moments, not times of the reader's clock. */
  disableLocalTimeZone?: boolean;

  // How the reader has set up its table

  gridState?: object[] | null;
  gridFilters?: object | null;
  gridColumnOrder?: string[] | null;
  gridPivotMode?: boolean | null;
}
