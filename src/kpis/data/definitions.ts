/** Definitions as they are stored and as they are asked. */
import type { PipelineStage } from '@contract/wire';
import { currentLanguageCode } from '@design-system/foundation/helpers/texts';
import type { ChartDefinition, KpiDataRow } from '../kpi-type';

/** Stored pipelines are texts, since their operators may not be names in a document. */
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

/** These change how it looks, and not what is counted. */
const LOOK = new Set([
  ...['title', 'description', 'type', 'chartType', 'palette', 'colors', 'stacked', 'showLegend', 'showValues', 'colorByPoint'],
  ...['chartLegendState', 'legendValue', 'legendAlign', 'legendVerticalAlign', 'legendWidth', 'showLabelsY', 'maxY', 'unit'],
  ...['showDelta', 'showDataLabelPercentage', 'pieInnerSize', 'pointPadding', 'numberPrecision', 'microInfo', 'locked'],
  ...['lockedDate', 'gridState', 'gridFilters', 'gridColumnOrder', 'gridPivotMode', 'showPreviousYear', 'help'],
]);

/** Two definitions that ask the same get the same rows. Names in the rows are in the reader's language. */
export const questionOf = (definition: ChartDefinition): string =>
  JSON.stringify([currentLanguageCode(), definition], (name, value: unknown) => (LOOK.has(name) ? undefined : value));

/** The ids of all records behind all points are a thousand times as much as their counts. */
export const withoutKeys = (stages: readonly PipelineStage[]): PipelineStage[] =>
  stages.map((stage) => {
    const group = stage['$group'] as Record<string, unknown> | undefined;
    return group ? { $group: Object.fromEntries(Object.entries(group).filter(([name]) => name !== 'keys')) } : stage;
  });

/** Groups of groups have lists of lists. */
export const withFlatKeys = (row: KpiDataRow): KpiDataRow =>
  Array.isArray(row.keys) ? { ...row, keys: [...new Set(row.keys.flat(2))] } : row;
