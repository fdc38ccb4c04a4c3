/*
 * Shows zux-scratch-card with a picture as its cover and a text on a coloured background below it.
 * The first entry of scratchValues is the cover, and the second is what it hides.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-scratch-card';

const PICTURE =
  "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='600' height='450'%3E%3Crect width='100%25' height='100%25' fill='%237577ff'/%3E%3Ccircle cx='300' cy='225' r='120' fill='%23fff8'/%3E%3C/svg%3E";

export default examples('zux-scratch-card', {
  'With a text below': () => html`
    <zux-scratch-card
      .scratchValues=${[
        { mode: 'IMAGE' as const, image: PICTURE },
        { mode: 'TEXT' as const, text: 'Thirty days, with the receipt', bgColor: '#fcae49' },
      ]}
    ></zux-scratch-card>
  `,
});
