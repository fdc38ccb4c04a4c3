/*
 * Shows the start page twice: with three ways in and a wait of 1500 seconds, which reads as 25
 * minutes, and closed, with none.
 */
import { html } from 'lit';
import { examples } from '../testing/examples';
import './zux-waitlist-location-start';

export default examples('zux-waitlist-location-start', {
  'With all ways': () => html`
    <zux-waitlist-location-start
      header="Lyon Part-Dieu"
      waitTime="1500"
      allowWaitlist
      allowBooking
      allowCallAndCollect
    ></zux-waitlist-location-start>
  `,
  Closed: () => html`
    <zux-waitlist-location-start header="Lyon Part-Dieu"></zux-waitlist-location-start>
  `,
});
