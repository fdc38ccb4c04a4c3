/** A card that leads to a step or a record; the page around it handles the click. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import '../zux-tag';
import '../zux-truncate';

/**
 * Draws one button with an icon, the texts and an arrow. It attaches no click listener: a native
 * click crosses the shadow root and bubbles on, so a listener on `zux-recap-link` itself receives
 * it. The real button makes the card reachable by keyboard, where Enter and Space raise the same
 * click.
 */
@customElement('zux-recap-link')
export class ZuxRecapLink extends ZuxElement {
  /**
   * `min-width: 0` on the text lets it become narrower than its content. Without it a long heading
   * would push the circle out of the card, and `zux-truncate` would have no reason to shorten it.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      button {
        all: unset;
        box-sizing: border-box;
        display: flex;
        align-items: center;
        gap: var(--spacing-16);
        width: 100%;
        min-height: 5.6rem;
        padding: var(--spacing-16);
        border-radius: var(--border-radius-08);
        color: var(--ink);
        background: var(--surface);
        box-shadow: var(--tile-shadow);
        cursor: pointer;
      }
      zux-tag {
        flex: none;
        border-radius: 50%;
      }
      .text {
        flex: 1;
        min-width: 0;
      }
      zux-truncate {
        font-weight: var(--font-weight-700);
      }
      small {
        color: var(--ink-soft);
        font-size: var(--font-size-12);
      }
      .circle {
        display: flex;
        flex: none;
        align-items: center;
        justify-content: center;
        width: 2rem;
        height: 2rem;
        border-radius: 50%;
        background: var(--sunken);
      }
    `,
  ];

  @property() heading = '';
  /**
   * Without it, or with an empty text, the small line is left out and the heading stands alone.
   */
  @property() subheading?: string;
  /**
   * The icon in the round tag at the start, not the arrow at the end, which is fixed.
   */
  @property() icon = 'left';

  protected override render() {
    return html`
      <button>
        <zux-tag size="large" icon=${this.icon} color="app-color-20" iconOnlyColor="app-color"></zux-tag>
        <span class="text">
          <zux-truncate content=${this.heading} showEllipsisButton></zux-truncate>
          ${
            this.subheading
              ? html`
                  <small>${this.subheading}</small>
                `
              : nothing
          }
        </span>
        <span class="circle"><zux-icon name="right" size="small" color="stable-alt"></zux-icon></span>
      </button>
    `;
  }
}
