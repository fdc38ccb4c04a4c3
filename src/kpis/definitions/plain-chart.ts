import { translateKey } from '@helpers/texts';
import type { Filters } from '@models/filters';
import type { ChartDefinition, DateGrouping } from '../kpi-type';

export interface PlainChart {
  /** A text key or the text itself. */
  title?: string;
  filters?: Filters;
  collectionName?: string;
  customDateGrouping?: DateGrouping;
  groupByDate?: boolean;
  timeScale?: string;
}

/** A chart that counts records over time. Callers replace the parts that should be different. */
export function getChartDefinition({
  title = '',
  filters = [[]],
  collectionName = 'missions',
  ...options
}: PlainChart = {}): ChartDefinition {
  const { customDateGrouping = 'day', groupByDate = true, timeScale: timescale = 'last7days' } = options;
  return {
    title: translateKey(title),
    collectionName,
    filters,
    timescale,
    customDateGrouping,
    groupByDate,
    aggregateOptions: [],
    palette: 'palette2',
    showAs: 'chart',
    type: 'areaspline',
  };
}
