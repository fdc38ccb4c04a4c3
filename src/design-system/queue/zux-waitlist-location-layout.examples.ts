/*
 * Offers one example of the waitlist layout, with a plain paragraph in its slot.
 */
import { html } from 'lit';
import { examples } from '../testing/examples';
import './zux-waitlist-location-layout';

export default examples('zux-waitlist-location-layout', {
  'Around a text': () => html`
    <zux-waitlist-location-layout>
      <p>Lyon Part-Dieu</p>
    </zux-waitlist-location-layout>
  `,
});
