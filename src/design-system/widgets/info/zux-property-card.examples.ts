/*
 * Shows a card with three kinds of row: plain text, a number with its unit, and a number with a
 * change of 4, drawn as +4%.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import './zux-property-card';

export default examples('zux-property-card', {
  'Of a store': () => html`
    <zux-property-card
      .properties=${[
        { title: 'Address', value: '5 Place Grenette, 38000 Grenoble', icon: 'location' },
        { title: 'Surface', value: 320, extraSymbol: ' m²', icon: 'layout' },
        { title: 'Visitors a day', value: 410, variation: 4, icon: 'users' },
      ]}
    ></zux-property-card>
  `,
});
