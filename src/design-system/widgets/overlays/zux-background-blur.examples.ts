/*
 * Shows a heading over a blurred picture that is built into the page as an SVG.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-background-blur';

/**
 * The SVG must be encoded, because the # of its colours would otherwise start the fragment of the
 * address.
 */
const picture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="240"><rect width="400" height="240" fill="#7577ff"/><circle cx="200" cy="120" r="60" fill="#fff"/></svg>',
)}`;

export default examples('zux-background-blur', {
  'Over a blurred picture': () => html`
    <zux-background-blur style="height:6rem;color:#fff" .imageUrl=${picture}>
      <h3 style="margin:0;padding:16px">Summer window</h3>
    </zux-background-blur>
  `,
});
