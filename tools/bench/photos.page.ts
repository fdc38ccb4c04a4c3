/*
 * Fills a grid with ten thousand photos and scrolls it by script, one step for each frame, while
 * it notes the longest time between two frames. That figure is answered itself, so the time for
 * drawing the grid at first does not count. The elements around the grid and its session are set
 * up once, when the module loads.
 */
import '@design-system/cards/zux-entity';
import { loadAllIcons } from '@design-system/foundation/components/icon-paths';
import '@design-system/foundation/components/zux-app';
import '@design-system/foundation/components/zux-ion-scroll';
import '@grid/zux-grid';
import type { ZuxGridComponent } from '@grid/zux-grid';
import { html, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

/**
 * The picture is part of its own address, so no network request can disturb the frames.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300"/>')}`;

const root = document.body.appendChild(document.createElement('app-root'));
const app = root.appendChild(document.createElement('zux-app'));
Object.assign(app, { getSession: () => ({ userId: 'me' }) });
const page = app.appendChild(document.createElement('main'));
page.style.cssText = 'display:block;height:100vh';
void loadAllIcons();

const photos = Array.from({ length: 10_000 }, (_, index) => ({
  _id: `p${index}`,
  value: PICTURE,
  title: `Window ${index}`,
  mediaType: 'photo',
  flagged: index % 9 === 0,
  missiondescription: { title: 'Summer window display' },
  userDisplayname: 'Clara Benali',
}));

export const works: Works = {
  /** The longest time between two frames while somebody scrolls through the photos, also with jumps to distant ones. */
  async longestGap() {
    render(
      html`
        <zux-grid
          entityType="photos"
          collectionName="photos"
          displayType="card-media"
          displaySize="large"
          scrollable
          infiniteScrollDisabled
          multiple
          .items=${photos}
          .total=${photos.length}
        ></zux-grid>
      `,
      page,
    );
    const list = page.firstElementChild as ZuxGridComponent;
    while (!list.renderRoot.querySelector('.row')) await nextFrame();
    // Twenty more frames let the first drawing settle, so that its cost does not count as a gap in
    // the scrolling.
    for (let frame = 0; frame < 20; frame++) await nextFrame();
    const area = list.renderRoot.querySelector('zux-ion-scroll') as HTMLElement;
    let longest = 0;
    let last = performance.now();
    for (let step = 0; step < 200; step++) {
      // Every twentieth step, beginning with the first, jumps a twelfth of the whole height; the
      // others move 150 pixels. In 200 steps, that makes 10 jumps and 190 small moves.
      area.scrollTop += step % 20 ? 150 : area.scrollHeight / 12;
      await new Promise(requestAnimationFrame);
      const now = performance.now();
      longest = Math.max(longest, now - last);
      last = now;
    }
    // A list that stands still has no long gaps, so without this check it would pass with the best
    // figure.
    if (area.scrollTop < 10_000) throw new Error('The photos do not scroll');
    return longest;
  },
};
