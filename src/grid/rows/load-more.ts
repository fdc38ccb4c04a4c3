/** The end of the loaded rows. More are loaded when the user scrolls there, or by a button. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import { translateKey } from '@helpers/texts';
import '@design-system/widgets/lists/zux-ion-infinite-scroll';
import type { ZuxIonInfiniteScroll } from '@design-system/widgets/lists/zux-ion-infinite-scroll';
import '@design-system/widgets/lists/zux-ion-infinite-scroll-content';
import type { ZuxGridComponent } from '../zux-grid';

export function renderLoadMore(grid: ZuxGridComponent) {
  const { isLocal, forceLocalInfiniteScroll, isFramed, entityType, loadMoreButton, infiniteScrollDisabled, paging } = grid;
  // A local list already holds its records, so it ends here unless forceLocalInfiniteScroll is
  // set. A framed list gets no way to load more, even when forced.
  const canHaveMore = (!isLocal || forceLocalInfiniteScroll) && !isFramed && entityType !== 'googlemaps';
  // After a failure, the button from renderFailure is the way to continue, so no second one is
  // offered here.
  if (!canHaveMore || !grid.shown.length || grid.failure || grid.chosenOnly) return nothing;
  if (loadMoreButton) {
    // Disabling removes the button altogether, whereas the scroll element below stays in place and
    // is merely switched off.
    return infiniteScrollDisabled
      ? nothing
      : html`
          <zux-button class="load-more" fill="transparent" color="text-color" @click=${() => paging.next(null)}>
            ${translateKey('LOADMORE')}
          </zux-button>
        `;
  }
  // Paging receives the element that fired the event, while the button passes null because it has
  // no such element. The event is stopped here so that listeners further out do not react to it
  // too.
  return html`
    <zux-ion-infinite-scroll
      ?disabled=${infiniteScrollDisabled}
      @ionInfinite=${(event: Event) => {
        event.stopPropagation();
        paging.next(event.target as ZuxIonInfiniteScroll);
      }}
    >
      <zux-ion-infinite-scroll-content loadingSpinner="dots"></zux-ion-infinite-scroll-content>
    </zux-ion-infinite-scroll>
  `;
}
