/** A chart with a point for each record, placed by two of its figures, and a line that shows the trend. */
import type { ChartOptions, ChartPoint } from '@design-system/charts/chart-options';
import type { ChartDefinition, KpiDataRow } from '../kpi-type';
import { nameOf } from '../types/base-kpi';
import { paletteOf } from './palettes';

export function getPointsConfig(definition: ChartDefinition, rows: readonly KpiDataRow[]): ChartOptions {
  const { title = '', palette, colors = {}, kpiFormValues: { xAxisTitle = '', yAxisTitle = '' } = {} } = definition;
  const data = rows.map((row): ChartPoint => ({
    row,
    keys: row.keys,
    name: String(row['name'] ?? ''),
    x: Number(row['x']),
    y: row.value,
  }));
  const options: ChartOptions = {
    chart: { type: 'scatter' },
    title: { text: title },
    colors: paletteOf(palette),
    series: data.length ? [{ name: title, data, color: colors[title] ?? paletteOf(palette)[0] }] : [],
    xAxis: { type: 'linear', title: { text: nameOf(xAxisTitle) } },
    yAxis: { type: 'linear', title: { text: nameOf(yAxisTitle) } },
    legend: { enabled: false },
  };
  addCorelationLine(data, options);
  return options;
}

/**
 * Adds the line that fits the points best, by the method of least squares. There is none for a single point, or if all
 * have the same `x`.
 */
export function addCorelationLine(points: readonly ChartPoint[], options: ChartOptions): void {
  const pairs = points.map(({ x = 0, y }) => [x, y ?? 0]);
  const count = pairs.length;
  const sum = (of: (pair: number[]) => number): number => pairs.reduce((total, pair) => total + of(pair), 0);
  const [sumX, sumY] = [sum(([x]) => x), sum(([, y]) => y)];
  const spread = count * sum(([x]) => x * x) - sumX * sumX;
  if (count < 2 || !spread) return;
  const slope = (count * sum(([x, y]) => x * y) - sumX * sumY) / spread;
  const start = (sumY - slope * sumX) / count;
  const [first, last] = pairs.reduce(([least, most], [x]) => [Math.min(least, x), Math.max(most, x)], [Infinity, -Infinity]);
  options.series.push({
    type: 'line',
    name: 'Regression',
    color: 'var(--dark-to-light)',
    data: [first, last].map((x): [number, number] => [x, slope * x + start]),
    marker: { enabled: false },
    enableMouseTracking: false,
    dataLabels: { enabled: false },
  });
}
