/** Charts for the score of a store: how it has moved, and where the store stands among all stores. */
import type { ScoreBand, ScoreEvolution } from '@contract/stores';
import type { ChartOptions, ChartSeries } from '../charts/chart-options';
import { labelled } from '@helpers/format';
import { formatDate, parseDate } from '@helpers/dates';
import { translateKey } from '@helpers/texts';

export const MY_STORE = 'var(--success)';
export const NETWORK = 'var(--accent)';
const MOST_TICKS = 5;

export function evolutionChart({ evolution }: ScoreEvolution): ChartOptions {
  const data = evolution.flatMap(({ date, value }): [number, number][] => {
    const moment = parseDate(date)?.getTime();
    return moment === undefined || Number.isNaN(moment) ? [] : [[moment, value]];
  });
  return {
    chart: { type: 'areaspline', height: 144 },
    series: [{ name: translateKey('HEALTHSCORE'), data, color: MY_STORE }],
    xAxis: { type: 'datetime', labels: { format: '{value:%e %b}' } },
    yAxis: { min: 0, max: 100, title: { text: translateKey('HEALTHSCORE') } },
    legend: { enabled: false },
    tooltip: { formatter: ({ x, y }) => `${formatDate(new Date(x ?? 0), 'D/MM')} : ${y}` },
  };
}

/** How many stores are in each group of points, with a mark for this store and one for the average of all. */
export function comparisonChart({ comparison }: ScoreEvolution): ChartOptions {
  const { numberOfStoresInGroup: groups, chartSettings, myStore, average } = comparison;
  const { groupRange: range, numberOfGroups, startPoint } = chartSettings;
  const columns = groups.flatMap(({ groupNumber, value }): [number, number][] =>
    typeof value === 'number' && groupNumber !== null ? [[startPoint + range * (groupNumber - 0.5), value]] : [],
  );
  const mostStores = Math.max(1, ...columns.map(([, count]) => count));
  const step = Math.ceil(mostStores / MOST_TICKS);
  // When the marks of store and average stand close together, their figures stand at different heights.
  const isClose = Math.abs((myStore.value ?? 0) - (average.value ?? 0)) < range;
  const mark = (band: ScoreBand, name: string, color: string, height: number): ChartSeries[] => {
    const { value, groupNumber } = band;
    if (typeof value !== 'number' || groupNumber === null) return [];
    // The mark stays within the column of its group, also at the very lowest or highest score.
    const [from, until] = [groupNumber - 1, groupNumber].map((edge) => startPoint + range * edge);
    const x = Math.min(Math.max(value, from + range / 10), until - range / 10);
    const top = height * mostStores;
    const label = { enabled: true, color, formatter: ({ index }: { index: number }) => (index ? String(Math.round(value)) : '') };
    const data: ChartSeries['data'] = [
      [x, 0],
      [x, top],
    ];
    return [
      {
        name: translateKey(name),
        type: 'line',
        data,
        color,
        marker: { enabled: true },
        enableMouseTracking: false,
        dataLabels: label,
      },
    ];
  };
  return {
    chart: { type: 'column', height: 200 },
    series: [
      { name: translateKey('NUMBERSTORES'), data: columns, color: 'var(--stable-light)' },
      ...mark(average, 'ZUVEXAAVG', NETWORK, isClose ? 0.7 : 0.9),
      ...mark(myStore, 'MYSTORE2', MY_STORE, 0.9),
    ],
    xAxis: {
      type: 'linear',
      min: startPoint,
      max: startPoint + range * numberOfGroups,
      tickInterval: range,
      title: { text: translateKey('HEALTHSCORE') },
    },
    yAxis: {
      min: 0,
      max: step * Math.ceil(mostStores / step),
      tickInterval: step,
      title: { text: translateKey('NUMBERSTORES') },
    },
    legend: { enabled: false },
    tooltip: { formatter: ({ y }) => labelled(translateKey('NUMBERSTORES'), y) },
  };
}
