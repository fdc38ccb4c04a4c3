/** Reads stored definitions, and finds out what they ask for. */
import type { PipelineStage } from '@contract/wire';
import { currentLanguageCode } from '@helpers/texts';
import type { ChartDefinition, KpiDataRow } from '../kpi-type';

/** Pipelines are stored as texts, since documents may not have fields with the names of their operators. */
export function decodeChart(definition: ChartDefinition): void {
  const { aggregateOptions } = definition;
  if (typeof aggregateOptions !== 'string') return;
  try {
    const stages: unknown = JSON.parse(aggregateOptions);
    definition.aggregateOptions = Array.isArray(stages) ? (stages as PipelineStage[]) : [];
  } catch {
    definition.aggregateOptions = [];
  }
}

export const isPhotoStrip = ({ kpiType, collectionName, showAs }: ChartDefinition): boolean =>
  kpiType === 'MissionPhotosKpi' || (collectionName === 'photos' && showAs === 'carousel');

/** Fields that change how a chart looks, but not its figures. */
const LOOK = new Set([
  ...['title', 'description', 'type', 'chartType', 'palette', 'colors', 'stacked', 'showLegend', 'showValues', 'colorByPoint'],
  ...['chartLegendState', 'legendValue', 'legendAlign', 'legendVerticalAlign', 'legendWidth', 'showLabelsY', 'maxY', 'unit'],
  ...['showDelta', 'showDataLabelPercentage', 'pieInnerSize', 'pointPadding', 'numberPrecision', 'microInfo', 'locked'],
  ...['lockedDate', 'gridState', 'gridFilters', 'gridColumnOrder', 'gridPivotMode', 'showPreviousYear', 'help'],
]);

/** Deeper settings have some of these names, too: a score is chosen by its title. */
const withoutLook = (settings: object = {}): object =>
  Object.fromEntries(Object.entries(settings).filter(([name]) => !LOOK.has(name)));

/** A text that is the same for all definitions that get the same rows. It contains the language, as rows contain names. */
export const questionOf = (definition: ChartDefinition): string =>
  JSON.stringify([currentLanguageCode(), { ...withoutLook(definition), kpiFormValues: withoutLook(definition.kpiFormValues) }]);

/** Leaves out the ids of the records behind the points. They are a thousand times more data than the counts. */
export const withoutKeys = (stages: readonly PipelineStage[]): PipelineStage[] =>
  stages.map((stage) => {
    const group = stage['$group'] as Record<string, unknown> | undefined;
    return group ? { $group: Object.fromEntries(Object.entries(group).filter(([name]) => name !== 'keys')) } : stage;
  });

/** Makes one list of ids, as records that were grouped twice have lists of lists. */
export const withFlatKeys = (row: KpiDataRow): KpiDataRow =>
  Array.isArray(row.keys) ? { ...row, keys: [...new Set(row.keys.flat(2))] } : row;
