/*
 * Shows the collection with three described pictures, none of them opened yet.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-image-collection';

/**
 * An inline drawing of 600 by 450, which has the 4 / 3 shape of the tiles. All three entries share
 * it, so only their descriptions differ.
 */
const PICTURE =
  "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='600' height='450'%3E%3Crect width='100%25' height='100%25' fill='%23fcae49'/%3E%3Ccircle cx='300' cy='225' r='120' fill='%23fff8'/%3E%3C/svg%3E";

export default examples('zux-form-image-collection', {
  'Pictures to open': () => html`
    <zux-form-image-collection
      .values=${['The door', 'The till', 'The window'].map((description) => ({ image: PICTURE, description }))}
    ></zux-form-image-collection>
  `,
});
