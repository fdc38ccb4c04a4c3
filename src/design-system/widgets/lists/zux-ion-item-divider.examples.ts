/*
 * Shows the divider as a sticky heading and in a colour. The frame is only 240 px high, so that
 * the sections have to scroll.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-ion-scroll';
import './zux-ion-item';
import './zux-ion-item-divider';
import './zux-ion-list';

/**
 * A sticky element stays within its parent, so the div around each section makes the heading of
 * Lyon leave when that of Paris arrives. The button has no size and gets the small one from the
 * divider.
 */
const section = (title: string, names: string[]) => html`
  <div>
    <zux-ion-item-divider sticky>
      ${title}
      <zux-button slot="end">See all</zux-button>
    </zux-ion-item-divider>
    ${names.map(
      (name) => html`
        <zux-ion-item>${name}</zux-ion-item>
      `,
    )}
  </div>
`;

export default examples('zux-ion-item-divider', {
  'Stays while its section is read': () => html`
    <div style="position:relative;height:240px">
      <zux-ion-scroll>
        <zux-ion-list>
          ${section('Lyon', ['Bellecour', 'Part-Dieu', 'Confluence', 'Croix-Rousse'])}
          ${section('Paris', ['Rivoli', 'Opéra', 'Bercy', 'Batignolles', 'Belleville'])}
        </zux-ion-list>
      </zux-ion-scroll>
    </div>
  `,
  Coloured: () => html`
    <zux-ion-item-divider color="app-color">Today</zux-ion-item-divider>
  `,
});
