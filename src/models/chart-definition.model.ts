import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { chartTypeList } from '@design-system/foundation/helpers/shared-tables';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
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
  customDateGrouping?: string;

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
  stacked?: string;

  /** The whole chart as JSON, for those who know how. */
  @Searchable('ChartDefinition')
  @Field('ChartDefinition', { type: textarea })
  custom?: string;
}
