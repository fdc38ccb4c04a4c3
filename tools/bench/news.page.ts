/*
 * Shows invented posts in a grid, as cards or as plain rows, and answers how long the first of
 * them take to appear or how many elements a scrolled list holds. `first` and `elements` both go
 * through `draw`, which renders into the shared `page`. The session, the icons and the lazily
 * loaded carousel are set up while the module loads, before anything is drawn.
 */
import '@design-system/cards/feed/zux-card-feed';
import { feedToCardEntry } from '@design-system/cards/entries/feed-entry';
import '@design-system/cards/other-cards';
import { registerElements } from '@design-system/element-registry';
import { loadAllIcons } from '@design-system/foundation/components/icon-paths';
import '@design-system/foundation/components/zux-app';
import '@grid/zux-grid';
import type { ZuxGridComponent } from '@grid/zux-grid';
import { html, nothing, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
const app = root.appendChild(document.createElement('zux-app'));
Object.assign(app, { getSession: () => ({ userId: 'me' }), getPermissions: () => ({}) });
const page = app.appendChild(document.createElement('main'));
page.style.cssText = 'display:block;height:100vh';
void loadAllIcons();
registerElements({ 'zux-form-carousel': () => import('@media/documents/zux-form-carousel') });

/**
 * A data address needs no request, so the network has no influence on the times.
 */
const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><path fill="#7577ff" d="M0 0h4v3H0z"/></svg>')}`;
const user = { _id: 'ann', firstName: 'Ann', lastName: 'Noël' };
/**
 * Posts with an odd number get a picture. For even ones `at % 2` is 0, and spreading 0 adds
 * nothing.
 */
const posts = Array.from({ length: 300 }, (_, at) => ({
  _id: `p${at}`,
  user,
  title: `Post ${at}`,
  startDate: new Date(),
  isLikedByMe: at % 3 === 0,
  likesCount: at,
  description: `<p>We moved the honey next to the bread ${at}. Six jars before lunch, three more after, and nobody asks any more.</p>`,
  ...(at % 2 && { photosSrc: [picture] }),
  firstComment: { text: 'Stolen for Annecy, thank you.', user },
}));
const icons = [
  { icon: 'heart', handler: () => undefined },
  { icon: 'eye', cssClass: 'right', text: 12 },
];
const topActions = [{ text: '24 likes', handler: () => undefined }];

/**
 * Rendering again updates the grid that is already there. Whoever needs a new one must empty
 * `page` first, as `first` does.
 */
const draw = async (displayType: string, count: number): Promise<ZuxGridComponent> => {
  render(
    html`
      <zux-grid
        entityType="feeds"
        scrollable
        hideToolbar
        displayType=${displayType}
        .items=${posts.slice(0, count)}
        .icons=${icons}
        .topActions=${topActions}
      ></zux-grid>
    `,
    page,
  );
  await nextFrame();
  return page.firstElementChild as ZuxGridComponent;
};

/** Counts the elements of the page, including those in shadow roots. */
const countIn = (node: ParentNode): number =>
  [...node.querySelectorAll('*')].reduce((sum, { shadowRoot }) => sum + 1 + (shadowRoot ? countIn(shadowRoot) : 0), 0);

/**
 * Counts the entities whose card has put something into its own shadow root; a card that exists
 * but is still empty does not count.
 */
const standing = (list: ZuxGridComponent, tag: string): number =>
  [...list.renderRoot.querySelectorAll('zux-entity')].filter(
    (entity) => entity.shadowRoot?.querySelector(tag)?.shadowRoot?.childElementCount,
  ).length;

/** Milliseconds until the first posts are drawn. */
async function first(displayType: string, tag: string): Promise<number> {
  render(nothing, page);
  await nextFrame();
  const start = performance.now();
  const list = await draw(displayType, 10);
  // One finished card ends the waiting, not all ten.
  while (!standing(list, tag)) await nextFrame();
  await nextFrame();
  return performance.now() - start;
}

export const works: Works = {
  cards: () => first('card-feed', 'zux-card-feed'),
  rows: () => first('card-list', 'zux-card-list'),
  /** Prepares the records for the cards, which is a part of both times. */
  entries: () => posts.map((post) => feedToCardEntry(post)).length,
  async elements(count = 30) {
    const list = await draw('card-feed', count);
    const area = list.renderRoot.querySelector('zux-ion-scroll') as HTMLElement;
    // Scrolls 700 pixels for each post, with a frame in between so that the list can react. Past
    // the end the browser limits `scrollTop`, so steps too many change nothing.
    for (let step = 0; step < count; step++) {
      area.scrollTop += 700;
      await nextFrame();
    }
    return countIn(page);
  },
};
