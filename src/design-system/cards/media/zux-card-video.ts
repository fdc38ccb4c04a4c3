/**
 * The frame of one live video, with round items over its lower edge. The user's own camera is shown as in a mirror; a
 * shared screen and other people, marked "screen-sharing" or "others", are not.
 */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Holds no stream itself: the page puts its video into the default slot, a text into `placeholder`
 * and the round items into `status`. How the frame looks is steered from outside, by classes,
 * custom properties and `size`.
 */
@customElement('zux-card-video')
export class ZuxCardVideo extends ZuxElement {
  /**
   * `::slotted` reaches only direct children of the host, so a video wrapped in another element is
   * neither mirrored nor sized. In `.fit` the sizes are `!important`, to win over sizes that the
   * page or an inline style gives the video.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: flex;
        flex-direction: column;
        align-items: center;
        justify-content: center;
        width: var(--video-container-width, 100%);
        height: var(--video-container-height, auto);
        overflow: hidden;
        background: var(--dark);
        color: var(--light);
      }
      :host(.mobile) {
        height: 100%;
      }
      :host([size='small']) {
        width: 9.375rem;
        height: 6.875rem;
      }
      :host([size='small'].minimized) {
        width: 5rem;
        height: 3.5rem;
      }
      @media (orientation: portrait) {
        :host([size='small'].minimized) {
          width: 3.5rem;
          height: 5rem;
        }
      }
      .placeholder {
        position: absolute;
        inset: 50% 0 auto;
        transform: translateY(-50%);
        text-align: center;
      }
      .remote-media {
        width: 100%;
        height: 100%;
      }
      ::slotted(video) {
        display: block;
        max-width: 100%;
        margin: auto;
        transform: scaleX(-1);
      }
      ::slotted(video:is(.screen-sharing, .others)) {
        transform: none;
      }
      :host(.fit) ::slotted(video) {
        width: 100% !important;
        height: 100% !important;
      }
      :host(.absolute) ::slotted(video) {
        position: absolute;
      }
      .status-bar {
        position: absolute;
        inset: auto 0 0;
        z-index: 11;
        display: flex;
        align-items: center;
        justify-content: center;
        gap: var(--status-bar-gap, 0.3125rem);
        height: var(--status-bar-height, 4.6875rem);
        background: var(--dark);
      }
      :host(.transparent) .status-bar {
        background: none;
      }
      .status-bar.empty {
        display: none;
      }
      ::slotted([slot='status']) {
        display: grid;
        place-items: center;
        width: var(--status-item-size, 3.125rem);
        height: var(--status-item-size, 3.125rem);
        border-radius: 50%;
        color: var(--light);
      }
      ::slotted([slot='status'].danger) {
        background: var(--danger);
      }
      ::slotted([slot='status'].success) {
        background: var(--success);
      }
      ::slotted([slot='status'].app-color) {
        background: var(--app-color);
      }
      ::slotted([slot='status'].dark) {
        background: var(--anthracite);
      }
    `,
  ];

  /**
   * Reflected because the styles match the attribute on the host; without it, a size set as a
   * property would change nothing.
   */
  @property({ reflect: true }) size?: string;

  /**
   * Runs when items come or go and hides the bar while it has none.
   */
  private readonly onItems = ({ target }: Event): void => {
    const slot = target as HTMLSlotElement;
    // Only elements count, so stray white space does not keep the bar open. With two items the
    // length is 2 and `empty` is taken off; with none it is put on.
    slot.parentElement?.classList.toggle('empty', !slot.assignedElements().length);
  };

  /**
   * The bar starts as `empty`, since a slot that never gets an item sends no slotchange. The class
   * text is static, so a later drawing does not undo what onItems has toggled.
   */
  protected override render() {
    return html`
      <div class="placeholder"><slot name="placeholder"></slot></div>
      <div class="remote-media"><slot></slot></div>
      <div class="status-bar empty"><slot name="status" @slotchange=${this.onItems}></slot></div>
    `;
  }
}
