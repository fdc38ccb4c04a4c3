/** Who has read a message, and when. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon-button';
import '../foundation/components/zux-icon';
import { formatDate } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { dismissTopModal, presentModal } from '../foundation/overlays/presenters';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/zux-avatar';
import '../widgets/zux-header';
import '../widgets/zux-ion-content';
import '../widgets/zux-navbar';
import { type ChatMessageDisplay, dateOfToken } from './chat-message-display';
import './zux-chat-message';

/**
 * `showChatMessageInfo` creates this element, fills its properties and presents it as a modal; the
 * button in its header closes it again through `dismissTopModal`, passing the dialog itself along.
 */
@customElement('zux-chat-message-dialog')
export class ZuxChatMessageDialog extends ZuxElement {
  /**
   * The host is a column with the header on top and the content beneath. `pointer-events: none` on
   * the message works together with `inert` in the template: the message is there to be looked at,
   * and neither pointer nor keyboard can act on it.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        height: 100%;
        min-height: 20rem;
        background: var(--surface);
      }
      .body {
        padding: var(--spacing-16);
      }
      zux-chat-message {
        pointer-events: none;
      }
      time {
        display: block;
        text-align: center;
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
      h2 {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        margin: var(--spacing-24) 0 var(--spacing-08);
        font-size: var(--font-size-16);
      }
      ul {
        margin: 0;
        padding: 0;
        list-style: none;
      }
      li {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        padding-block: var(--spacing-08);
        border-top: var(--border-width-01) solid var(--line);
      }
      li > bdi {
        flex: 1;
        min-width: 0;
      }
      li > span,
      p {
        font-size: var(--font-size-14);
        color: var(--ink-soft);
      }
    `,
  ];

  /**
   * Nothing is rendered until this is set.
   */
  @property({ attribute: false }) message?: ChatMessageDisplay;
  @property({ type: Boolean }) isGroup = false;
  /**
   * Decides only the colour of the double tick. It comes from the caller and is not worked out
   * from the list of readers, so the two have to be kept in agreement there.
   */
  @property({ type: Boolean }) receivedByOthers = false;

  protected override render() {
    const { message } = this;
    if (!message) return nothing;
    // A message without options or without this list counts as read by nobody, and a sentence
    // takes the place of the list.
    const readers = message.options?.messageRecievedInfo ?? [];
    const icon = this.receivedByOthers ? 'app-color' : 'stable';
    // The message is spread into a new object so that `readonly` does not end up on the caller's
    // own. A web host gets a cross at the end of the bar, others an arrow at its start. `readTime`
    // is a token, which `dateOfToken` must turn into a date before it is formatted, once for the
    // day and once for the time.
    return html`
      <zux-header>
        <zux-navbar .centerTitle=${false}>
          ${translateKey('MESSAGEINFO')}
          <zux-icon-button
            icon=${isWebHost(this) ? 'close' : 'left'}
            slot=${isWebHost(this) ? 'end' : 'start'}
            text="CLOSE"
            @click=${() => dismissTopModal(undefined, this)}
          ></zux-icon-button>
        </zux-navbar>
      </zux-header>
      <zux-ion-content>
        <div class="body">
          <time>${message.time ? formatDate(message.time, 'L LT') : nothing}</time>
          <zux-chat-message .message=${{ ...message, readonly: true }} .isLast=${true} inert></zux-chat-message>
          <h2>
            <zux-icon name="double-tick" size="small" color=${icon}></zux-icon>
            ${translateKey('READBY')}
          </h2>
          ${
            readers.length
              ? html`
                  <ul>
                    ${readers.map(
                      ({ recievedBy, readTime }) => html`
                        <li>
                          <zux-avatar .user=${recievedBy} size="small"></zux-avatar>
                          <bdi>${userDisplayName(recievedBy)}</bdi>
                          <span>
                            ${formatDate(dateOfToken(readTime), 'L')}
                            <b>${formatDate(dateOfToken(readTime), 'LT')}</b>
                          </span>
                        </li>
                      `,
                    )}
                  </ul>
                `
              : html`
                  <p>${translateKey('READBYNOBODY')}</p>
                `
          }
        </div>
      </zux-ion-content>
    `;
  }
}

/** `receivedByOthers`: everybody else has read the message. */
export async function showChatMessageInfo(
  message: ChatMessageDisplay,
  isGroup: boolean,
  receivedByOthers: boolean,
): Promise<void> {
  // The decorator above has registered the tag by the time this runs, so the result is already a
  // full `ZuxChatMessageDialog` and the cast holds.
  const dialog = document.createElement('zux-chat-message-dialog') as ZuxChatMessageDialog;
  // The properties are set before the dialog is presented, so its first render already has the
  // message. The message is handed over by reference, not copied.
  Object.assign(dialog, { message, isGroup, receivedByOthers });
  // Awaited, so a failure to present reaches the caller.
  await presentModal(dialog, null, '', 'slideXEnterAnimation', 'slideXLeaveAnimation', true);
}
