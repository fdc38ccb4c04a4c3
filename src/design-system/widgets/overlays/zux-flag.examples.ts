/*
 * Draws three countries in each of the three shapes, so nine flags with a shadow. The lowercase
 * "en" takes the path from a language code to the British flag.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-flag';

export default examples('zux-flag', {
  Shapes: () => html`
    <div style="display:flex;gap:16px;align-items:center">
      ${(['square', 'rectangular', 'circle'] as const).map((shape) =>
        ['FR', 'en', 'JP'].map(
          (country) => html`
            <zux-flag country=${country} shape=${shape} has-shadow></zux-flag>
          `,
        ),
      )}
    </div>
  `,
});
