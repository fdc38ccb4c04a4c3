/*
 * Shows the heading of a store with twelve visits, once with the date of the last one, and once as
 * an important store without a date.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-location-heading';

const store = { title: 'Lyon Part-Dieu', address: '17 rue du Docteur Bouchut, Lyon', countVisits: 12 };

export default examples('zux-location-heading', {
  'A store': () => html`
    <zux-location-heading .location=${store} .lastVisitDate=${'2024-05-14T16:30:00'}></zux-location-heading>
  `,
  'An important one': () => html`
    <zux-location-heading .location=${{ ...store, vip: true }}></zux-location-heading>
  `,
});
