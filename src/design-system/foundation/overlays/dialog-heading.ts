import { html } from 'lit';
import '../components/zux-button';
import '../components/zux-icon';
import { translateKey } from '../helpers/texts';
import { dismissTopModal } from './presenters';

/** How a dialog begins: the button that closes it without an answer, and its title. */
export const dialogHeading = (dialog: HTMLElement, title: string) => html`
  <zux-button
    shape="circular"
    fill="transparent"
    color="ink"
    aria-label=${translateKey('CLOSE')}
    @click=${() => dismissTopModal(undefined, dialog)}
  >
    <zux-icon name="close"></zux-icon>
  </zux-button>
  <h2>${title}</h2>
`;
