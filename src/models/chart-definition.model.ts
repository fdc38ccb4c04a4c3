import type { PipelineStage } from '@contract/wire';
import type { DateInput } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { chartTypeList } from '@helpers/shared-tables';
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
/** Custom charts have a query of their own, so these settings don't apply to them. */
const isCounted = 'collectionName != "custom"';
const isByDate = `groupByDate == 1 and ${isCounted}`;

/** A chart that is edited by itself. Charts on dashboards have the same fields. */
@Model({ className: 'ChartDefinition', collectionName: 'chartdefinitions', ...query() })
export class ChartDefinition extends Entity {
  @Field({
    ...choice('missions', 'missiondatas', 'custom'),
    title: 'QUERYON',
    required: true,
    clearable: false,
    autoselect: true,
  })
  collectionName?: string;

  /** The form whose answers are counted, and the fields that are counted. */
  @Field({
    type: missionfield,
    title: 'CAMPAIGN',
    required: true,
    condition: 'collectionName == "missiondatas"',
  })
  missionfields?: { selectedDescription?: { _id: string; title?: string }; fields?: { name: string }[] };

  @Searchable()
  @Field({ type: text, required: true })
  title?: string;

  @Searchable()
  @Field({ type: textarea })
  description?: string;

  @Field(choice('chart', 'grid', 'map', 'micro', 'calendar', 'carousel', 'chartio'))
  showAs?: string;

  @Field({ ...choice(...chartTypeList), clearable: false, condition: isChart })
  type?: string;

  @Field({
    ...choice('palette0', 'palette1', 'palette2', 'palette3'),
    clearable: false,
    autoselect: true,
    condition: isChart,
  })
  palette?: string;

  @Field({ type: checkbox, condition: isCounted })
  groupByDate?: boolean;

  @Field({ ...choice(...timescales), condition: isByDate })
  timescale?: string;

  @Field({
    ...choice('hour', 'day', 'week', 'month', 'year'),
    title: 'GROUPBY',
    clearable: false,
    condition: isByDate,
  })
  customDateGrouping?: DateGrouping | null;

  @Field({ type: checkbox, condition: isCounted })
  groupByTag?: boolean;

  @Field({ type: checkbox, condition: isCounted })
  groupByCampaign?: boolean;

  @Field({ type: checkbox })
  showLegend?: boolean;

  @Field({ type: checkbox })
  showValues?: boolean;

  @Field({ type: checkbox })
  colorByPoint?: boolean;

  @Field({ ...choice('normal', 'percent'), clearable: true })
  stacked?: string | null;

  /** The whole chart as JSON, for experts. */
  @Searchable()
  @Field({ type: textarea })
  custom?: string;

  // What it counts

  /**
   * With `kpi`, `kpiType` names a kind of figure, and `kpiFormValues` are the settings from its form. Without it, the
   * fields below say what is read.
   */
  kpi?: boolean;
  kpiType?: string;
  kpiFormValues?: KpiFormValues;
  filters?: Filters;
  /** A query, which is stored as JSON. */
  aggregateOptions?: PipelineStage[] | string;
  /** Rows with data, where the chart reads none itself. */
  data?: unknown[];
  dateField?: string;
  endDate?: DateInput;
  /** Also shows the same period of the year before. */
  showPreviousYear?: boolean;

  // How it looks

  /** Icons beside the title. */
  extraIcones?: { icon: string; color: string; text: string }[];

  /** A complete configuration for the chart library, which is shown as it is. */
  chartConfig?: object;
  /** The colour for each series or category, by its name. */
  colors?: Record<string, string>;
  /** Whether each series is visible; readers can hide some. */
  chartLegendState?: Record<string, boolean>;
  legendValue?: string;
  /** The name of the only series in the chart. */
  legendName?: string;
  legendAlign?: 'left' | 'center' | 'right';
  legendVerticalAlign?: 'top' | 'middle' | 'bottom';
  legendWidth?: number;
  showLabelsY?: boolean;
  maxY?: number;
  unit?: string;
  /** Labels also show the change since the previous point. */
  showDelta?: boolean;
  showDataLabelPercentage?: boolean;
  pieInnerSize?: number | string;
  pointPadding?: number;
  numberPrecision?: number;
  /** A text below a single figure. */
  microInfo?: string;
  /** The keys of the rows are exact moments, not local times. */
  disableLocalTimeZone?: boolean;

  // How the reader has arranged the chart's table

  gridState?: object[] | null;
  gridFilters?: object | null;
  gridColumnOrder?: string[] | null;
  gridPivotMode?: boolean | null;
}
