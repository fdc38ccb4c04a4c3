/*
 * Provides two examples of the quoted message by host class: above the composer, where it has a
 * close button, and within a message, where a document without words shows its filename.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-chat-message-preview';

const author = { _id: 'ada', firstName: 'Ada', lastName: 'Martin' };

export default examples('zux-chat-message-preview', {
  'Above the composer': () => html`
    <zux-chat-message-preview
      class="input-bar"
      .message=${{ author, content: 'Could the sign stand a little further left?', type: 'text' }}
    ></zux-chat-message-preview>
  `,
  'A document within a message': () => html`
    <zux-chat-message-preview
      class="sent"
      .message=${{ author, payload: { _filename: 'Opening hours.pdf' }, type: 'document' }}
    ></zux-chat-message-preview>
  `,
});
