/*
 * Shows a rise of 12.5, a fall of 3 and no change, one below the other.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-display-increment';

export default examples('zux-display-increment', {
  'Up, down and unchanged': () =>
    [12.5, -3, 0].map(
      (change) => html`
        <zux-display-increment .changeValue=${change}></zux-display-increment>
      `,
    ),
});
