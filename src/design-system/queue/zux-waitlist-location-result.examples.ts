/*
 * Shows the result page in three situations: waiting with a place and a code, booked for a video
 * call while the data is out of date, and over. Texts and numbers are given as attributes, but the
 * dates have to be set as properties.
 */
import { html } from 'lit';
import { examples } from '../testing/examples';
import './zux-waitlist-location-result';

const code = 'https://example.org/#/missionviewer?mode=waitlist&id=1';

export default examples('zux-waitlist-location-result', {
  'In line': () => html`
    <zux-waitlist-location-result
      locationName="Lyon Part-Dieu"
      state="WAITING"
      position="3"
      waitTime="480"
      qrcodeUrl=${code}
    ></zux-waitlist-location-result>
  `,
  'A booked call, without a connection': () => html`
    <zux-waitlist-location-result
      locationName="Lyon Part-Dieu"
      state="BOOKED"
      callType="videocall"
      .date=${new Date(2030, 4, 3, 15, 30)}
      .outdatedSince=${new Date(2030, 4, 3, 9, 12)}
    ></zux-waitlist-location-result>
  `,
  Over: () => html`
    <zux-waitlist-location-result locationName="Lyon Part-Dieu" state="COMPLETE"></zux-waitlist-location-result>
  `,
});
