/*
 * Shows the infinite scroll at either end of a list whose rows are made up on request. Each
 * ionInfinite event leads to load, which waits, adds a page, draws and then calls complete, after
 * which the element may ask again.
 */
import { html, render } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-ion-scroll';
import './zux-ion-infinite-scroll';
import type { ZuxIonInfiniteScroll } from './zux-ion-infinite-scroll';
import './zux-ion-infinite-scroll-content';
import './zux-ion-item';
import './zux-ion-list';

/**
 * With 5 rows a page, the eighth request reaches 40 and disables the element.
 */
const PAGE = 5;
const LAST = 40;

/** A list whose rows take a while to arrive. */
function list(position: 'top' | 'bottom') {
  const rows: number[] = [];
  const frame = document.createElement('div');
  frame.style.cssText = 'position:relative;height:320px;background:var(--surface)';
  const load = async ({ target }: Event): Promise<void> => {
    await new Promise((resolve) => setTimeout(resolve, 600));
    for (let count = 0; count < PAGE; count++) rows.push(rows.length + 1);
    // The rows are drawn before complete is called, because complete starts the work that restores
    // the place or looks for space left to fill.
    draw();
    (target as ZuxIonInfiniteScroll).complete();
  };
  const draw = (): void => {
    const further = html`
      <zux-ion-infinite-scroll position=${position} ?disabled=${rows.length >= LAST} @ionInfinite=${load}>
        <zux-ion-infinite-scroll-content loadingText="Loading…"></zux-ion-infinite-scroll-content>
      </zux-ion-infinite-scroll>
    `;
    const shown = position === 'top' ? rows.toReversed() : rows;
    const content = shown.map(
      (row) => html`
        <zux-ion-item>Message ${row}</zux-ion-item>
      `,
    );
    render(
      html`
        <zux-ion-scroll showScrollbar>
          ${position === 'top' ? further : ''}
          <zux-ion-list>${content}</zux-ion-list>
          ${position === 'bottom' ? further : ''}
        </zux-ion-scroll>
      `,
      frame,
    );
  };
  // The first drawing has no rows; the element requests them by itself, as the area is not filled.
  draw();
  return html`
    ${frame}
  `;
}

export default examples('zux-ion-infinite-scroll', {
  'Further rows at the end': () => list('bottom'),
  'Older rows above': () => list('top'),
});
