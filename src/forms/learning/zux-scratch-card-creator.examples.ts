/*
 * Offers the scratch card field without a value and with an empty cover above a coloured text,
 * which opens the inputs for text and background.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-scratch-card-creator';

export default examples('zux-scratch-card-creator', {
  Empty: () => html`
    <zux-scratch-card-creator></zux-scratch-card-creator>
  `,
  'With a text below': () => html`
    <zux-scratch-card-creator
      .value=${[{}, { mode: 'TEXT' as const, text: 'Well done', bgColor: '#fcae49' }]}
    ></zux-scratch-card-creator>
  `,
});
