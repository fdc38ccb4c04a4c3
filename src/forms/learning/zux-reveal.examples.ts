/*
 * Offers an example of two cards with both sides filled, enough to see one card turn back when the
 * other is turned.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-reveal';

export default examples('zux-reveal', {
  'To be turned': () => html`
    <zux-reveal
      .values=${[
        { frontside: 'Who comes first?', backside: 'Whoever is in the store.' },
        { frontside: 'And the telephone?', backside: 'It can ring three times.' },
      ]}
    ></zux-reveal>
  `,
});
