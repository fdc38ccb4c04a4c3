/** A chart as a table: shown beside the chart, and saved as a file for spreadsheets. */
import { formatDate } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import { type ChartOptions, pointOf, valueOf } from './chart-options';
import { writeDate } from './chart-dates';

export interface ChartTable {
  headers: string[];
  rows: (string | number | null)[][];
}

/** A row for each moment or category, a column for each series. Lines that only guide the eye are left out. */
export function chartTable({ chart, series, xAxis = {}, yAxis, useUTC }: ChartOptions): ChartTable {
  if (chart?.type === 'scatter') return tableOfPoints({ series, xAxis, yAxis });
  const shown = series.filter(({ enableMouseTracking }) => enableMouseTracking !== false);
  const isTime = xAxis.type === 'datetime';
  const rows = new Map<string | number, (string | number | null)[]>();
  for (const [column, { data }] of shown.entries()) {
    for (const [index, datum] of data.entries()) {
      const { x, name } = pointOf(datum, index);
      const key = name ?? (isTime ? x : (xAxis.categories?.[x ?? index] ?? x)) ?? index;
      const row = rows.get(key) ?? [isTime && typeof key === 'number' ? dateText(key, useUTC) : key, ...shown.map(() => null)];
      row[column + 1] = valueOf(datum);
      rows.set(key, row);
    }
  }
  const keys = [...rows.keys()];
  if (isTime) keys.sort((one, other) => Number(one) - Number(other));
  return {
    headers: [translateKey(isTime ? 'DATE' : 'CATEGORY'), ...shown.map(({ name }) => name)],
    rows: keys.map((key) => rows.get(key) ?? []),
  };
}

/** For scatter charts: a row with both figures for each point, as several points may have the same name. */
function tableOfPoints({ series, xAxis, yAxis }: ChartOptions): ChartTable {
  const shown = series.filter(({ enableMouseTracking }) => enableMouseTracking !== false);
  return {
    headers: [translateKey('CATEGORY'), xAxis?.title?.text ?? '', yAxis?.title?.text ?? ''],
    rows: shown.flatMap(({ data }) =>
      data.map((datum, index) => {
        const { name = '', x = null, y = null } = pointOf(datum, index);
        return [name, x, y];
      }),
    ),
  };
}

/** Writes the hour only where there is one. */
const dateText = (moment: number, useUTC?: boolean): string => {
  const [hours, minutes] = ['%H', '%M'].map((code) => writeDate(code, moment, useUTC));
  const day = new Date(`${writeDate('%Y-%m-%d', moment, useUTC)}T${hours}:${minutes}`);
  return formatDate(day, hours === '00' && minutes === '00' ? 'L' : 'L LT');
};

/** The byte-order mark tells spreadsheets how accents are coded. Where commas are decimal signs, semicolons part the cells. */
export function chartCsv(options: ChartOptions, decimalSign: string): string {
  const { headers, rows } = chartTable(options);
  const separator = decimalSign === ',' ? ';' : ',';
  const cellOf = (value: string | number | null): string => {
    if (value === null) return '';
    if (typeof value === 'number') return String(value).replace('.', decimalSign);
    // A spreadsheet would take such a text for a formula; the apostrophe prevents that.
    const text = /^[=+\-@\t\r]/.test(value) ? `'${value}` : value;
    return /[";,\n\r]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
  };
  return `\ufeff${[headers, ...rows].map((row) => row.map(cellOf).join(separator)).join('\r\n')}\r\n`;
}
