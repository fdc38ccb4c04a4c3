/** A notice: what has happened, and when. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateStoredText } from '@helpers/text';
import { baseStyles } from '../../foundation/theme/base-styles';
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import type { CardText } from '../card-entry';
import { ClassedElement } from '../classed-element';
import { renderNoticeMedia } from '../notice-media';

/**
 * Takes its parts as separate properties, not as one entry. Whether the notice is read is not a
 * property: the styles take it from the class `unread` on the host, so whoever places the card has
 * to set that class.
 */
@customElement('zux-card-notification')
export class ZuxCardNotificationComponent extends ClassedElement {
  /**
   * For `unread`, the box shadow spreads the tint by the same distance on all four sides. The
   * negative insets of the clip path let it show beyond the box, but trim it above and below to a
   * smaller token than at the sides. The clip path also rounds the corners, so a change to the
   * shadow's spread needs a matching change there.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
        border-radius: var(--border-radius-08);
        color: var(--ink-soft);
        font-size: var(--font-size-14);
        line-height: 1.4;
      }
      :host(.unread) {
        background: var(--app-color-10);
        /* Fills the whole row, up to its edge. */
        border-radius: 0;
        box-shadow: 0 0 0 var(--spacing-16) var(--app-color-10);
        clip-path: inset(calc(var(--spacing-12-deprecated) * -1) calc(var(--spacing-16) * -1) round var(--border-radius-08));
      }
      .outer-container {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-12-deprecated);
      }
      .words {
        flex: 1 1 11rem;
        min-width: 0;
      }
      .title,
      .body {
        display: -webkit-box;
        -webkit-box-orient: vertical;
        -webkit-line-clamp: 3;
        overflow: hidden;
        overflow-wrap: anywhere;
      }
      .title {
        color: var(--ink);
        font-weight: var(--font-weight-700);
      }
      .right {
        display: flex;
        flex: none;
        flex-direction: column;
        align-items: flex-end;
        gap: var(--spacing-04);
        margin-inline-start: auto;
      }
      .time {
        font-size: var(--font-size-12);
      }
      :host(.unread) .time {
        color: ${legible('var(--app-color)')};
        font-weight: var(--font-weight-700);
      }
      .media {
        width: 2rem;
        height: 2rem;
        border-radius: var(--border-radius-04);
        overflow: hidden;
      }
      .media > * {
        display: block;
        width: 100%;
        height: 100%;
      }
    `,
  ];

  @property() notificationTitle?: string;
  @property() body?: CardText;
  /** Formatted already. */
  @property() timeAgo?: string;
  /**
   * Is enough by itself to open the right-hand column, even without `timeAgo`.
   */
  @property() imgSrc?: string;
  /**
   * Is handed on to `renderNoticeMedia`, so it changes nothing while `imgSrc` is empty.
   */
  @property({ type: Boolean }) instant = false;

  protected override render() {
    const { notificationTitle, body, timeAgo, imgSrc } = this;
    // Leaves out the whole element for missing or empty content, so no blank line remains. The
    // `bdi` keeps a text written in the other direction from reordering what stands around it.
    const text = (className: string, content: CardText | undefined) =>
      content
        ? html`
            <div class=${className}><bdi>${translateStoredText(content)}</bdi></div>
          `
        : nothing;
    return html`
      <div class="outer-container">
        <slot name="item-left"></slot>
        <div class="words">${text('title', notificationTitle)} ${text('body', body)}</div>
        ${
          timeAgo || imgSrc
            ? html`
                <div class="right">
                  <bdi class="time">${timeAgo}</bdi>
                  ${
                    imgSrc
                      ? html`
                          <div class="media">${renderNoticeMedia(imgSrc, this.instant)}</div>
                        `
                      : nothing
                  }
                </div>
              `
            : nothing
        }
      </div>
    `;
  }
}
