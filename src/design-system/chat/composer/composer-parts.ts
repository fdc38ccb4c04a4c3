/** The parts around the text of the composer, such as the preview of a link and quick reactions. */
import { html, nothing } from 'lit';
import { lateElement } from '../../cards/late-element';
import '../../foundation/components/zux-icon';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { type InputBarAdvancedOptions, QUICK_REACTIONS } from './composer-settings';

/** For buttons that must not take the focus from the text: it keeps the caret, and a phone keeps its keyboard open. */
export const keepFocus = (event: Event): void => event.preventDefault();

interface RoundButton {
  icon: string;
  label: string;
  act(event: Event): unknown;
  cssClass?: string;
  size?: string;
  color?: string;
}

export const roundButton = ({ icon, label, act, cssClass = '', size = 'medium', color }: RoundButton) => html`
  <button type="button" class="icon ${cssClass}" aria-label=${label} @mousedown=${keepFocus} @click=${act}>
    <zux-icon name=${icon} size=${size} color=${color ?? nothing}></zux-icon>
  </button>
`;

/** A line that says what the text is: an answer to somebody, or the change of a message. */
export function renderTopIndication({ topIndication, replyToUser }: InputBarAdvancedOptions, cancel: () => unknown) {
  if (!topIndication && !replyToUser) return nothing;
  return html`
    <div class="indications-container active">
      <span>
        ${
          topIndication
            ? translateKey(topIndication)
            : html`
                ${translateKey('REPLY_TO')}
                <bdi class="user-indication">${userDisplayName(replyToUser)}</bdi>
              `
        }
      </span>
      ${roundButton({ icon: 'close', label: translateKey('CANCEL'), act: cancel, size: 'small', color: 'dark-to-light' })}
    </div>
  `;
}

/** A preview of the page whose address is in the text. */
export function renderLinkPreview(linkPreviews: { url: string }[], drop: () => unknown) {
  const properties = {
    readonly: true,
    className: 'chat-preview',
    displayAllPreviews: false,
    displayErrorPreviews: false,
    canCloseLinkPreviews: true,
    linkPreviews,
    linkPreviewImgType: 'background',
  };
  const hear = (event: CustomEvent<{ linkPreviews?: unknown[] }>): void => {
    event.stopPropagation();
    if (!event.detail.linkPreviews?.length) drop();
  };
  return lateElement('zux-form-url', properties, { listeners: { linkPreviewChanged: hear } });
}

export const renderQuickReactions = (send: (reaction: string) => unknown) => html`
  <div class="reactions">
    ${translateKey('QUICKREACTIONS')}
    <div>
      ${QUICK_REACTIONS.map(
        (reaction) => html`
          <button
            type="button"
            class="icon"
            @mousedown=${(event: Event) => {
              keepFocus(event);
              send(reaction);
            }}
          >
            ${reaction}
          </button>
        `,
      )}
    </div>
  </div>
`;
