/*
 * Draws the filter in three sizes, and the index also picks the state: small has no caption and
 * shows its placeholder, medium has a caption but stays closed, and large, at index 2, is
 * expanded.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-filter';

export default examples('zux-form-filter', {
  Sizes: () => html`
    <div style="display:grid;gap:16px;max-width:15rem">
      ${(['small', 'medium', 'large'] as const).map(
        (size, index) => html`
          <zux-form-filter
            size=${size}
            icon="filter"
            placeholder="Score"
            caption=${index ? 'Over 80' : ''}
            ?expanded=${index > 1}
          >
            <label>
              <input type="checkbox" checked />
              Over 80
            </label>
          </zux-form-filter>
        `,
      )}
    </div>
  `,
});
