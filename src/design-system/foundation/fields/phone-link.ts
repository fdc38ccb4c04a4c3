/** A telephone number that can be tapped to call it, also within a row that opens something else. */
import { html } from 'lit';

export const phoneLink = (number: string) => html`
  <a class="phone-link" href="tel:${number.replace(/[^\d+*#]/g, '')}" dir="ltr" @click=${stop} @keydown=${stop}>${number}</a>
`;

const stop = (event: Event): void => event.stopPropagation();
