/*
 * Shows a store with all four contact fields filled, so that both the contact section and the
 * information with its markup are drawn.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-location-info';

export default examples('zux-location-info', {
  'Contact and what one should know': () => html`
    <zux-location-info
      .location=${{
        contactname: 'Camille Bernard',
        contactemail: 'camille@marigold.example',
        contactphone: '+33 4 72 00 00 00',
        info: 'Deliveries by the <b>back door</b>, before 9.<br>The lift takes pallets up to 400 kg.',
      }}
    ></zux-location-info>
  `,
});
