/*
 * Shows three pages with dots. The inline height replaces the element's own 100%, which needs a
 * parent of known height.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-ion-slide';
import './zux-ion-slides';

export default examples('zux-ion-slides', {
  'Three pages': () => html`
    <zux-ion-slides pager style="height:12rem">
      ${['Before', 'After', 'Next time'].map(
        (title) => html`
          <zux-ion-slide><h3 style="margin:auto">${title}</h3></zux-ion-slide>
        `,
      )}
    </zux-ion-slides>
  `,
});
