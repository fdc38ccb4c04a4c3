/*
 * Feeds the widget one tab of each kind: a target with unit, picture and subtitle, and a rate with
 * two parts. The target stands first, so the rate appears only after a change of tab.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-home-widget';
import type { KpiHomeWidget } from './zux-home-widget';

const definition: KpiHomeWidget = {
  tabs: [
    { title: 'SALES', item: { type: 'target', unit: '€ ', value: 128400, icon: 'store', subtitle: 'LAST7DAYS' } },
    {
      title: 'MISSIONS',
      item: {
        type: 'rate',
        value: 72,
        subitems: [
          { icon: 'check', value: 36, title: 'FINISHED' },
          { icon: 'alarm', value: 14, title: 'LATE' },
        ],
      },
    },
  ],
};

export default examples('zux-home-widget', {
  'A target and a rate': () => html`
    <zux-home-widget style="max-width:24rem" .definition=${definition}></zux-home-widget>
  `,
});
