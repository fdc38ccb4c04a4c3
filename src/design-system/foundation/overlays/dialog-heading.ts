import { html, nothing } from 'lit';
import '../components/zux-button';
import '../components/zux-icon';
import { translateKey } from '@helpers/texts';
import { dismissTopModal } from './presenters';

/** The button that closes a dialog without an answer. */
export const closeButton = (close: (event: Event) => unknown, slot?: 'start') => html`
  <zux-button
    slot=${slot ?? nothing}
    shape="circular"
    fill="transparent"
    color="ink"
    aria-label=${translateKey('CLOSE')}
    @click=${close}
  >
    <zux-icon name="close"></zux-icon>
  </zux-button>
`;

/** The top of a dialog: the button that closes it without an answer, and its title. */
export const dialogHeading = (dialog: HTMLElement, title: string) => html`
  ${closeButton(() => dismissTopModal(undefined, dialog))}
  <h1>${title}</h1>
`;
