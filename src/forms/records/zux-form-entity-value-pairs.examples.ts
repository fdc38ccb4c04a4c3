/*
 * Shows the field with three stores to pick from and Lyon already in a row, so that two more picks
 * reach the maximum.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-entity-value-pairs';

const stores = ['Lyon', 'Grenoble', 'Annecy'].map((title) => ({ _id: title, title }));

export default examples('zux-form-entity-value-pairs', {
  'Stores with two values each': () => html`
    <div style="max-width:480px">
      <zux-form-entity-value-pairs
        entityType="locations"
        max="3"
        .values=${stores}
        .value=${[{ entity: stores[0], values: ['12', 'Window'] }]}
      ></zux-form-entity-value-pairs>
    </div>
  `,
});
