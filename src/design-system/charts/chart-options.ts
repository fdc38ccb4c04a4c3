/**
 * A chart as the client describes it, whatever library draws it: only `to-echarts.ts` knows that library. Colours may be
 * theme variables, such as "var(--accent)". Texts are plain; "<br/>" in a label breaks the line.
 */

export type ChartType =
  | ('line' | 'spline' | 'area' | 'areaspline' | 'column' | 'bar' | 'scatter' | 'heatmap')
  | ('pie' | 'doughnut' | 'radar' | 'treemap' | 'wordcloud');

export type TimeUnit = 'hour' | 'day' | 'week' | 'month' | 'year';

export interface ChartPoint {
  /** On a time axis a moment in milliseconds, else a number or the index of a category. */
  x?: number;
  y?: number | null;
  /** The figure of a square in a heat map. */
  value?: number | null;
  name?: string;
  color?: string;
  /** The ids of the records that the point stands for. */
  keys?: string[] | null;
  [detail: string]: unknown;
}

export type ChartDatum = number | null | [x: number, y: number | null] | ChartPoint;

/** What functions that write labels get to know about a point. */
export interface LabelledPoint {
  x?: number;
  y: number | null;
  name: string;
  /** The point's share of its pie or stack. */
  percentage?: number;
  /** The sum of the point's pie or stack. */
  total?: number;
  index: number;
  series: { name: string; data: readonly ChartDatum[] };
  point: ChartPoint;
}

export type LabelFormatter = (point: LabelledPoint) => string;

export interface DataLabels {
  enabled?: boolean;
  formatter?: LabelFormatter;
  color?: string;
}

export interface ChartSeries {
  name: string;
  type?: ChartType;
  data: ChartDatum[];
  color?: string;
  /** The colour under an area. */
  fillColor?: string;
  dataLabels?: DataLabels;
  stack?: string;
  visible?: boolean;
  marker?: { enabled?: boolean };
  /** `false` for a line that only guides the eye. */
  enableMouseTracking?: boolean;
  colorByPoint?: boolean;
}

export interface ChartAxis {
  type?: 'datetime' | 'category' | 'linear';
  categories?: string[];
  min?: number;
  max?: number;
  /** The distance from one label to the next; on a time axis in milliseconds, where 30 days mean a month and 360 days a year. */
  tickInterval?: number | null;
  /** The unit of time that a point stands for: labels stand only below points, never between them. */
  unit?: TimeUnit;
  /** Where the period begins that is counted: the first point may stand for a part of its unit. */
  from?: number;
  title?: { text?: string };
  /** `format` is a text such as "{value:%e %b}", with codes for the parts of a date. */
  labels?: { enabled?: boolean; format?: string; formatter?: (value: number | string) => string };
  opposite?: boolean;
  visible?: boolean;
}

export interface ChartOptions {
  chart?: { type?: ChartType; height?: number; polar?: boolean };
  /** The title of the axis; only exported charts show it. */
  title?: { text?: string };
  colors?: string[];
  series: ChartSeries[];
  xAxis?: ChartAxis;
  yAxis?: ChartAxis;
  legend?: {
    enabled?: boolean;
    layout?: 'horizontal' | 'vertical';
    align?: 'left' | 'center' | 'right';
    verticalAlign?: 'top' | 'middle' | 'bottom';
    width?: number;
    /** What stays free at its right, in pixels of the usual text size. */
    right?: number;
  };
  plotOptions?: {
    series?: {
      stacking?: 'normal' | 'percent' | null;
      dataLabels?: DataLabels;
      animation?: boolean;
      pointPadding?: number;
      /** Where a line shows no figures, write its last one all the same. */
      showsLatest?: boolean;
    };
    /** The size of the hole in the middle, in percent of the pie. */
    pie?: { innerSize?: string | number };
  };
  tooltip?: { enabled?: boolean; formatter?: LabelFormatter };
  colorAxis?: { min?: number; stops: [at: number, color: string][] };
  /** The moments of the points are local clock times, written as if they were in UTC. */
  useUTC?: boolean;
  exporting?: { showTable?: boolean };
}

export const isChartEmpty = ({ series }: ChartOptions): boolean => !series?.some(({ data }) => data?.length);

export const valueOf = (datum: ChartDatum): number | null => {
  if (Array.isArray(datum)) return datum[1];
  return typeof datum === 'object' && datum !== null ? (datum.y ?? datum.value ?? null) : datum;
};

export const pointOf = (datum: ChartDatum, index: number): ChartPoint => {
  if (Array.isArray(datum)) return { x: datum[0], y: datum[1] };
  return typeof datum === 'object' && datum !== null ? datum : { x: index, y: datum };
};
