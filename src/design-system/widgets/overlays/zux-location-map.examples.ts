/*
 * Shows the card of a store with a position and of one without, where title and address remain but
 * map and directions button are missing.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-location-map';

const store = { title: 'Lyon Part-Dieu', address: '17 rue du Docteur Bouchut, 69003 Lyon, France', _geoloc: [4.857, 45.761] };

export default examples('zux-location-map', {
  'A store': () => html`
    <zux-location-map .location=${store}></zux-location-map>
  `,
  'Nobody knows where': () => html`
    <zux-location-map .location=${{ ...store, _geoloc: undefined }}></zux-location-map>
  `,
});
