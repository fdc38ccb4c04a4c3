/*
 * Shows the card of a KPI in four states: with a column chart, with a single figure, while loading
 * and after a failure. All of them share one definition, and the chart's configuration is computed
 * from two rows when the module loads.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { getChartConfig } from '../display/chart';
import type { ChartDefinition } from '../kpi-type';
import './zux-kpi-container';

const definition: ChartDefinition = { title: 'Missions by region', type: 'column', showValues: true };
const config = getChartConfig(definition, [
  { _id: 'North', value: 12 },
  { _id: 'South', value: 7 },
]);
/**
 * The chart fills the height that its card leaves, so the card needs one. The single figure does
 * without, as its content has no minimum height.
 */
const style = 'height:20rem';

export default examples('zux-kpi-container', {
  'A chart': () => html`
    <zux-kpi-container
      style=${style}
      heading="Missions by region"
      .definition=${definition}
      .config=${config}
    ></zux-kpi-container>
  `,
  'A figure': () => html`
    <zux-kpi-container
      type="micro"
      heading="Finished"
      .definition=${definition}
      .config=${{ value: '1,204', title: '+12 %' }}
    ></zux-kpi-container>
  `,
  'Still loading': () => html`
    <zux-kpi-container style=${style} heading="Missions by region" isLoading .definition=${definition}></zux-kpi-container>
  `,
  'Without figures': () => html`
    <zux-kpi-container style=${style} heading="Missions by region" hasFailed .definition=${definition}></zux-kpi-container>
  `,
});
