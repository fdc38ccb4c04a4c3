/** Translates `ChartOptions` into the options of the chart library. */
import type { EChartsCoreOption } from 'echarts/core';
import { textSize } from '@helpers/big-fonts';
import { formatNumber } from '@helpers/format';
import { textWidth } from '@helpers/text-width';
import { words } from '@helpers/words';
import { writePlace, writtenPlaces } from './chart-dates';
import {
  type ChartAxis,
  type ChartDatum,
  type ChartOptions,
  type ChartPoint,
  type ChartSeries,
  type ChartType,
  type DataLabels,
  type LabelledPoint,
  pointOf,
  valueOf,
} from './chart-options';

type Record_ = Record<string, unknown>;

/** What the library's events tell about a point. */
export interface DrawnPoint {
  seriesIndex?: number;
  dataIndex: number;
  percent?: number;
}

const PALETTE = ['app-color', 'danger', 'accent', 'info', 'warning', 'energized', 'stable', 'royal', 'dark', 'stable-light'];
const SMALL = 12;
const TEXT = {
  fontFamily: 'Lato, sans-serif',
  color: 'var(--ink-soft)',
  /** Read anew each time, as people may choose larger texts at any moment. */
  get fontSize() {
    return textSize(SMALL);
  },
};
/** A length for texts of the usual size, made to fit the size that people have chosen. */
const scaled = (length: number): number => (length * TEXT.fontSize) / SMALL;
const ROUND: ChartType[] = ['pie', 'doughnut'];
const LINES: Partial<Record<ChartType, Record_>> = {
  line: {},
  spline: { smooth: 0.4, smoothMonotone: 'x' },
  area: { areaStyle: {} },
  areaspline: { smooth: 0.4, smoothMonotone: 'x', areaStyle: {} },
};
const DAY = 86_400_000;
const VALUE_WIDTH = 56;
/** The distance between the rings of a radar chart and the names around them. */
const NAME_GAP = 15;
/** Up to this number of categories, all names are written. With more, only those that have room. */
const MOST_NAMES = 25;
const ALL = { interval: 0, hideOverlap: false };
const SLANTED_LINE = 14;
const letter = (): number => scaled(6.5);
const DATE_GAP = 12;
/** The width that axes and margins take from a chart. */
const EDGES = 64;

export const typeOf = ({ chart }: ChartOptions, series?: ChartSeries): ChartType => series?.type ?? chart?.type ?? 'column';

/** Whether the chart has only lines, which are too thin to be hit by a finger. */
export const isOfLines = (options: ChartOptions): boolean => options.series.every((series) => typeOf(options, series) in LINES);

export interface Drawing {
  width: number;
  height: number;
  isAnimated?: boolean;
  /** Writes the values of bars in a column at the right edge of the chart. */
  valuesAtEnd?: boolean;
}

export function toECharts(options: ChartOptions, { width, height, isAnimated, valuesAtEnd }: Drawing): EChartsCoreOption {
  const type = typeOf(options);
  const common = {
    animation: isAnimated === true && options.plotOptions?.series?.animation !== false,
    animationDuration: 400,
    color: options.colors ?? PALETTE.map((name) => `var(--${name})`),
    textStyle: TEXT,
    useUTC: options.useUTC ?? false,
    legend: legendOf(options, width),
    // As rich text, the tooltip does not read texts that people have typed as markup.
    tooltip: {
      renderMode: 'richText',
      confine: true,
      show: options.tooltip?.enabled !== false,
      trigger: isOfLines(options) ? 'axis' : 'item',
      axisPointer: { lineStyle: { color: 'var(--stable)' } },
      backgroundColor: 'var(--surface)',
      borderColor: 'var(--line)',
      textStyle: { ...TEXT, color: 'var(--ink)' },
      formatter: (drawn: DrawnPoint | DrawnPoint[]) =>
        Array.isArray(drawn) ? tooltipOfAll(options, drawn) : tooltipOf(options, drawn),
    },
  };
  if (ROUND.includes(type))
    return { ...common, series: options.series.map((series) => pie(options, series, type, width, height)) };
  const unnamed = { ...common, legend: { show: false } };
  if (type === 'treemap') return { ...unnamed, series: options.series.map((series) => treemap(options, series)) };
  if (type === 'wordcloud') return { ...unnamed, series: options.series.map(wordcloud) };
  if (type === 'radar') return { ...common, ...radar(options, Math.min(width, height) / 2, width / 2) };
  const isUpright = type !== 'bar';
  const room = isUpright ? width - EDGES : Infinity;
  const [x, y] = [axisOf(options, options.xAxis ?? {}, false, room), axisOf(options, options.yAxis ?? {}, true)];
  const names = isUpright ? namesBelow(options.xAxis, width - EDGES) : namesBeside(options.xAxis, height - EDGES, width);
  const named = { ...x, axisLabel: { ...(x['axisLabel'] as object), ...names } };
  const hasLegend = options.legend?.enabled === true;
  const isLegendBelow = options.legend?.verticalAlign === 'bottom';
  return {
    ...common,
    grid: {
      left: 8,
      right: type === 'bar' && valuesAtEnd ? scaled(VALUE_WIDTH) : 12,
      top: hasLegend && !isLegendBelow ? 40 : 16,
      bottom: hasLegend && isLegendBelow ? 36 : 8,
      outerBoundsMode: 'same',
      // With "all", the library leaves room for the titles of the axes, too.
      outerBoundsContain: options.xAxis?.title?.text || options.yAxis?.title?.text ? 'all' : 'axisLabel',
    },
    xAxis: isUpright ? named : y,
    yAxis: isUpright ? y : { ...named, inverse: true },
    ...(type === 'heatmap' && { visualMap: colours(options) }),
    series: options.series.map((series, index) => ({
      ...cartesian(options, series, index),
      labelLayout:
        type === 'bar' && valuesAtEnd
          ? { x: '100%', align: 'right' }
          : isStackOfBars(options)
            ? withinPart(options)
            : { hideOverlap: true },
    })),
  };
}

const isStackOfBars = (options: ChartOptions): boolean =>
  Boolean(options.plotOptions?.series?.stacking) && ['column', 'bar'].includes(typeOf(options));

const widthOf = (word: string): number => textWidth(word, `${TEXT.fontSize}px ${TEXT.fontFamily}`);

/** Names below columns break between their words; where single words are too long for that, all names are slanted. */
function namesBelow({ categories = [] }: ChartAxis = {}, width: number): Record_ {
  if (!categories.length || categories.includes('')) return {};
  const room = width / categories.length - 8;
  const longest = (texts: string[]): number => letter() * Math.max(...texts.map((text) => text.length));
  const isLong = longest(categories) > 3 * room;
  const slanted = { rotate: 40, width: scaled(110), overflow: 'truncate' };
  // Measured, as a word that is a little too wide would lose its last letter to the next line.
  const isUpright = !isLong && Math.max(...categories.flatMap((name) => name.split(/\s+/)).map(widthOf)) <= room;
  // Short names, such as days, may be left out here and there; long names are all written, as long as each line finds room.
  if (categories.length > MOST_NAMES && !isLong) return {};
  if (isUpright) return { ...ALL, width: room, overflow: 'break', lineHeight: scaled(15) };
  return { ...slanted, ...(room > SLANTED_LINE && ALL) };
}

/** Long names beside bars are cut at the end; uncut, their beginning would be lost at the chart's edge. */
function namesBeside({ categories = [] }: ChartAxis = {}, height: number, width: number): Record_ {
  // On a phone, too, the names must leave room for the bars.
  const look = { width: Math.min(200, 0.4 * width), overflow: 'truncate' };
  if (!categories.length || categories.length > MOST_NAMES) return look;
  const fontSize = Math.max(8, Math.min(TEXT.fontSize, Math.floor(height / categories.length) - 1));
  return { ...look, interval: 0, hideOverlap: false, fontSize };
}

interface LabelPlace {
  seriesIndex: number;
  dataIndex?: number;
  rect: { width: number; height: number };
  labelRect: { width: number; height: number };
}

/** A part that is smaller than its figure shows none, as the figure would cover those of the parts around it. */
const withinPart =
  (options: ChartOptions) =>
  ({ rect, labelRect, seriesIndex, dataIndex = 0 }: LabelPlace): object => {
    const isTooSmall = typeOf(options) === 'bar' ? rect.width < labelRect.width : rect.height < labelRect.height;
    return isTooSmall && !isSmallAndAlone(options, options.series[seriesIndex], dataIndex)
      ? { fontSize: 0 }
      : { hideOverlap: true };
  };

/** Whether this is the only part of its stack, and so small that its figure stands beside it. */
function isSmallAndAlone(options: ChartOptions, series: ChartSeries, index: number): boolean {
  const value = valueOf(series.data[index]) ?? 0;
  if (options.plotOptions?.series?.stacking === 'percent' || totalAt(options, series, index) !== value) return false;
  const most = options.yAxis?.max ?? Math.max(...options.series.flatMap(({ data }) => data.map((datum) => valueOf(datum) ?? 0)));
  return value < 0.15 * most || !most;
}

/** A point with everything that labels and listeners may want to know about it. */
export function labelled(options: ChartOptions, { seriesIndex = 0, dataIndex, percent }: DrawnPoint): LabelledPoint | undefined {
  const series = options.series[seriesIndex];
  const datum = series?.data[dataIndex];
  if (!series || datum === undefined) return undefined;
  const point = pointOf(datum, dataIndex);
  const total = totalAt(options, series, dataIndex);
  const y = valueOf(datum);
  return {
    x: point.x,
    y,
    index: dataIndex,
    point,
    series: { name: series.name, data: series.data },
    total,
    name: point.name ?? options.xAxis?.categories?.[point.x ?? dataIndex] ?? '',
    percentage: percent ?? (total ? (100 * (y ?? 0)) / total : undefined),
  };
}

/** The sum of all series of a stack at this place, or of a whole pie. */
function totalAt(options: ChartOptions, series: ChartSeries, index: number): number | undefined {
  const sum = (values: (number | null)[]): number => values.reduce<number>((all, value) => all + (value ?? 0), 0);
  if (ROUND.includes(typeOf(options, series))) return sum(series.data.map(valueOf));
  if (!options.plotOptions?.series?.stacking) return undefined;
  const keyOf = (datum: ChartDatum, at: number): unknown => pointOf(datum, at).x ?? at;
  const key = keyOf(series.data[index], index);
  const stacked = options.series.filter(({ stack }) => stack === series.stack);
  return sum(stacked.flatMap(({ data }) => data.filter((datum, at) => keyOf(datum, at) === key).map(valueOf)));
}

function tooltipOf(options: ChartOptions, drawn: DrawnPoint): string {
  const point = labelled(options, drawn);
  if (!point) return '';
  if (options.tooltip?.formatter) return words(options.tooltip.formatter(point));
  const { x, y, name, series } = point;
  const { xAxis } = options;
  const isTime = xAxis?.type === 'datetime' && x !== undefined;
  const place = isTime ? writePlace(xAxis, xAxis.labels?.format ?? '%e %b %Y', x, options.useUTC) : name;
  if (typeOf(options) === 'scatter') {
    const told = [options.xAxis, options.yAxis].map(
      (axis, at) => `${axis?.title?.text ?? ''}: ${formatNumber((at ? y : x) ?? 0)}`,
    );
    return [name, ...told].filter(Boolean).join('\n');
  }
  const label = series.name && series.name !== place ? `${series.name}: ` : '';
  return `${place ? `${place}\n` : ''}${label}${formatNumber(y ?? 0)}`;
}

/** The tooltip with all lines at one moment, which is named once, at the top. Lines with a gap there are left out. */
function tooltipOfAll(options: ChartOptions, drawn: DrawnPoint[]): string {
  const told = drawn.filter(({ seriesIndex = 0, dataIndex }) => {
    const { data, enableMouseTracking } = options.series[seriesIndex];
    return enableMouseTracking !== false && typeof valueOf(data[dataIndex]) === 'number';
  });
  const texts = told.map((one) => tooltipOf(options, one));
  return texts.map((text, at) => (at ? text.slice(text.indexOf('\n') + 1) : text)).join('\n');
}

/** Colours for words on grounds that are as dark, or as light, as the usual text in one of the themes. */
const READABLE: Partial<Record<string, string>> = {
  'var(--dark-to-light)': 'var(--light-to-dark)',
  'var(--dark)': 'var(--light)',
  ...Object.fromEntries(['stable', 'stable-alt', 'stable-light', 'energized'].map((name) => [`var(--${name})`, 'var(--dark)'])),
};

const readableOn = (ground = ''): string => READABLE[ground] ?? 'var(--ink)';

function labelsOf(options: ChartOptions, series: ChartSeries, position?: string, ground = ''): Record_ {
  const given: DataLabels = { ...options.plotOptions?.series?.dataLabels, ...series.dataLabels };
  const write = (drawn: DrawnPoint): string => {
    const point = labelled(options, drawn);
    if (!point) return '';
    return given.formatter ? words(given.formatter(point)) : formatNumber(point.y ?? 0);
  };
  return {
    show: given.enabled === true,
    // Without a distance, figures that stand close together would read as one.
    ...(position && { position, padding: [0, 4] }),
    ...TEXT,
    color: given.color ?? readableOn(ground),
    formatter: write,
  };
}

/** The last figure of a line, written above the line's end. */
function latestLabel(options: ChartOptions, series: ChartSeries): Record_ {
  return { ...labelsOf(options, series), show: true, align: 'right', offset: [0, -14], fontWeight: 700 };
}

function cartesian(options: ChartOptions, series: ChartSeries, index: number): Record_ {
  const type = typeOf(options, series);
  const { stacking } = options.plotOptions?.series ?? {};
  const isBar = type === 'column' || type === 'bar';
  const isSwapped = type === 'bar';
  const colour = series.color ?? options.colors?.[index % options.colors.length] ?? `var(--${PALETTE[index % PALETTE.length]})`;
  const isLine = type in LINES;
  // The library writes the figures of a line at its marks.
  const hasMarker = labelsOf(options, series)['show'] === true || series.marker?.enabled;
  // A single point between two gaps has no line to it: only a mark makes it visible.
  const isThere = (at: number): boolean => at in series.data && valueOf(series.data[at]) !== null;
  const isAlone = (at: number): boolean =>
    isLine && hasMarker === undefined && isThere(at) && !isThere(at - 1) && !isThere(at + 1);
  const hasAlone = series.data.some((_, at) => isAlone(at));
  const last = series.data.length - 1;
  const data = series.data.map((datum, at) => {
    const point = pointOf(datum, at);
    const value = valueOf(datum);
    const total = stacking === 'percent' ? totalAt(options, series, at) : undefined;
    const height = total ? (100 * (value ?? 0)) / total : value;
    const place = [point.x ?? at, type === 'heatmap' ? (point.y ?? 0) : height];
    if (type === 'heatmap') place.push(point.value ?? 0);
    const own = point.color ?? (series.colorByPoint ? `var(--${PALETTE[at % PALETTE.length]})` : undefined);
    // A figure on a part with its own colour needs a colour that can be read there.
    const isBeside = isBar && Boolean(stacking) && isSmallAndAlone(options, series, at);
    const label = isBeside ? { color: readableOn(), position: isSwapped ? 'right' : 'top' } : { color: readableOn(own) };
    return {
      value: isSwapped ? place.reverse() : place,
      ...(own && { itemStyle: { color: own } }),
      ...(isBar && stacking && (own || isBeside) && { label }),
      ...(hasAlone && !isAlone(at) && { symbol: 'none' }),
      // At the edges, the figures of a line stay clear of the axis.
      ...(isLine && last > 0 && (!at || at === last) && { label: { align: at ? 'right' : 'left' } }),
    };
  });
  const isPoint = type === 'scatter';
  return {
    name: series.name,
    type: isLine ? 'line' : isBar ? 'bar' : type,
    data,
    itemStyle: { color: colour },
    emphasis: { disabled: true },
    silent: series.enableMouseTracking === false,
    ...(stacking && isBar && { stack: series.stack ?? 'all' }),
    ...(isBar && { barMaxWidth: 48, barCategoryGap: '30%' }),
    ...(isLine && {
      ...LINES[type],
      lineStyle: { color: colour, width: 2 },
      symbol: 'circle',
      symbolSize: 6,
      showSymbol: hasMarker ?? hasAlone,
      ...(options.plotOptions?.series?.showsLatest && { endLabel: latestLabel(options, series) }),
      ...(LINES[type]?.['areaStyle'] !== undefined && {
        areaStyle: { color: series.fillColor ?? colour, opacity: series.fillColor ? 1 : 0.15 },
      }),
    }),
    // Partly transparent, so that places with many points are darker.
    ...(isPoint && { symbolSize: 9, itemStyle: { color: colour, opacity: 0.55 } }),
    // A border in the colour of the page parts the squares.
    ...(type === 'heatmap' && { itemStyle: { borderColor: 'var(--surface)', borderWidth: 2, borderRadius: 4 } }),
    label:
      isBar && stacking ? labelsOf(options, series, 'inside', colour) : labelsOf(options, series, isSwapped ? 'right' : 'top'),
  };
}

function axisOf(
  { chart, useUTC, plotOptions, series }: ChartOptions,
  axis: ChartAxis,
  isValue: boolean,
  room = Infinity,
): Record_ {
  const { categories, labels = {}, tickInterval, title, visible = true, opposite } = axis;
  const type =
    axis.type === 'datetime' ? 'time' : categories?.length ? 'category' : isValue ? 'value' : (axis.type ?? 'category');
  const write =
    labels.formatter ?? (type === 'time' ? (value: number | string) => dateLabel(axis, Number(value), useUTC) : undefined);
  const moments = type === 'time' ? series.flatMap(({ data }) => data.map((datum, at) => pointOf(datum, at).x ?? NaN)) : [];
  const [first, last] = [Math.min(...moments), Math.max(...moments)];
  const span = { first: axis.min ?? first, last: axis.max ?? last, point: first, unit: axis.unit };
  const widest = letter() * (moments.length ? dateLabel(axis, last, useUTC).length : 0) + DATE_GAP;
  const places = moments.length ? writtenPlaces(span, useUTC, Math.floor(room / widest)) : undefined;
  const isPercent = isValue && plotOptions?.series?.stacking === 'percent';
  const max = axis.max ?? (isPercent ? 100 : undefined);
  return {
    type: type === 'linear' ? 'value' : type,
    show: visible,
    position: opposite ? (isValue ? 'right' : 'top') : undefined,
    ...(categories && { data: categories }),
    min: axis.min,
    max,
    // Columns have their room already; for a chart with a single one, the library would add months.
    ...(type === 'time' && axis.min !== undefined && chart?.type !== 'bar' && { containShape: false }),
    name: title?.text,
    nameLocation: 'middle',
    nameGap: 32,
    // The axis may begin at another number than zero.
    ...(axis.type === 'linear' && { scale: true }),
    ...(type === 'time' && tickInterval && { minInterval: tickInterval }),
    ...(isValue && type === 'value' && { minInterval: 1, splitNumber: 4, ...(max === 100 && { interval: 25 }) }),
    ...(type !== 'time' && tickInterval && { interval: tickInterval }),
    axisLabel: {
      ...TEXT,
      show: labels.enabled !== false,
      hideOverlap: true,
      ...(places && { customValues: places }),
      // Where only some categories have a name, all of these names are written.
      ...(type === 'category' && categories?.includes('') && { interval: 0 }),
      ...(write ? { formatter: (value: number | string) => words(write(value)) } : {}),
      ...(isValue && !write && { formatter: (value: number) => `${formatNumber(value)}${isPercent ? ' %' : ''}` }),
    },
    axisLine: { show: !isValue, lineStyle: { color: 'var(--line)' } },
    axisTick: { show: false },
    splitLine: { show: isValue, lineStyle: { color: 'var(--line)' } },
  };
}

function dateLabel(axis: ChartAxis, moment: number, useUTC?: boolean): string {
  const usual = (axis.tickInterval ?? 0) >= 30 * DAY ? '%b %y' : '%e %b';
  return writePlace(axis, axis.labels?.format ?? usual, moment, useUTC);
}

function legendOf({ legend = {}, series }: ChartOptions, room: number): Record_ {
  const { enabled, layout = 'horizontal', align = 'left', verticalAlign = 'top', right } = legend;
  // The legend names the points of pies, and the series of all other charts.
  const entries = series.flatMap((entry) => [entry, ...entry.data.map(pointOf)]);
  const hidden = entries.filter(({ name, visible }) => name && visible === false).map(({ name }) => [name, false]);
  return {
    ...(hidden.length && { selected: Object.fromEntries(hidden) as Record_ }),
    show: enabled === true,
    type: 'scroll',
    orient: layout,
    left: align,
    top: verticalAlign,
    width: legend.width ?? (right && room - scaled(right)),
    icon: 'roundRect',
    itemWidth: 8,
    itemHeight: 8,
    itemGap: 16,
    textStyle: TEXT,
    inactiveColor: 'var(--line)',
    pageTextStyle: TEXT,
    pageIconColor: 'var(--ink-soft)',
  };
}

const parts = (series: ChartSeries) =>
  series.data.map((datum, at) => {
    const point: ChartPoint = pointOf(datum, at);
    return {
      name: point.name ?? '',
      value: valueOf(datum) ?? 0,
      itemStyle: { color: point.color ?? `var(--${PALETTE[at % PALETTE.length]})` },
    };
  });

/** How many letters a label beside a pie has at the most, such as "79 % (512)", and the pixels that its line takes. */
const PIE_LETTERS = 12;
const PIE_LINE = 35;

/** In a narrow chart, the pie leaves room for the labels beside it. */
function pie(options: ChartOptions, series: ChartSeries, type: ChartType, width: number, height: number): Record_ {
  const hole = options.plotOptions?.pie?.innerSize ?? (type === 'doughnut' ? 60 : 0);
  const label = labelsOf(options, series);
  const size = Math.min(width, height) / 2;
  const room = label['show'] ? width / 2 - PIE_LETTERS * letter() - PIE_LINE : size;
  const outer = Math.max(Math.min(0.7 * size, room), 0.35 * size);
  return {
    type: 'pie',
    name: series.name,
    data: parts(series),
    radius: [(outer * Number.parseFloat(String(hole))) / 100 || 0, outer],
    emphasis: { disabled: true },
    label,
  };
}

function treemap(options: ChartOptions, series: ChartSeries): Record_ {
  const look = {
    left: 0,
    right: 0,
    top: 0,
    bottom: 0,
    roam: false,
    nodeClick: false,
    breadcrumb: { show: false },
    emphasis: { disabled: true },
  };
  const label = { ...labelsOf(options, series), show: true, color: 'var(--light)', formatter: '{b}' };
  return { type: 'treemap', name: series.name, data: parts(series), ...look, label };
}

/** Words in a cloud may be whole sentences, which would be tiny: they are cut after so many letters. */
const MOST_LETTERS = 30;
const beginningOf = (text: string): string => (text.length > MOST_LETTERS ? `${text.slice(0, MOST_LETTERS).trim()}…` : text);

function wordcloud(series: ChartSeries): Record_ {
  const data = parts(series).map(({ itemStyle, name, value }) => ({
    name: beginningOf(name),
    value,
    textStyle: { color: itemStyle.color },
  }));
  const look = {
    shape: 'square',
    sizeRange: [12, 48],
    rotationRange: [0, 0],
    gridSize: 8,
    width: '100%',
    height: '100%',
    // Without this, words that are too wide would be left out.
    shrinkToFit: true,
  };
  return { type: 'wordCloud', name: series.name, data, ...look, textStyle: { fontFamily: TEXT.fontFamily, fontWeight: 700 } };
}

/** Names that are too long for the room beside the radar chart take two lines. */
function radar(options: ChartOptions, reach: number, half: number): Record_ {
  const names = options.xAxis?.categories ?? options.series[0]?.data.map((datum, at) => pointOf(datum, at).name ?? '') ?? [];
  const max =
    options.yAxis?.max ?? Math.max(...options.series.flatMap(({ data }) => data.map((datum) => valueOf(datum) ?? 0)), 1);
  const room = half - 0.65 * reach - NAME_GAP;
  return {
    radar: {
      radius: 0.65 * reach,
      indicator: names.map((name) => ({ name, max })),
      axisName: {
        ...TEXT,
        lineHeight: scaled(15),
        formatter: (name: string) => (name.length * letter() > room ? name.replace(/ (?=\S+$)/, '\n') : name),
      },
      splitLine: { lineStyle: { color: 'var(--line)' } },
      splitArea: { show: false },
    },
    series: options.series.map((series, index) => {
      const color = series.color ?? `var(--${PALETTE[index % PALETTE.length]})`;
      // Figures are found by their place: where one is missing, the others must not move up.
      const values = new Map(series.data.map((datum, at) => [pointOf(datum, at).x ?? at, valueOf(datum)]));
      const value = names.map((_, at) => values.get(at) ?? 0);
      const look = {
        itemStyle: { color },
        lineStyle: { color },
        areaStyle: { color, opacity: 0.12 },
        emphasis: { disabled: true },
      };
      return { type: 'radar', name: series.name, data: [{ name: series.name, value }], ...look };
    }),
  };
}

function colours({ colorAxis, series }: ChartOptions): Record_ {
  const stops = colorAxis?.stops ?? [
    [0, '#f1f1f1'],
    [1, '#44C3AA'],
  ];
  const values = series.flatMap(({ data }) => data.map((datum, at) => pointOf(datum, at).value ?? 0));
  const hasOwnZero = stops[1][0] < 0.01;
  return {
    show: false,
    dimension: 2,
    min: colorAxis?.min ?? 0,
    // The first colour stands for zero alone, the others for everything above.
    ...(hasOwnZero && { range: [stops[1][0], Math.max(...values, 1)] }),
    max: Math.max(...values, 1),
    inRange: { color: stops.slice(hasOwnZero ? 1 : 0).map(([, colour]) => colour) },
    outOfRange: { color: stops[0][1] },
  };
}
