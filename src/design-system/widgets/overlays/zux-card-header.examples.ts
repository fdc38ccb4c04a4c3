/*
 * Shows a title above a picture, both given in one entry.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-card-header';

/**
 * Encoded because the # in the colours would otherwise start the fragment of the address.
 */
const picture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="240"><rect width="400" height="240" fill="#7577ff"/><circle cx="200" cy="120" r="60" fill="#fff"/></svg>',
)}`;

export default examples('zux-card-header', {
  'Above a list': () => html`
    <zux-card-header .entry=${{ title: 'What do you want to create?', img: picture }}></zux-card-header>
  `,
});
