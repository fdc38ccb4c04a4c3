/**
 * A chart as the client describes it, whatever library draws it: only `to-echarts.ts` knows that one. Colours may be theme
 * variables, such as "var(--accent)". Texts are plain; "<br/>" in a label breaks the line.
 */

export type ChartType =
  | ('line' | 'spline' | 'area' | 'areaspline' | 'column' | 'bar' | 'scatter' | 'heatmap')
  | ('pie' | 'doughnut' | 'radar' | 'treemap' | 'wordcloud');

export type TimeUnit = 'hour' | 'day' | 'week' | 'month' | 'year';

export interface ChartPoint {
  /** A moment in milliseconds on a time axis; else a number, or the place of a category. */
  x?: number;
  y?: number | null;
  /** Of a heat map. */
  value?: number | null;
  name?: string;
  color?: string;
  /** The records that it stands for. */
  keys?: string[] | null;
  [detail: string]: unknown;
}

export type ChartDatum = number | null | [x: number, y: number | null] | ChartPoint;

/** What formatters are given of a point. */
export interface LabelledPoint {
  x?: number;
  y: number | null;
  name: string;
  /** Of its slice, or of its part of a stack. */
  percentage?: number;
  /** Of its stack. */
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
  /** Under an area. */
  fillColor?: string;
  dataLabels?: DataLabels;
  stack?: string;
  visible?: boolean;
  marker?: { enabled?: boolean };
  /** A line that only guides the eye. */
  enableMouseTracking?: boolean;
  colorByPoint?: boolean;
}

export interface ChartAxis {
  type?: 'datetime' | 'category' | 'linear';
  categories?: string[];
  min?: number;
  max?: number;
  /** From one label to the next; on a time axis in milliseconds, where 30 days mean a month and 360 days a year. */
  tickInterval?: number | null;
  /** The time for which a point stands: below points, and nowhere between them, is their time written. */
  unit?: TimeUnit;
  title?: { text?: string };
  /** `format` is "{value:%e %b}", with the codes for parts of a date. */
  labels?: { enabled?: boolean; format?: string; formatter?: (value: number | string) => string };
  opposite?: boolean;
  visible?: boolean;
}

export interface ChartOptions {
  chart?: { type?: ChartType; height?: number; polar?: boolean };
  /** Shown in exports only. */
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
  };
  plotOptions?: {
    series?: {
      stacking?: 'normal' | 'percent' | null;
      dataLabels?: DataLabels;
      animation?: boolean;
      pointPadding?: number;
      /** A line that has no other figures bears its last one. */
      showsLatest?: boolean;
    };
    /** In per cent of the pie. */
    pie?: { innerSize?: string | number };
  };
  tooltip?: { enabled?: boolean; formatter?: LabelFormatter };
  colorAxis?: { min?: number; stops: [at: number, color: string][] };
  /** The moments of the points are clock times that are written as if they were in UTC. */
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
