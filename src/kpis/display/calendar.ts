/** Shows the days of a year as squares, with a column for each week. */
import type { ChartOptions, ChartPoint } from '@design-system/charts/chart-options';
import type { DateRangeValue } from '@helpers/date-filters';
import { addToDate, endOfUnit, formatDate } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import type { ChartDefinition, KpiDataRow } from '../kpi-type';
import { dateOfKey, timeOf } from '../pipelines/date-buckets';
import { getNumberFormat } from './labels';

export interface CalendarData {
  data: ChartPoint[];
  /** The names of the months, above their columns. */
  xAxis: string[];
}

/** There is a row for each weekday. Their names are not shown. */
const WEEKDAYS = Array.from({ length: 7 }, (_, day) => String(day));

/** Days without any records have a grey that is visible on light and on dark grounds. */
const STOPS: [number, string][] = [
  [0, 'rgba(128,128,144,0.15)'],
  [0.001, '#c6e6df'],
  [0.2, '#a9ded3'],
  [0.4, '#8cd6c8'],
  [0.6, '#6fcebc'],
  [0.8, '#44C3AA'],
  [1, '#44C3AA'],
];

export function getCalendarData(range: DateRangeValue | null | undefined, rows: readonly KpiDataRow[]): CalendarData {
  if (!range) return { data: [], xAxis: [] };
  const byDay = new Map(rows.map((row) => [String(row._id), row]));
  const [firstKey] = [...byDay.keys()].sort();
  const start = dateOfKey(firstKey, 'day');
  if (!start) return { data: [], xAxis: [] };
  const { amount = 1, timescale = 'day' } = range;
  const last = dateOfKey([...byDay.keys()].sort().at(-1), 'day') ?? start;
  const planned = endOfUnit(addToDate(start, timescale, amount - 1), timescale) ?? start;
  // Nothing has happened after today, but a period that ends today can reach into one more month.
  const today = new Date();
  const latest = planned < today ? planned : today;
  const end = latest < last ? last : latest;
  const [data, xAxis]: [ChartPoint[], string[]] = [[], ['']];
  for (let day = start; day <= end; day = addToDate(day, 'day', 1)) {
    const key = formatDate(day, 'YYYY-MM-DD');
    const row = byDay.get(key);
    const x = xAxis.length - 1;
    if (day.getDate() === 1) xAxis[x] = formatDate(day, 'MMM');
    // Monday is at the top, and Sunday at the bottom.
    const y = (7 - day.getDay()) % 7;
    data.push({ _id: key, x, y, value: row?.value ?? 0, keys: row?.keys ?? null, date: day, row });
    const isLastOfMonth = addToDate(day, 'day', 1).getDate() === 1;
    if (isLastOfMonth) xAxis.push('', '');
    else if (day.getDay() === 0) xAxis.push('');
  }
  return { data, xAxis };
}

export function getCalendarConfig(definition: ChartDefinition, rows: readonly KpiDataRow[]): ChartOptions {
  const { kpiFormValues: values = {}, title = '' } = definition;
  const { data, xAxis } = getCalendarData(timeOf(values), rows);
  const write = getNumberFormat(definition);
  const unit = definition.unit ?? translateKey((definition.collectionName ?? 'missions').toUpperCase()).toLowerCase();
  return {
    chart: { type: 'heatmap' },
    title: { text: title },
    useUTC: true,
    series: [{ name: title, data }],
    xAxis: { type: 'category', categories: xAxis, opposite: true, title: { text: values.xAxisTitle } },
    yAxis: { visible: false, type: 'category', categories: WEEKDAYS, title: { text: values.yAxisTitle } },
    legend: { enabled: false },
    colorAxis: { min: 0, stops: STOPS },
    tooltip: {
      formatter: ({ point }) =>
        `${formatDate(point['date'] as Date, 'MMM DD, YYYY dddd')}<br/>${write(point.value ?? 0)} ${unit}`,
    },
  };
}
