/*
 * Builds chart configurations from made-up figures and hands each to `examples` as a named
 * function that renders one `zux-chart`. Two show daily counts on a time axis, five share one list
 * of named points, and the last has no series.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { asUTC } from './chart-dates';
import type { ChartOptions, ChartSeries, ChartType } from './chart-options';
import './zux-chart';

/**
 * Months count from zero, so 4 is May, and days past its end roll over: index 12 gives 1 June.
 */
const day = (index: number): number => asUTC(new Date(2026, 4, 20 + index));
const time = { type: 'datetime', labels: { format: '{value:%e %b}' } } as const;
const week = [44, 42, 52, 38, 2, 66, 44];

const perDay = (type: ChartType, series: ChartSeries[], more: Partial<ChartOptions> = {}): ChartOptions => ({
  chart: { type },
  series,
  xAxis: time,
  useUTC: true,
  ...more,
});
/**
 * Repeats the week four times, scaled and rounded: with a part of 0.12, 44 becomes 5 and 2 becomes
 * 0.
 */
const counts = (name: string, part: number, color: string): ChartSeries => ({
  name,
  color,
  data: Array.from({ length: 28 }, (_, index) => [day(index), Math.round(week[index % 7] * part)]),
});
const work = [
  counts('Missions', 1, 'var(--royal)'),
  counts('Polls', 0.25, 'var(--warning)'),
  counts('Requests', 0.12, 'var(--dark-to-light)'),
];
const words = ['Window', 'Garland', 'Price cards', 'Lights', 'Plinths', 'Stickers'].map((name, index) => ({
  name,
  y: 40 - index * 6,
}));
const answers = (type: ChartType): ChartOptions => ({
  chart: { type },
  series: [{ name: 'Answers', data: words }],
  legend: { enabled: true },
});

/**
 * Bars take their names from the categories by position, and `legend: {}` replaces the legend that
 * `answers` enables. The radar's maximum equals the highest figure, 40.
 */
const shown: Record<string, ChartOptions> = {
  'People by day': perDay('areaspline', [counts('People', 4, 'var(--app-color)')]),
  'Work by day, stacked': perDay('column', work, { legend: { enabled: true }, plotOptions: { series: { stacking: 'normal' } } }),
  'Shares of the answers': answers('doughnut'),
  'Answers as bars, with their values': {
    ...answers('bar'),
    legend: {},
    xAxis: { categories: words.map(({ name }) => name) },
    plotOptions: { series: { dataLabels: { enabled: true } } },
  },
  Scores: { chart: { type: 'radar' }, series: [{ name: 'This store', data: words }], yAxis: { max: 40 } },
  Areas: answers('treemap'),
  Words: answers('wordcloud'),
  'Nothing to show': { series: [] },
};

export default examples(
  'zux-chart',
  Object.fromEntries(
    Object.entries(shown).map(([name, config]) => [
      name,
      () => html`
        <zux-chart .config=${config}></zux-chart>
      `,
    ]),
  ),
);
