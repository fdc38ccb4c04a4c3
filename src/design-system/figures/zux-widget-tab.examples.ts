/*
 * Shows the tab in two rows: with the ring, which stays unless `useProgress` is false, and as
 * plain figures. Numbers and false are bound as properties, because `value` and `useProgress`
 * can't be set by attribute.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-widget-tab';

const row = 'display:flex;gap:0.5rem;padding-bottom:1rem';

/**
 * The plain 0.456 is written with two decimals, as 0.46 and a percent sign, while 98.4 is rounded
 * to 98.
 */
export default examples('zux-widget-tab', {
  'One of a row': () => html`
    <div style=${row}>
      <zux-widget-tab header="COMPLETION" .value=${75} isPercentage isActive></zux-widget-tab>
      <zux-widget-tab header="COMPLIANCE" help="COMPLIANCE" .value=${93} isPercentage></zux-widget-tab>
      <zux-widget-tab header="STORES" .value=${60}></zux-widget-tab>
      <zux-widget-tab header="SCORING" disabled></zux-widget-tab>
    </div>
  `,
  'Without a ring': () => html`
    <div style=${row}>
      <zux-widget-tab header="AVAILABLE" .useProgress=${false} .value=${1240} removeArrow></zux-widget-tab>
      <zux-widget-tab header="COMPLETION" .useProgress=${false} .value=${0.456} isPercentage removeArrow></zux-widget-tab>
      <zux-widget-tab header="SALES" .useProgress=${false} .value=${98.4} currency="€" isActive removeArrow></zux-widget-tab>
    </div>
  `,
});
