/*
 * Tests the list widgets in a real layout: groups of avatars, loading further rows, pulling down
 * to refresh, and rows that slide open. Each group mounts its own small page, moves it by setting
 * `scrollTop` or by a simulated swipe, and reads the result from events, positions and styles.
 * Many checks depend on real time and on animation frames, so the pauses and the pixel sizes in
 * the markup belong to the expected numbers.
 */
import { html, render } from 'lit';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { swipe } from '@design-system/testing/swipe';
import type { ZuxIonScroll } from '../../foundation/components/zux-ion-scroll';
import '../../foundation/components/zux-ion-scroll';
import type { ZuxIonContent } from '../zux-ion-content';
import '../zux-ion-content';
import type { ZuxAvatar } from '../zux-avatar';
import type { ZuxAvatars } from './zux-avatars';
import './zux-avatars';
import type { ZuxIonInfiniteScroll } from './zux-ion-infinite-scroll';
import './zux-ion-infinite-scroll';
import './zux-ion-infinite-scroll-content';
import './zux-ion-item';
import './zux-ion-item-options';
import type { ZuxIonItemSliding } from './zux-ion-item-sliding';
import './zux-ion-item-sliding';
import type { ZuxIonRefresher } from './zux-ion-refresher';
import './zux-ion-refresher';

/**
 * Waits for that many animation frames one after the other, so that scroll events and layout can
 * take effect.
 */
const frames = async (count: number): Promise<void> => {
  for (let frame = 0; frame < count; frame++) await new Promise((resolve) => requestAnimationFrame(resolve));
};
const pause = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time));

// The direction is global to the document; left at `rtl`, it would turn round the swipes of later
// tests.
afterEach(() => {
  unmountAll();
  document.dir = '';
});

// Columns: layout, users, limit, expected faces, expected text for the rest. Five in a stack
// without a limit give three faces and `+2`; with a limit of 1 they give one face and `+4`. A grid
// or a list shows everybody.
describe('several people', () => {
  it.each([
    ['stack', 5, undefined, 3, '+2'],
    ['stack', 3, undefined, 3, undefined],
    ['grid', 4, undefined, 4, undefined],
    ['list', 6, undefined, 6, undefined],
    ['stack', 5, 1, 1, '+4'],
  ] as const)('in a %s of %i, at most %s, are %i faces and %s', async (layout, count, most, faces, others) => {
    const users = Array.from({ length: count }, (_, index) => ({ firstName: `Ana ${index}` }));
    const element = await mount<ZuxAvatars>(html`
      <zux-avatars layout=${layout} .users=${users} .maxDisplay=${most}></zux-avatars>
    `);
    const avatars = [...(element.shadowRoot?.querySelectorAll<ZuxAvatar>('zux-avatar') ?? [])];
    // An avatar with a user is a face; the one without a user carries the count. If nobody is left
    // over there is no such avatar, and the next line compares undefined with undefined.
    expect(avatars.filter(({ user }) => user)).toHaveLength(faces);
    expect(avatars.find(({ user }) => !user)?.iconText).toBe(others);
  });
});

describe('further rows', () => {
  /** A list with rows 50 px high in an area of 400 px. Each request adds `page` rows. */
  async function list(position: 'top' | 'bottom', first: number, page: number) {
    // Changed by `load` and read by `draw`, which both close over them.
    let [count, requests] = [first, 0];
    const area = await mount(html`
      <div style="position:relative;height:400px"></div>
    `);
    // Refers to `load`, which is declared further down. That works because the first call comes
    // after both exist. Drawing again into the same area updates the elements in place, so the
    // references returned below stay valid.
    const draw = (): void => {
      const further = html`
        <zux-ion-infinite-scroll position=${position} @ionInfinite=${load}>
          <zux-ion-infinite-scroll-content></zux-ion-infinite-scroll-content>
        </zux-ion-infinite-scroll>
      `;
      // At the top the numbers run down, as in a conversation: 20 rows read 20 to 1, and after ten
      // more 30 to 1. A number thus stays with its row while the row's position changes.
      const rows = Array.from(
        { length: count },
        (_, row) => html`
          <p style="height:50px;margin:0">${position === 'top' ? count - row : row}</p>
        `,
      );
      render(
        html`
          <zux-ion-scroll>${position === 'top' ? further : ''} ${rows} ${position === 'bottom' ? further : ''}</zux-ion-scroll>
        `,
        area,
      );
    };
    // Imitates a slow request of 20 ms. The rows are drawn before `complete()`, so the element
    // finds the new height when it stops waiting.
    const load = async ({ target }: Event): Promise<void> => {
      requests++;
      await pause(20);
      count += page;
      draw();
      (target as ZuxIonInfiniteScroll).complete();
    };
    draw();
    await settled(area);
    return {
      scroll: area.querySelector('zux-ion-scroll') as ZuxIonScroll,
      element: area.querySelector('zux-ion-infinite-scroll') as ZuxIonInfiniteScroll,
      // A function, because a plain number would be copied here and stay at its first value.
      requests: () => requests,
    };
  }

  it('are asked for once near the end, and again after a pause', async () => {
    // 40 rows make 2000 px, far more than the area, so nothing is requested at first. With a page
    // of 0 the list does not grow, and the edge worked out below stays right after each request.
    const { scroll, element, requests } = await list('bottom', 40, 0);
    await frames(4);
    expect(requests()).toBe(0);
    // The threshold: 15 % of 400 px, plus the height of the element itself.
    const edge = scroll.scrollHeight - 400 - 60 - element.offsetHeight;
    // `scrollHeight - 400` is the furthest scroll position. Five pixels before the threshold
    // nothing may happen; five pixels past it one request follows.
    scroll.scrollTop = edge - 5;
    await frames(3);
    expect(requests()).toBe(0);
    scroll.scrollTop = edge + 5;
    await vi.waitFor(() => expect(requests()).toBe(1));
    await pause(50);
    // Comes soon after the first request has ended, so it must not lead to another one, even
    // though the position is still past the edge.
    scroll.scrollTop = edge + 6;
    await pause(150);
    expect(requests()).toBe(1);
    let place = edge + 7;
    // Each attempt moves one pixel further, because setting the same position again would raise no
    // scroll event. It repeats until an attempt falls after the pause.
    await vi.waitFor(() => {
      scroll.scrollTop = place++;
      expect(requests()).toBe(2);
    });
    // From here on the position is still past the edge, so only `disabled` can explain that the
    // count stays at 2.
    element.disabled = true;
    await pause(150);
    scroll.scrollTop = place;
    await frames(3);
    expect(requests()).toBe(2);
  });

  it('come without a scroll until a tall screen is full, then with one', async () => {
    // Two rows are 100 px. The first request makes 7 rows, 350 px, still less than the area of
    // 400; the second makes 12 rows, 600 px, and the requests stop until somebody scrolls.
    const { scroll, requests } = await list('bottom', 2, 5);
    await vi.waitFor(() => expect(scroll.scrollHeight).toBeGreaterThan(500));
    await pause(100);
    expect(requests()).toBe(2);
    // More than the list is high; the browser limits it to the end.
    scroll.scrollTop = 1000;
    await vi.waitFor(() => expect(requests()).toBe(3));
  });

  it('that do not come are not asked for again and again', async () => {
    // The list stays too short for its area, so a check of the height alone would ask without end.
    const { requests } = await list('bottom', 2, 0);
    await pause(300);
    expect(requests()).toBe(1);
  });

  it('leave the reader at the place where older ones come above', async () => {
    const { scroll, requests } = await list('top', 20, 10);
    // With older rows above, the list has to open at its end, where the newest row is.
    await vi.waitFor(() => expect(scroll.scrollTop).toBe(scroll.scrollHeight - 400));
    scroll.scrollTop = 40;
    // Row 18 is the third of 20, with 100 px of rows above it.
    const read = [...scroll.querySelectorAll('p')].find(({ textContent }) => textContent === '18') as HTMLElement;
    await vi.waitFor(() => expect(requests()).toBe(1));
    await pause(120);
    const now = [...scroll.querySelectorAll('p')].find(({ textContent }) => textContent === '18') as HTMLElement;
    // Lit reuses the paragraphs by position: the third one now reads 28. The row therefore has to
    // be looked up again by its text.
    expect(read.textContent).not.toBe('18');
    // The 100 are the two rows that stood above row 18, and the 40 is the scroll position set
    // before. The precision of -1 allows a difference of less than 5 px.
    expect(now.getBoundingClientRect().top - scroll.getBoundingClientRect().top).toBeCloseTo(32 + 100 - 40, -1);
  });
});

describe('pulling down', () => {
  // The frame is 500 px high, and `pull` divides by that: 90 px are 0.18 of the height, so the
  // finger moves from 0.2 to 0.38. The slot is a parameter so that a test can put the refresher
  // outside its place.
  async function page(slot = 'fixed') {
    const frame = await mount(
      html`
        <div style="display:flex;height:500px">
          <zux-ion-content>
            <zux-ion-refresher slot=${slot}></zux-ion-refresher>
            <div style="height:2000px">Rows</div>
          </zux-ion-content>
        </div>
      `,
      'mobile',
    );
    const content = frame.querySelector('zux-ion-content') as ZuxIonContent;
    const refresher = frame.querySelector('zux-ion-refresher') as ZuxIonRefresher;
    const events: string[] = [];
    for (const name of ['ionStart', 'ionRefresh']) refresher.addEventListener(name, () => events.push(name));
    const scroll = (await content.getScrollElement()) as ZuxIonScroll;
    await frames(1);
    /** Pulls the page down by so many pixels. */
    const pull = (distance: number) => swipe(content, [0.5, 0.2], [0.5, 0.2 + distance / 500]);
    return { refresher, scroll, events, pull };
  }

  // A pull of 50 px starts but does not refresh; 90 and 200 px do both, and each event comes once
  // however far the pull goes.
  it.each([
    ['too little', 50, ['ionStart']],
    ['enough', 90, ['ionStart', 'ionRefresh']],
    ['further than needed', 200, ['ionStart', 'ionRefresh']],
  ])('%s', async (_, distance, expected) => {
    const { events, pull, refresher, scroll } = await page();
    await pull(distance);
    expect(events).toEqual(expected);
    refresher.complete();
    // The page has to be back in place first: the class gone and the shift removed. Otherwise the
    // second pull would start from a page still in motion.
    await vi.waitFor(() =>
      expect([refresher.className.includes('refresher-active'), scroll.style.translate]).toEqual([false, '']),
    );
    // Pulls a second time, from the place where the first time has left the page.
    await pull(distance);
    // `events` is not emptied in between, so the same names have to be there twice.
    expect(events).toEqual([...expected, ...expected]);
  });

  it('does nothing where the page is scrolled down, or outside its place', async () => {
    // Each half gets a page of its own, so that one pull cannot influence the other.
    const first = await page();
    first.scroll.scrollTop = 300;
    await first.pull(150);
    const second = await page('');
    await second.pull(150);
    expect([first.events, second.events]).toEqual([[], []]);
  });

  it('leaves the finger to what it carries, and to what has scrolled within the page', async () => {
    const first = await page();
    // Stands in for something on the page that uses the movement itself. It listens in the capture
    // phase, to run before listeners further in, and it is not passive, because a passive listener
    // cannot prevent the default.
    first.refresher.parentElement?.addEventListener('touchmove', (event) => event.preventDefault(), {
      capture: true,
      passive: false,
    });
    await first.pull(150);
    const second = await page();
    // Turns the block of rows into a scroll area of its own, 400 px high with 2000 px inside. The
    // page itself stays at its top, so only the inner position can hold the refresher back.
    const rows = second.refresher.nextElementSibling as HTMLElement;
    Object.assign(rows.style, { height: '400px', overflow: 'auto' });
    rows.append(Object.assign(document.createElement('div'), { style: 'height:2000px' }));
    // Set only after the height, the overflow and the tall child, because a position is limited to
    // what can be scrolled at that moment.
    rows.scrollTop = 300;
    await second.pull(150);
    expect([first.events, second.events]).toEqual([[], []]);
  });
});

describe('a row that slides', () => {
  // Two rows 400 px wide, each with a button of 100 px behind it; the shifts expected below come
  // from these widths. `place` reads the shift of the item, which is the first child of the
  // sliding row.
  async function rows() {
    const list = await mount(
      html`
        <div style="width:400px">
          ${[1, 2].map(
            () => html`
              <zux-ion-item-sliding>
                <zux-ion-item>Order baskets</zux-ion-item>
                <zux-ion-item-options><button style="width:100px">Delete</button></zux-ion-item-options>
              </zux-ion-item-sliding>
            `,
          )}
        </div>
      `,
      'mobile',
    );
    const [first, second] = list.querySelectorAll<ZuxIonItemSliding>('zux-ion-item-sliding');
    const place = (row: ZuxIonItemSliding): string => (row.firstElementChild as HTMLElement).style.translate;
    return { first, second, place };
  }

  it('uncovers its buttons, one row at a time', async () => {
    const { first, second, place } = await rows();
    // 0.3 of 400 px is a push of 120 px, yet the row rests at 100, the width of its button.
    await swipe(first, [0.8, 0.5], [0.5, 0.5]);
    expect(place(first)).toBe('-100px');
    await swipe(second, [0.8, 0.5], [0.5, 0.5]);
    // Opening the second row has closed the first; an empty `translate` means closed.
    expect([place(first), place(second)]).toEqual(['', '-100px']);
    // A touch anywhere else closes the open row, too.
    document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    expect(place(second)).toBe('');
  });

  it('is pushed the other way where texts run from right to left', async () => {
    // Set before the rows are mounted, so that they are laid out in this direction from the start.
    document.dir = 'rtl';
    const { first, place } = await rows();
    await swipe(first, [0.2, 0.5], [0.5, 0.5]);
    expect(place(first)).toBe('100px');
  });

  it('stays where it has no buttons, and tells when it is pushed far', async () => {
    const { first, place } = await rows();
    const sides: unknown[] = [];
    first.addEventListener('ionSwipe', (event) => sides.push((event as CustomEvent).detail));
    // Only a short way: the browser takes a long push to the right for the gesture that goes back a page, when no element uses it.
    await swipe(first, [0.4, 0.5], [0.55, 0.5]);
    // 60 px to the right, where the row has no buttons: it neither stays open nor raises an event.
    expect([place(first), sides]).toEqual(['', []]);
    // 320 px to the left, far more than the 100 px of the button. The event names the side of the
    // buttons and comes once.
    await swipe(first, [0.9, 0.5], [0.1, 0.5]);
    expect(sides).toEqual([{ side: 'end' }]);
  });
});
