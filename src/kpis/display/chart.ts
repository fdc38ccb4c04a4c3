/** Turns counted rows into a chart. */
import { asUTC } from '@design-system/charts/chart-dates';
import type { ChartDatum, ChartOptions, ChartPoint, ChartSeries, ChartType } from '@design-system/charts/chart-options';
import { chartTypeList } from '@helpers/shared-tables';
import type { ChartDefinition, KpiDataRow } from '../kpi-type';
import { dateOfKey, groupingOfDefinition } from '../pipelines/date-buckets';
import { nameOf, toShown } from '../types/base-kpi';
import { PIES, getDataLabelFormatter } from './labels';
import { paletteOf } from './palettes';
import { getPointsConfig } from './points';
import { timeAxis, withMissingBuckets } from './time-axis';

/** Types of charts without axes. */
const ROUND = ['pie', 'doughnut', 'treemap', 'wordcloud', 'radar'];
/** Types of charts whose legend contains the names of points, not of series. */
const BY_POINT = ['pie', 'doughnut', 'treemap'];
/** Types of charts that can only show one series. Several would cover each other. */
const OF_ONE_SERIES = [...BY_POINT, 'wordcloud'];

const BEFORE = 'var(--stable)';

const typeOf = ({ type }: ChartDefinition): ChartType => chartTypeList.find((known) => known === type) ?? 'column';

/** Makes one series for each name in the rows, with a point for each date or category. */
export function getChartConfig(definition: ChartDefinition, given: readonly KpiDataRow[]): ChartOptions {
  const type = typeOf(definition);
  if (type === 'scatter') return getPointsConfig(definition, given);
  const grouping = groupingOfDefinition(definition);
  // Some stored charts by category still have `groupByDate`, so their keys are checked, too.
  const isTime =
    definition.groupByDate === true && !ROUND.includes(type) && given.every((row) => dateOfKey(keyOf(row), grouping));
  const parted = isTime ? withMissingBuckets(definition, given) : given;
  const rows = areParted(parted) ? inTheirColours(parted, OF_ONE_SERIES.includes(type)) : parted;
  const { title, colorByPoint, kpiFormValues: values = {} } = definition;
  const [colors, chartLegendState] = [toShown(definition.colors), toShown(definition.chartLegendState)];
  const palette = paletteOf(definition.palette);
  const categories = isTime ? [] : [...new Set(rows.map((row) => String(keyOf(row) ?? '')))];
  const places = new Map(categories.map((name, index) => [name, index]));
  const series = new Map<string, ChartSeries & { order: number }>();
  for (const row of rows) {
    const { _id, value, color, serie, ...details } = row;
    const key = keyOf(row);
    const seriesName = serie ?? titleOf(_id) ?? title ?? '';
    const date = isTime ? dateOfKey(key, grouping) : null;
    const name = String(key ?? '');
    const known = series.get(seriesName) ?? {
      name: seriesName,
      data: [],
      // The legend tells several series apart by their colours.
      colorByPoint: colorByPoint && !areParted(rows),
      order: row.index ?? 0,
      visible: chartLegendState[seriesName] !== false,
      // Beside a single series, the year before is grey. The second colour of the palette is red, and would look like a warning.
      color:
        colors[seriesName] ?? color ?? (row.isPreviousYear && series.size === 1 ? BEFORE : palette[series.size % palette.length]),
    };
    const own = colors[name] ?? (colors[seriesName] ? undefined : color);
    const isNamed = BY_POINT.includes(type);
    const point: ChartPoint = { ...details, row, x: date ? asUTC(date) : places.get(name), y: value };
    if (own && (isNamed || own !== known.color)) point.color = own;
    if (date) point['date'] = date;
    else point.name = name;
    if (isNamed) point['visible'] = chartLegendState[name] !== false;
    known.data.push(point);
    series.set(seriesName, known);
  }
  const { stacked, unit, maxY = unit === '%' ? 100 : undefined, showLabelsY, pieInnerSize = values.pieInnerSize } = definition;
  const legend = { align: definition.legendAlign, verticalAlign: definition.legendVerticalAlign, width: definition.legendWidth };
  if (isTime) for (const { data } of series.values()) data.sort((one, other) => momentOf(one) - momentOf(other));
  const moments = [...series.values()].flatMap(({ data }) => data.map(momentOf));
  const axis = isTime ? timeAxis(definition, moments) : { categories };
  return {
    chart: { type },
    title: { text: title },
    colors: palette,
    useUTC: true,
    series: [...series.values()].sort((one, other) => one.order - other.order).map(({ order: _order, ...shown }) => shown),
    xAxis: { ...axis, ...(values.xAxisTitle && { title: { text: nameOf(values.xAxisTitle) } }) },
    yAxis: {
      ...(maxY !== undefined && { max: maxY }),
      ...(showLabelsY === false && { labels: { enabled: false } }),
      ...(values.yAxisTitle && { title: { text: nameOf(values.yAxisTitle) } }),
    },
    legend: { enabled: definition.showLegend === true && (series.size > 1 || BY_POINT.includes(type)), ...legend },
    plotOptions: {
      series: {
        stacking: stacked === 'normal' || stacked === 'percent' ? stacked : null,
        dataLabels: {
          enabled: PIES.includes(type) ? definition.showValues !== false : definition.showValues === true,
          formatter: getDataLabelFormatter({ ...definition, type }, rows),
        },
        pointPadding: definition.pointPadding,
        showsLatest: isTime && series.size === 1 && definition.showValues !== true,
      },
      ...(pieInnerSize && { pie: { innerSize: pieInnerSize } }),
    },
  };
}

const areParted = (rows: readonly KpiDataRow[]): boolean => new Set(rows.map(({ serie }) => serie)).size > 1;

/**
 * Prepares the rows of a chart with several series. With `isOne`, they are added up for each category. The colours in the
 * rows distinguish either series or categories, such as states or answers. If the chart has to distinguish the other ones,
 * its colours come from the palette.
 */
function inTheirColours(rows: readonly KpiDataRow[], isOne: boolean): readonly KpiDataRow[] {
  const colours = new Map(rows.map(({ serie, color }) => [serie, color]));
  const areOfCategories = rows.some(({ serie, color }) => colours.get(serie) !== color);
  const coloured = areOfCategories === isOne ? rows : rows.map((row) => ({ ...row, color: undefined }));
  if (!isOne) return coloured;
  const sums = new Map<string, KpiDataRow & { rows: KpiDataRow[] }>();
  for (const [at, row] of coloured.entries()) {
    const key = keyOf(row) ?? '';
    const known = sums.get(key);
    const value = (known?.value ?? 0) + (row.value ?? 0);
    sums.set(key, { _id: key, value, color: row.color, rows: [...(known?.rows ?? []), rows[at]] });
  }
  return [...sums.values()];
}

const momentOf = (datum: ChartDatum): number => (datum as ChartPoint).x ?? 0;

const isParted = (key: KpiDataRow['_id']): key is { date?: string; title?: string } =>
  typeof key === 'object' && key !== null && !(key instanceof Date);

const titleOf = (key: KpiDataRow['_id']): string | undefined => (isParted(key) && key.date !== undefined ? key.title : undefined);

function keyOf({ _id }: KpiDataRow): string | null {
  if (!isParted(_id)) return _id as string | null;
  return (_id.date as string | undefined) ?? _id.title ?? '';
}
