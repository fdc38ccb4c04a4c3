import { getChartConfig } from './display/chart';
import type { ChartDefinition, KpiDataRow } from './kpi-type';

describe('charts over time', () => {
  const perMonth = { groupByDate: true, customDateGrouping: 'month' } as const;
  const ys = (definition: ChartDefinition, rows: KpiDataRow[]) =>
    getChartConfig(definition, rows).series.map(({ data }) => data.map((point) => (point as { y: number | null }).y));
  const rows = [
    { _id: '2026-01', value: 3 },
    { _id: '2026-03', value: 1 },
  ];

  it('count nothing where there is nothing, and leave gaps in averages', () => {
    expect(ys(perMonth, rows)).toEqual([[3, 0, 1]]);
    expect(ys({ ...perMonth, legendValue: 'avg' }, rows)).toEqual([[3, null, 1]]);
  });

  it('place weeks at their Monday, by the clock of the reader', () => {
    const weeks = [
      { _id: '2024-01', value: 1 },
      { _id: '2024-10', value: 1 },
    ];
    const { series } = getChartConfig({ groupByDate: true, customDateGrouping: 'week' }, weeks);
    const moments = series[0].data.map((point) => (point as { x: number }).x);
    expect([moments[0], moments.at(-1)]).toEqual([Date.UTC(2024, 0, 1), Date.UTC(2024, 2, 4)]);
  });

  it('take titles for categories, whatever the definition has kept', () => {
    expect(getChartConfig({ ...perMonth, type: 'column' }, [{ _id: 'North', value: 2 }]).xAxis?.categories).toEqual(['North']);
  });
});
