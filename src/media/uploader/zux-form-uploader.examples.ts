/*
 * Shows the uploader in two states: a single table with nothing chosen, and several pictures where
 * one is a stored address and the other a File.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-uploader';

export default examples('zux-form-uploader', {
  'One table': () => html`
    <zux-form-uploader .extensions=${['csv', 'xlsx']}></zux-form-uploader>
  `,
  'Pictures, some chosen': () => html`
    <zux-form-uploader
      multiple
      maxFiles="3"
      maxFileSize="10MB"
      .extensions=${['image/*']}
      .value=${['https://example.com/window.jpg', new File(['x'], 'shelf.png', { type: 'image/png' })]}
    ></zux-form-uploader>
  `,
});
