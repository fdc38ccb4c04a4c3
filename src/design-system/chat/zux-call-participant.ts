/**
 * Somebody in a call, large or small: his picture or the screen that he shares, else his avatar. The picture is silent,
 * since people are heard whether or not they are shown; only a recording plays with its sound.
 *
 * @fires ended
 * @fires errored
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import '../foundation/components/zux-icon-button';
import '../foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/zux-avatar';
import type { CallAction, CallParticipant } from './call-participant';

/**
 * One tile has two modes, chosen by `participant.address`. With an address, `render` shows a
 * recording with the browser's controls; without one, it shows the live tile, and `updated` then
 * attaches the stream to the video that `render` has put in place.
 */
@customElement('zux-call-participant')
export class ZuxCallParticipant extends ZuxElement {
  /**
   * The video fills the tile out of the flow, so the grid centres the avatar alone. Name and
   * actions come after the video in the template and therefore lie above it. A camera picture is
   * cropped to fill the tile, while `whole` keeps the edges of a screen or recording visible. The
   * actions are hidden by opacity, which leaves them reachable by keyboard, and `:focus-within`
   * then reveals them.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: grid;
        place-items: center;
        min-width: 0;
        min-height: 0;
        overflow: hidden;
        border-radius: var(--border-radius-08);
        background: var(--anthracite);
        color: var(--light);
      }
      video {
        position: absolute;
        inset: 0;
        width: 100%;
        height: 100%;
        object-fit: cover;
      }
      video.whole {
        object-fit: contain;
      }
      video.mirrored {
        transform: scaleX(-1);
      }
      .name {
        position: absolute;
        inset: auto auto var(--spacing-08) var(--spacing-08);
        display: flex;
        align-items: center;
        gap: var(--spacing-04);
        max-width: calc(100% - var(--spacing-16));
        padding: var(--spacing-02) var(--spacing-08);
        border-radius: var(--border-radius-04);
        background: var(--dark-60);
        font-size: var(--font-size-12);
      }
      bdi {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .actions {
        position: absolute;
        inset: var(--spacing-08) var(--spacing-08) auto auto;
        display: flex;
        gap: var(--spacing-04);
        opacity: 0;
        transition: opacity calc(var(--motion) * 0.2s);
      }
      :host(:hover) .actions,
      .actions:focus-within {
        opacity: 1;
      }
      @media (hover: none) {
        .actions {
          display: none;
        }
      }
    `,
  ];

  @property({ attribute: false }) participant?: CallParticipant;
  /**
   * `icon`, `title` and `color` are functions called at each render, so a button follows its state
   * only when the tile renders again. A recording shows no actions.
   */
  @property({ attribute: false }) actions: CallAction[] = [];
  /** The participant is the user himself: his picture is mirrored. */
  @property({ type: Boolean }) isLocal = false;
  /** Changes whenever something about the participant has changed, as `participant` stays the same object. */
  @property({ attribute: false }) version?: unknown;
  /**
   * Looked up afresh at each access, which matters because the recording and the live tile have
   * separate video elements.
   */
  @query('video') private screen?: HTMLVideoElement;

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    // A missing stream becomes null, the value that an empty `srcObject` has. When a stream goes
    // away, null differs from the old one, so it is detached and `play` is not called.
    const stream = this.participant?.stream ?? null;
    // Updates come often, and assigning the same stream again would restart the picture. A
    // recording is left alone, as `srcObject` would take precedence over its `src`.
    if (!this.screen || this.participant?.address || this.screen.srcObject === stream) return;
    this.screen.srcObject = stream;
    // `play` fails when another stream takes the place of this one before it starts.
    if (stream) this.screen.play().catch(() => undefined);
  }

  protected override render() {
    const { participant, isLocal } = this;
    if (!participant) return nothing;
    const { userInfo, address, isScreen, isMuted } = participant;
    // Media events do not bubble, so the host emits its own `ended` and `errored` for the owner to
    // hear.
    if (address) {
      return html`
        <video
          class="whole"
          src=${address}
          controls
          autoplay
          playsinline
          @ended=${() => this.emit('ended')}
          @error=${() => this.emit('errored')}
        ></video>
      `;
    }
    // A shared screen needs only a stream; a camera must also be reported as on. With a stream but
    // `hasPicture` false, the avatar shows while the video stays in place, hidden, with its stream
    // attached.
    const hasPicture = Boolean(participant.stream) && (isScreen || participant.hasPicture);
    const { userId: _id, name: username, avatarUrl: imageData } = userInfo;
    // `muted` is set as a property because the attribute only gives the initial state. The user's
    // own shared screen is not mirrored, or its text would read backwards.
    return html`
      ${
        hasPicture
          ? nothing
          : html`
              <zux-avatar size="large" aria-hidden="true" .user=${{ _id, username, imageData }}></zux-avatar>
            `
      }
      <video
        class="${isScreen ? 'whole' : ''} ${isLocal && !isScreen ? 'mirrored' : ''}"
        .muted=${true}
        playsinline
        ?hidden=${!hasPicture}
      ></video>
      <span class="name">
        ${
          isMuted
            ? html`
                <zux-icon name="mute-microphone" size="extra-small" role="img" aria-label=${translateKey('ISMUTED')}></zux-icon>
              `
            : nothing
        }
        <bdi>${isLocal ? translateKey('ZUVEXAYOU') : username}</bdi>
      </span>
      ${this.actions.length ? this.renderActions() : nothing}
    `;
  }

  /**
   * The click is stopped before the handler runs, so that pressing an action does not also count
   * as a click on the tile or whatever surrounds it.
   */
  private renderActions() {
    return html`
      <div class="actions">
        ${this.actions.map(
          ({ icon, title, color, handler }) => html`
            <zux-icon-button
              icon=${icon()}
              size="small"
              color=${color()}
              aria-label=${title()}
              @click=${(event: Event) => {
                event.stopPropagation();
                handler(event);
              }}
              fill="solid"
            ></zux-icon-button>
          `,
        )}
      </div>
    `;
  }
}
