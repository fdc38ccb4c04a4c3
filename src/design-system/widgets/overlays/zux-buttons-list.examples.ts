/*
 * Shows a row of three configured buttons, of which only two appear because the first reports
 * itself invisible.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-buttons-list';

export default examples('zux-buttons-list', {
  'At the end of the line': () => html`
    <zux-buttons-list
      .buttons=${[{ text: 'Hidden', isVisible: () => false }, { text: 'Back' }, { text: 'Next', color: 'app-color' }]}
    ></zux-buttons-list>
  `,
});
