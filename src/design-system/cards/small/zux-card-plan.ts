/** A course plan: picture, name and state. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import { translateStoredText } from '@helpers/text';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { renderTag } from '../../widgets/render-tag';
import '../../widgets/zux-img';
import { ZuxCard } from '../zux-card';

/**
 * Draws everything from the inherited `entry`. The class `web` on the host changes only the
 * layout: the picture shrinks to a fixed size and stands beside the words instead of above them.
 */
@customElement('zux-card-plan')
export class ZuxCardPlanComponent extends ZuxCard {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
      }
      .outer-container {
        display: flex;
        flex-direction: column;
        gap: var(--spacing-08);
      }
      .image {
        height: 8rem;
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        overflow: hidden;
      }
      zux-img {
        width: 100%;
        height: 100%;
      }
      .words {
        display: flex;
        flex: 1;
        flex-wrap: wrap;
        align-items: center;
        gap: var(--spacing-04) var(--spacing-08);
        min-width: 0;
      }
      .heading {
        color: var(--ink);
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-700);
        line-height: 1.3;
        overflow-wrap: anywhere;
      }
      :host(.web) .outer-container {
        flex-direction: row;
        align-items: center;
        gap: var(--spacing-16);
      }
      :host(.web) .image {
        flex: none;
        width: 4.125rem;
        height: 2.8125rem;
      }
    `,
  ];

  protected override render() {
    const { entry } = this;
    // Until an entry is set there is nothing to take apart, and the destructuring below would
    // throw.
    if (!entry) return nothing;
    const { imgSrc, heading, tagElements, isGridCell } = entry;
    // A missing picture leaves no empty box behind, because its container goes with it.
    // `isGridCell` becomes the picture's `instant`, and counts as false when absent. Tags share
    // one wrapping row with the heading and appear even without it. Only `innerHTML`, `color` and
    // `size` of a tag are passed on, so any further field it carries has no effect on this card.
    return html`
      <div class="outer-container">
        ${
          imgSrc
            ? html`
                <div class="image"><zux-img .src=${imgSrc} .instant=${isGridCell ?? false}></zux-img></div>
              `
            : nothing
        }
        <div class="words">
          ${
            heading
              ? html`
                  <div class="heading"><bdi>${translateStoredText(heading)}</bdi></div>
                `
              : nothing
          }
          ${(tagElements ?? []).map(({ innerHTML, color, size }) => renderTag({ innerHTML, color, size }))}
        </div>
      </div>
    `;
  }
}
