/** Grey shapes instead of cards that are still loading. */
import { html } from 'lit';
import '@design-system/cards/placeholder/zux-card-placeholder';
import { hasOwnBox } from '../state/display-types';
import type { ZuxGridComponent } from '../zux-grid';

/**
 * Card types that get more placeholders than the others; see the count below.
 */
const SMALL_CARDS = ['card-list', 'card-plan', 'card-cell'];

export function renderPlaceholders(grid: ZuxGridComponent) {
  const { cardType: displayType, entityType, isFramed, pageSize = 3, direction } = grid;
  // A framed 'card-list' with a page size of 5 gets 5 shapes and an unframed one 20. Any other
  // card type gets 3, whatever its page size. The default of 3 applies only if pageSize is
  // undefined.
  const count = SMALL_CARDS.includes(displayType) ? (isFramed ? pageSize : 20) : 3;
  // An empty string also tells the container below to take the class 'own-boxes', so each list has
  // the box either around its entries or in its cards.
  const box = hasOwnBox(displayType) ? '' : 'box';
  return html`
    <div
      class="rows placeholders ${displayType} ${direction === 'horizontal' ? 'slides' : ''} ${box ? '' : 'own-boxes'}"
      aria-busy="true"
    >
      ${Array.from(
        { length: count },
        () => html`
          <div class="entry ${box}">
            <div class="row inner">
              <div class="card">
                <zux-card-placeholder .displayType=${displayType} .entityType=${entityType}></zux-card-placeholder>
              </div>
            </div>
          </div>
        `,
      )}
    </div>
  `;
}
