/** The texts on the points of a chart. */
import type { LabelFormatter } from '@design-system/charts/chart-options';
import { valueOf } from '@design-system/charts/chart-options';
import { formatNumber } from '@helpers/format';
import type { ChartDefinition, KpiDataRow } from '../kpi-type';

/** Writes numbers as is usual in the user's language. Without a precision, they have only the decimals that they need, and two at most. */
export const getNumberFormat =
  ({ numberPrecision }: Pick<ChartDefinition, 'numberPrecision'>) =>
  (value: number): string =>
    formatNumber(value, numberPrecision ?? undefined);

/** Their slices say how large a part they are. */
export const PIES: readonly unknown[] = ['pie', 'doughnut'];

export function getDataLabelFormatter(definition: ChartDefinition, rows: readonly KpiDataRow[]): LabelFormatter {
  const { kpiType, stacked, type, showDataLabelPercentage, unit, showDelta } = definition;
  const write = getNumberFormat(definition);
  const all = rows.reduce((sum, { value }) => sum + (value ?? 0), 0);
  const separator = type === 'column' ? '<br/>' : ' ';
  const isPie = PIES.includes(type);
  return ({ y, percentage = 0, total, index, series }) => {
    const value = y ?? 0;
    if (stacked === 'percent' ? !(percentage > 0) : y === undefined) return '';
    // Of a pie, only the slices that are shown count.
    const share = Math.round(isPie ? percentage : (100 * value) / ((kpiType === 'MissionDatasKpi' ? all : total) || 1));
    const before = index > 0 ? valueOf(series.data[index - 1]) : 0;
    const change = showDelta && before ? `<br/>(${Math.round((100 * (value - before)) / before)}%)` : '';
    if (showDataLabelPercentage || isPie) return `${share}%${separator}(${write(value)})${change}`;
    const text = stacked === 'percent' ? `${share} %${separator}(${write(value)})` : write(value);
    return `${text}${unit ? ` ${unit}` : ''}${change}`;
  };
}
