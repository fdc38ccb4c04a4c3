/** From counted rows to a chart. */
import { asUTC } from '@design-system/charts/chart-dates';
import type { ChartOptions, ChartPoint, ChartSeries, ChartType } from '@design-system/charts/chart-options';
import { type DateInput, parseDate } from '@design-system/foundation/helpers/dates';
import { paletteOf } from './palettes';

/** What a chart definition says of its look. */
export interface ChartLook {
  title?: string;
  type?: ChartType;
  palette?: string;
  groupByDate?: boolean;
  /** How much time one point stands for. */
  customDateGrouping?: 'hour' | 'day' | 'week' | 'month' | 'year' | null;
  stacked?: 'normal' | 'percent' | null;
  showLegend?: boolean;
  showValues?: boolean;
  colorByPoint?: boolean;
}

type Key = string | Date | { date?: DateInput; title?: string };

export interface ChartRow {
  _id: Key;
  value: number | null;
  color?: string;
  /** The records that were counted. */
  keys?: string[] | null;
  /** The name of the row's series, where its key does not tell it. */
  serie?: string;
  [detail: string]: unknown;
}

const DATE_FORMATS = { hour: '%e %b %H:%M', day: '%e %b', week: '%e %b', month: '%b %y', year: '%Y' };

export const getDateTimeFormat = (grouping?: ChartLook['customDateGrouping']): string =>
  `{value:${grouping ? DATE_FORMATS[grouping] : '%e. %b'}}`;

/** One series for each name in the rows; a point for each date or category. */
export function getChartConfig(look: ChartLook, rows: readonly ChartRow[]): ChartOptions {
  const { title, type = 'column', groupByDate, customDateGrouping, stacked, showLegend, showValues, colorByPoint } = look;
  const colours = paletteOf(look.palette);
  const categories: string[] = [];
  const series = new Map<string, ChartSeries>();
  for (const { _id, value, color, serie, ...details } of rows) {
    const [key, name] = keyOf(_id, groupByDate === true);
    const seriesName = serie ?? name ?? title ?? '';
    const date = groupByDate ? parseDate(key) : null;
    if (!date && !categories.includes(String(key))) categories.push(String(key));
    const point: ChartPoint = { ...details, x: date ? asUTC(date) : categories.indexOf(String(key)), y: value };
    if (date) point['date'] = date;
    else point.name = String(key);
    const known = series.get(seriesName) ?? {
      ...{ name: seriesName, data: [], color: color ?? colours[series.size % colours.length], colorByPoint },
    };
    known.data.push(point);
    series.set(seriesName, known);
  }
  return {
    ...{ chart: { type }, title: { text: title }, colors: colours, series: [...series.values()], useUTC: true },
    xAxis: groupByDate ? { type: 'datetime', labels: { format: getDateTimeFormat(customDateGrouping) } } : { categories },
    legend: { enabled: showLegend === true },
    plotOptions: { series: { stacking: stacked ?? null, dataLabels: { enabled: showValues === true } } },
  };
}

function keyOf(key: Key, isDate: boolean): [key: DateInput, series?: string] {
  if (typeof key === 'string' || key instanceof Date) return [key];
  return isDate && key.date !== undefined ? [key.date, key.title] : [key.title ?? ''];
}
