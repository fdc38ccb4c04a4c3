import { translateStoredText } from '@design-system/foundation/helpers/text';
import { translateKey } from '@design-system/foundation/helpers/texts';
import type { ChartDefinition, KpiFormValues } from '../kpi-type';
import { groupingOf, timeOf, timeTabOf } from '../pipelines/date-buckets';

/** What all kinds of figures have in common: the form says how the chart looks and which time it covers. */
export abstract class BaseKpi {
  static getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    const { title, description, showAs, showValues, showLegend, accumulator } = values;
    const given = { title, description, showValues, legendValue: accumulator };
    for (const [name, value] of Object.entries(given)) if (value !== undefined) Object.assign(definition, { [name]: value });
    definition.showAs = showAs ?? definition.showAs ?? 'chart';
    definition.showLegend = showLegend ?? definition.showLegend ?? true;
    if (definition.showAs === 'calendar') {
      // Each day is one square, and there has to be a first one.
      if (values.groupBy) values.groupBy = 'GLOBAL';
      if (!timeOf(values)) values.dates = { mode: 'dynamic', amount: 12, timescale: 'month' };
    }
    const tab = timeTabOf(values);
    if (tab) values.dates = timeOf(values);
    if (tab || values.customDates) definition.customDateGrouping = groupingOf(values);
  }

  /** Good, middling or bad: the colour of a progress in per cent. */
  static getColor(progress: number): string {
    return `var(--${progress < 50 ? 'danger' : progress < 80 ? 'warning' : 'success'})`;
  }
}

/** A key or a stored text in the reader's language. */
export const nameOf = (text: unknown): string => translateStoredText(translateKey(String(text)));

/** States and names have texts under their capitals; without one they keep their own writing. */
export function nameOfState(text: unknown): string {
  const key = String(text).toUpperCase();
  const name = nameOf(key);
  return name === key ? String(text) : name;
}

export const percentOf = (part: number, whole: number): number => (whole ? Math.round((part / whole) * 10_000) / 100 : 0);
