import { html, nothing } from 'lit';
import '../components/zux-icon-button';
import { dismissTopModal } from './presenters';

/** The button that closes a dialog without an answer. */
export const closeButton = (close: (event: Event) => unknown, slot?: 'start') => html`
  <zux-icon-button icon="close" slot=${slot ?? nothing} text="CLOSE" @click=${close}></zux-icon-button>
`;

/** The top of a dialog: the button that closes it without an answer, and its title. */
export const dialogHeading = (dialog: HTMLElement, title: string) => html`
  ${closeButton(() => dismissTopModal(undefined, dialog))}
  <h1>${title}</h1>
`;
