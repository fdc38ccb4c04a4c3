/*
 * Shows zux-polyglot with a stored text that mixes a %COMMENT% key with plain words.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-polyglot';

export default examples('zux-polyglot', {
  'A title with a key in it': () => html`
    <zux-polyglot text="%COMMENT%: summer window display"></zux-polyglot>
  `,
});
