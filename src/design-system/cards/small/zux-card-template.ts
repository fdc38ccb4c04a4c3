/** A template to start from. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { wordsOfMarkup } from '../../foundation/fields/user-markup';
import { translateStoredText } from '@helpers/text';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/zux-img';
import '../../widgets/zux-tag';
import { ClassedElement } from '../classed-element';

/**
 * The fields are typed as unknown, so the card tests `icon` and `text` with `typeof` before it
 * calls them. `handler` is never called here, only passed on.
 */
interface TemplateAction {
  icon?: unknown;
  text?: unknown;
  handler?: unknown;
}

/**
 * Selection is shown through the class `selected` on the host. The card reports clicks on its
 * action buttons, but does not itself react to a click elsewhere on it.
 */
@customElement('zux-card-template')
export class ZuxCardTemplateComponent extends ClassedElement {
  /**
   * The height is the sum of the four rows: 6 + 2.88 + 2.88 + 2.115 = 13.875rem, so a change to
   * one row has to be made in both places. The actions are positioned absolutely and take up no
   * row; their `z-index` lifts them above the dark layer over the picture. The `::after` of a
   * button widens its clickable area by 8px on each side, so neighbouring buttons need a gap of at
   * least 16px to keep those areas apart.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: grid;
        grid-template-rows: 6rem 2.88rem 2.88rem 2.115rem;
        height: 13.875rem;
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
        color: var(--ink-soft);
        font-size: var(--font-size-12);
        overflow: hidden;
        transition: background calc(var(--motion) * 250ms);
      }
      :host(.selected) {
        background: var(--app-color-10);
        box-shadow: none;
      }
      .image {
        position: relative;
        background: var(--stable);
      }
      zux-img {
        width: 100%;
        height: 100%;
      }
      .image::after {
        content: '';
        position: absolute;
        inset: 0;
        background: var(--dark-20);
      }
      .actions {
        position: absolute;
        inset: var(--spacing-08) var(--spacing-08) auto;
        z-index: 1;
        display: flex;
        justify-content: flex-end;
        gap: var(--spacing-16);
      }
      button {
        all: unset;
        position: relative;
        display: flex;
        cursor: pointer;
      }
      button::after {
        content: '';
        position: absolute;
        inset: -8px;
      }
      button:focus-visible {
        outline: 2px solid var(--light);
      }
      .heading,
      .description {
        align-self: center;
        display: -webkit-box;
        -webkit-box-orient: vertical;
        -webkit-line-clamp: 2;
        margin: 0 var(--spacing-12-deprecated);
        overflow: hidden;
        line-height: 1.25;
        overflow-wrap: anywhere;
      }
      .heading {
        color: var(--ink);
        font-size: var(--font-size-14);
        font-weight: var(--font-weight-700);
      }
      .description {
        -webkit-line-clamp: 3;
        align-self: start;
      }
      .tags {
        display: flex;
        align-items: center;
        gap: var(--spacing-04);
        padding: 0 var(--spacing-12-deprecated);
        overflow: hidden;
      }
      zux-tag {
        flex: none;
        max-width: 100%;
      }
    `,
  ];

  @property() image?: string;
  @property() heading?: string;
  @property() description?: string;
  /**
   * Null and an empty list both leave out the row of tags; the card keeps its height, since the
   * rows are fixed.
   */
  @property({ attribute: false }) tags?: string[] | null;
  @property({ attribute: false }) topRightActions?: readonly TemplateAction[] | null;

  /**
   * The boxes for picture, heading and description are drawn even when empty. The grid fills its
   * rows in order, so leaving one out would move everything after it up into a row of the wrong
   * height. Only the tags may be missing, because they come last.
   */
  protected override render() {
    const { image, heading = '', description = '', tags } = this;
    return html`
      <div class="image">
        ${
          image
            ? html`
                <zux-img .src=${image}></zux-img>
              `
            : nothing
        }
      </div>
      <div class="heading"><bdi>${translateStoredText(heading)}</bdi></div>
      <div class="description"><bdi>${wordsOfMarkup(translateStoredText(description))}</bdi></div>
      ${
        tags?.length
          ? html`
              <div class="tags">
                ${tags.map(
                  (tag) => html`
                    <zux-tag class="inverse-color" color="app-color">${tag}</zux-tag>
                  `,
                )}
              </div>
            `
          : nothing
      }
      ${this.renderActions()}
    `;
  }

  private renderActions() {
    // An action without an icon function is dropped, even if it has a text: the button shows
    // nothing but its icon. The text becomes its accessible label.
    const actions = (this.topRightActions ?? []).filter(({ icon }) => typeof icon === 'function');
    if (!actions.length) return nothing;
    // Stopping the click keeps it from also reaching a listener around the card, which would take
    // it for a click on the card itself. The handler travels with the `action` event, and whoever
    // listens decides what to do with it.
    return html`
      <div class="actions">
        ${actions.map(
          ({ icon, text, handler }) => html`
            <button
              aria-label=${typeof text === 'function' ? String(text()) : nothing}
              @click=${(event: Event) => {
                event.stopPropagation();
                this.emit('action', handler);
              }}
            >
              <zux-icon name=${String((icon as () => unknown)())} color="light"></zux-icon>
            </button>
          `,
        )}
      </div>
    `;
  }
}
