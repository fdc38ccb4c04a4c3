/*
 * Measures the average time of a frame while a grid of 2,000 cards scrolls, for two entity types
 * with the same records. `fling` replaces the grid on the shared page, waits for its rows, and
 * then moves the scroll area by a fixed distance in each of 90 frames. The two works differ only
 * in the entity type, so their figures can be compared.
 */
import '@design-system/cards/zux-entity';
import { loadAllIcons } from '@design-system/foundation/components/icon-paths';
import '@design-system/foundation/components/zux-app';
import '@design-system/foundation/components/zux-ion-scroll';
import '@grid/zux-grid';
import { html, nothing, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const CARDS = 2000;
const FRAMES = 90;
/** The pixels that the list moves in each frame, as when somebody flings it with the thumb. */
const FLING = 60;

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
const page = root.appendChild(document.createElement('zux-app')).appendChild(document.createElement('main'));
page.style.cssText = 'display:block;height:100vh';
void loadAllIcons();

const SQUARE =
  '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="200"><rect width="200" height="200" fill="pink"/></svg>';
/**
 * The address contains the picture itself, so the cards need no server for it.
 */
const image = `data:image/svg+xml,${encodeURIComponent(SQUARE)}`;
const cards = Array.from({ length: CARDS }, (_, at) => ({
  _id: `c${at}`,
  title: `Cushion, striped no. ${at}`,
  description: 'Washable cover, filled with feathers',
  image: { _downloadURL: image },
  price: 22 + (at % 40),
}));

/** The average milliseconds for a frame while the list scrolls fast. */
async function fling(entityType: string): Promise<number> {
  render(nothing, page);
  const list = html`
    <zux-grid
      entityType=${entityType}
      displayType="card-list"
      scrollable
      infiniteScrollDisabled
      .items=${cards}
      .total=${CARDS}
    ></zux-grid>
  `;
  render(list, page);
  const area = (): Element | null | undefined => page.firstElementChild?.shadowRoot?.querySelector('zux-ion-scroll');
  while (!area()?.parentElement?.querySelector('.row')) await nextFrame();
  // Ten more frames let work left from the first rendering pass before the clock starts.
  for (let frame = 0; frame < 10; frame++) await nextFrame();
  const start = performance.now();
  for (let frame = 0; frame < FRAMES; frame++) {
    area()!.scrollTop += FLING;
    await new Promise(requestAnimationFrame);
  }
  // The browser stops `scrollTop` at the end of the content, so a list that is too short or cannot
  // scroll would give a flattering figure. Of 90 * 60 = 5400 pixels, at least 4860 must have been
  // covered.
  if (area()!.scrollTop < FLING * FRAMES * 0.9) throw new Error('The list does not scroll');
  return (performance.now() - start) / FRAMES;
}

export const works: Works = {
  catalogue: () => fling('violetproducts'),
  any: () => fling('dashboards'),
};
