/*
 * Shows one text that mixes a Markdown list, bold words and a link with a paragraph of markup.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-markdown';

const TEXT = `Before you open:

- check the **shop window**
- read the [house rules](https://rules.example)

<p>Thank you, <em>all of you</em>.</p>`;

export default examples('zux-markdown', {
  'A list, a link and markup': () => html`
    <zux-markdown content=${TEXT}></zux-markdown>
  `,
});
