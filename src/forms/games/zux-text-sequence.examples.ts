/*
 * Shows zux-text-sequence with a heading and three texts, enough for a middle step at which both
 * arrows are visible.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-text-sequence';

export default examples('zux-text-sequence', {
  'One after the other': () => html`
    <zux-text-sequence
      heading="Before you open"
      .texts=${['Look along the shelf.', 'Bring the oldest to the front.', 'Take out what ended yesterday.']}
    ></zux-text-sequence>
  `,
});
