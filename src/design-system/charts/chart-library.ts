/** The chart library with what the client uses of it. It loads with the first chart. */
import { BarChart, HeatmapChart, LineChart, PieChart, RadarChart, ScatterChart, TreemapChart } from 'echarts/charts';
import {
  GridComponent,
  LegendComponent,
  LegendScrollComponent,
  RadarComponent,
  TooltipComponent,
  VisualMapComponent,
} from 'echarts/components';
import { type ECharts, init, use } from 'echarts/core';
import { LabelLayout } from 'echarts/features';
import { SVGRenderer } from 'echarts/renderers';

use([BarChart, HeatmapChart, LineChart, PieChart, RadarChart, ScatterChart, TreemapChart, SVGRenderer]);
use([GridComponent, LegendComponent, LegendScrollComponent, RadarComponent, TooltipComponent, VisualMapComponent, LabelLayout]);

export type { ECharts };
export const drawIn = (element: HTMLElement): ECharts => init(element, null, { renderer: 'svg' });

/** Draws a chart that is not on the screen, to make a picture of it. */
export const drawAway = (width: number, height: number): ECharts =>
  init(null, null, { renderer: 'svg', ssr: true, width, height });
