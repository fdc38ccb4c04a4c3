import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-collapsible';
import './zux-copyright';
import './zux-display-increment';
import './zux-location-heading';

const store = { title: 'Lyon Part-Dieu', address: '17 rue du Docteur Bouchut, Lyon', countVisits: 12 };

export default examples('zux-location-heading', {
  'A store': () => html`
    <zux-location-heading .location=${store} .lastVisitDate=${'2024-05-14T16:30:00'}></zux-location-heading>
  `,
  'An important one': () => html`
    <zux-location-heading .location=${{ ...store, vip: true }}></zux-location-heading>
  `,
  'Small companions': () => html`
    <div style="max-width:20rem">
      <zux-collapsible header="Opening hours" icon="time">Monday to Saturday, 10:00 to 20:00</zux-collapsible>
      <zux-collapsible header="Contact" .collapsed=${false}>Camille Roux</zux-collapsible>
      <zux-display-increment .changeValue=${12.5}></zux-display-increment>
      <zux-display-increment .changeValue=${-3}></zux-display-increment>
      <zux-copyright></zux-copyright>
    </div>
  `,
});
