/** Shows a chart as a table that can be sorted and arranged: with a row for each date or category, and a column for each series. */
import { pointOf, valueOf } from '@design-system/charts/chart-options';
import { FormFieldType } from '@helpers/field-types';
import { roundTo } from '@helpers/format';
import type { GridState } from '@grid/table/grid-state';
import type { FormField } from '@models/form-field';
import type { ChartDefinition, DateGrouping, KpiDataRow } from '../kpi-type';
import { groupingOfDefinition } from '../pipelines/date-buckets';
import { getChartConfig } from './chart';

export interface TableRow {
  _id: string;
  /** The date or the name of the category. */
  key: string | Date;
  /** The counted rows behind this row of the table. */
  rows: KpiDataRow[];
  [series: string]: unknown;
}

export interface TableConfig {
  fields: FormField[];
  items: TableRow[];
  /** How a table of missions is grouped until the user changes it. */
  groups?: GridState;
}

const { text, number, date, datetime } = FormFieldType;
const MOST_DECIMALS = 2;
/** On phones, the first figures stand beside the names. */
const BESIDE_FIGURES = { minWidth: 170 };
/** Months and years are not shown as days. The year has four digits, as "Dec 26" in an exported file would be read as a day. */
const PATTERNS: Partial<Record<DateGrouping, string>> = { month: 'MMM YYYY', year: 'YYYY' };

export function getGridConfig(definition: ChartDefinition, rows: readonly KpiDataRow[]): TableConfig {
  if (definition.type === 'scatter') return tableOfPoints(definition, rows);
  // The table also contains series that were hidden in the chart.
  const { series } = getChartConfig({ ...definition, type: 'column', chartLegendState: {} }, rows);
  const { groupByDate, numberPrecision, showDelta } = definition;
  const grouping = groupingOfDefinition(definition) ?? 'day';
  const format = PATTERNS[grouping];
  const written = format && { cellRenderer: 'dateRenderer', cellRendererParams: { format } };
  const items = new Map<string, TableRow>();
  for (const [index, { data }] of series.entries()) {
    for (const [at, datum] of data.entries()) {
      const point = pointOf(datum, at);
      const key = (point['date'] as Date | undefined) ?? point.name ?? '';
      const _id = key instanceof Date ? key.toISOString() : key;
      const item = items.get(_id) ?? { _id, key, rows: [] };
      item.rows.push(point['row'] as KpiDataRow);
      const value = valueOf(datum);
      item[`serie${index}`] = typeof value === 'number' ? roundTo(value, numberPrecision ?? MOST_DECIMALS) : value;
      items.set(_id, item);
    }
  }
  const first = [...items.values()][0]?.key;
  // Without a precision, a figure has the decimals that it needs.
  const usual = numberPrecision === undefined ? undefined : 'numberRenderer';
  const cellRenderer = (isLast: boolean) => (showDelta && isLast ? 'deltaRenderer' : usual);
  return {
    fields: [
      {
        name: 'key',
        title: groupByDate ? 'DATE' : 'CATEGORY',
        type: !(first instanceof Date) ? text : grouping === 'hour' ? datetime : date,
        columnDefinition: { ...(first instanceof Date && written), ...BESIDE_FIGURES },
      },
      ...series.map(({ name }, index): FormField => ({
        name: `serie${index}`,
        title: name,
        type: number,
        readonly: true,
        columnDefinition: { cellRenderer: cellRenderer(index === series.length - 1), cellRendererParams: { numberPrecision } },
      })),
    ],
    items: [...items.values()],
  };
}

/** Shows both figures of each point. Rows have the ids of the records, as two points may have the same name. */
function tableOfPoints(definition: ChartDefinition, rows: readonly KpiDataRow[]): TableConfig {
  const { series, xAxis, yAxis } = getChartConfig(definition, rows);
  const cellRendererParams = { numberPrecision: definition.numberPrecision };
  const figure = (name: string, title = ''): FormField => ({
    name,
    title,
    type: number,
    readonly: true,
    columnDefinition: { cellRendererParams },
  });
  return {
    fields: [
      { name: 'key', title: 'CATEGORY', type: text, columnDefinition: BESIDE_FIGURES },
      figure('seriex0', xAxis?.title?.text),
      figure('serie0', yAxis?.title?.text),
    ],
    items: (series[0]?.data ?? []).map((datum, at) => {
      const { name = '', x, y } = pointOf(datum, at);
      return { _id: String(rows[at]._id), key: name, rows: [rows[at]], seriex0: x, serie0: y };
    }),
  };
}
