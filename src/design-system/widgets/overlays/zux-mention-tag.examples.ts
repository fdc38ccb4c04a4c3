/*
 * Puts a person and a link into one sentence: data-id makes the first tag a person, and data-url
 * makes the second a link.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-mention-tag';

export default examples('zux-mention-tag', {
  'People and links within a text': () => html`
    <div>
      <zux-mention-tag data-id="1">@Camille Roux</zux-mention-tag>
      has put the photos on
      <zux-mention-tag data-type="url" data-url="https://marigold.example">marigold.example</zux-mention-tag>
    </div>
  `,
});
