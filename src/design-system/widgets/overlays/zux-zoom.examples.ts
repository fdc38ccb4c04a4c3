/*
 * Sets up one example of the zoom element, with a small drawn picture in an animated frame.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-zoom';

/**
 * Encoded because the # of a colour would otherwise begin the fragment of the address.
 */
const picture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="240"><rect width="400" height="240" fill="#7577ff"/><circle cx="200" cy="120" r="60" fill="#fff"/></svg>',
)}`;

export default examples('zux-zoom', {
  'Two fingers, a double tap or the wheel': () => html`
    <zux-zoom animated style="width:20rem;max-width:100%">
      <img src=${picture} alt="" style="display:block;width:100%" />
    </zux-zoom>
  `,
});
