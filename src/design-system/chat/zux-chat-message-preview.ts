/**
 * A message that another one answers, in short: who wrote it and what. Above the composer (class "input-bar") it can be
 * taken away; within a message (class "sent") it stays.
 *
 * @fires closed
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { ChatMessageType, chatMessageMediaType } from '@helpers/chat-media';
import { videoPosterUrl } from '@helpers/media-url';
import { userDisplayName } from '@helpers/text';
import { words } from '@helpers/words';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/zux-avatar';
import type { AvatarUser } from '../widgets/zux-avatar';
import '../widgets/zux-img';

/**
 * What the preview needs of a message. Each field may be missing, and `render` has a fallback or
 * leaves out the part concerned.
 */
export interface QuotedMessage {
  author?: AvatarUser | null;
  content?: string | null;
  /**
   * Either the address of the media itself, or an object that holds the address and the filename
   * separately.
   */
  payload?: string | { _filename?: string; _downloadURL?: string } | null;
  type?: string | null;
  timetoken?: string;
}

/**
 * Looked up by the type that `chatMessageMediaType` returns. A type without an entry, such as
 * plain text, gets no icon.
 */
const ICONS: Partial<Record<string, string>> = {
  photo: 'camera',
  gif: 'gif',
  video: 'videocamera',
  audio: 'microphone',
  document: 'file',
  videocall: 'videocamera',
};
/**
 * Translation keys, used when a message has neither words nor a filename. A `videocall` has an
 * icon but no entry here, so without words its line shows the icon alone.
 */
const NAMES: Partial<Record<string, string>> = {
  photo: 'PHOTO',
  gif: 'GIF',
  video: 'VIDEO',
  audio: 'AUDIO',
  document: 'DOCUMENT',
};
/**
 * Audio and documents can have an address too, but it leads to nothing that `zux-img` could show.
 */
const WITH_PICTURE: string[] = [ChatMessageType.photo, ChatMessageType.gif, ChatMessageType.video];

@customElement('zux-chat-message-preview')
export class ZuxChatMessagePreview extends ZuxElement {
  /**
   * Entering and `dismiss` mirror each other: both move by 3rem and fade. `enter` names only its
   * start, so it ends in the element's normal state. Durations are multiplied by `--motion`, so 0
   * switches the movement off. The `min-width: 0` rules let flex items shrink below their text,
   * without which long names would push the row wider instead of ending in an ellipsis.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-width: 0;
        padding-inline-start: var(--spacing-08);
        border-inline-start: 3px solid var(--app-color);
        font-size: var(--font-size-14);
      }
      :host(.input-bar) {
        height: 3.125rem;
        margin-bottom: var(--spacing-08);
        animation: enter calc(var(--motion) * 0.2s);
      }
      :host(.dismiss) {
        transform: translateY(3rem);
        opacity: 0;
        transition: all calc(var(--motion) * 0.2s);
      }
      :host(.sent) {
        padding-block: var(--spacing-04);
        padding-inline-end: var(--spacing-08);
        border-radius: var(--border-radius-04);
        background: rgb(0 0 0 / 0.15);
      }
      @keyframes enter {
        from {
          transform: translateY(3rem);
          opacity: 0;
        }
      }
      .words {
        flex: 1;
        min-width: 0;
      }
      .author,
      .line {
        display: flex;
        align-items: center;
        gap: var(--spacing-04);
      }
      .author {
        font-weight: var(--font-weight-700);
      }
      bdi,
      .line > span {
        min-width: 0;
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      zux-img {
        flex: none;
        width: 2rem;
        height: 2rem;
        max-height: 2.125rem;
        border-radius: var(--border-radius-04);
        overflow: hidden;
      }
      button {
        all: unset;
        flex: none;
        display: grid;
        place-items: center;
        width: 2.5rem;
        height: 2.5rem;
        cursor: pointer;
      }
    `,
  ];

  /**
   * Without a message the content is empty, but the host keeps its own styles, such as the
   * coloured border.
   */
  @property({ attribute: false }) message?: QuotedMessage | null;

  protected override render() {
    const { message } = this;
    if (!message) return nothing;
    const { author, content, payload } = message;
    const address = typeof payload === 'string' ? payload : payload?._downloadURL;
    // The type is judged from the stated type, the address and the words together, so it can
    // differ from `message.type`. Icon, name and picture all depend on this result.
    const type = chatMessageMediaType({ type: message.type, payload: address, message: content });
    const [icon, name] = [ICONS[type], NAMES[type]];
    // A video is represented by its poster, as its own address is not a picture. Without an
    // address, `videoPosterUrl` is not called and no picture appears.
    const picture = address && type === ChatMessageType.video ? videoPosterUrl(address) : address;
    // `typeof null` is also 'object', hence the `?.` after the check.
    const filename = typeof payload === 'object' ? payload?._filename : undefined;
    // The line shows the first of these that is not empty: the words, the filename, the translated
    // name of the type. A document without words shows 'Opening hours.pdf', a photo without words
    // the translation of PHOTO. The host's class is read during rendering, and changing it later
    // does not cause a new render, so `input-bar` should be there from the start for the close
    // button to appear.
    return html`
      <div class="words ${type}">
        <div class="author">
          ${
            author
              ? html`
                  <zux-avatar .user=${author} size="extra-small"></zux-avatar>
                `
              : nothing
          }
          <bdi>${userDisplayName(author) || translateKey('USERDEACTIVATED')}</bdi>
        </div>
        <div class="line">
          ${
            icon
              ? html`
                  <zux-icon name=${icon} size="small"></zux-icon>
                `
              : nothing
          }
          <span dir="auto">${words(content) || filename || (name && translateKey(name))}</span>
        </div>
      </div>
      ${
        picture && WITH_PICTURE.includes(type)
          ? html`
              <zux-img type="background" .src=${picture}></zux-img>
            `
          : nothing
      }
      ${
        this.classList.contains('input-bar')
          ? html`
              <button type="button" aria-label=${translateKey('CLOSE')} @click=${() => this.emit('closed')}>
                <zux-icon name="close" size="small"></zux-icon>
              </button>
            `
          : nothing
      }
    `;
  }
}
