import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-copyright';

export default examples('zux-copyright', {
  'At the end of a page': () => html`
    <zux-copyright></zux-copyright>
  `,
});
