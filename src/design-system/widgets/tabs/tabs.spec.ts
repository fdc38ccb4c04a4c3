/*
 * Tests tabs, swipes, segments and the strip of titles in a browser, by the events they send and
 * by what they draw. Events are collected in arrays that are compared as a whole, so one event too
 * many fails just like a missing one. `settled` is awaited before a redrawn element is read, and
 * `vi.waitFor` repeats checks whose result takes time. Mounted elements are removed after each
 * test.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { swipe } from '@design-system/testing/swipe';
import type { ZuxSegment } from './zux-segment';
import './zux-segment';
import './zux-swipe-container';
import type { ZuxTabs } from './zux-tabs';
import './zux-tabs';
import './zux-tabs-slides';

/**
 * Looks in the shadow root, which a query on the element itself does not enter. Without a shadow
 * root the list is empty.
 */
const all = <T extends Element = HTMLElement>(element: Element, selector: string): T[] => [
  ...(element.shadowRoot?.querySelectorAll<T>(selector) ?? []),
];
/** Collects the details of some events. */
function listen(element: Element, ...names: string[]): unknown[] {
  // The listeners go on filling this same array after it is returned, so a test can keep it and
  // compare it later.
  const details: unknown[] = [];
  for (const name of names) element.addEventListener(name, (event) => details.push((event as CustomEvent).detail));
  return details;
}

afterEach(unmountAll);

describe('tabs', () => {
  // One of each kind: a number, a plain mark and 0, for which nothing is shown.
  const tabs = [
    { title: 'Day', notif: 1200 },
    { title: 'A whole week', notif: true },
    { title: 'Month', notif: 0 },
  ];
  // Cuts the text at the first two whitespace characters in a row, which separate the title from
  // what follows. The single spaces in "A whole week" do not split it.
  const active = (bar: ZuxTabs) => all(bar, '.tab-container.active').map((tab) => tab.textContent.trim().split(/\s\s/)[0]);

  it('tell which one was chosen, once, and draw a line under it', async () => {
    const bar = await mount<ZuxTabs>(html`
      <zux-tabs .tabs=${tabs} initialIndex="2"></zux-tabs>
    `);
    const chosen = listen(bar, 'tabSelected');
    const [, week] = all(bar, '[role=tab]');
    week.click();
    // This tab is chosen already, so the second click must add no event.
    week.click();
    await settled(bar);
    expect([chosen, active(bar)]).toEqual([[{ prevIndex: 2, nextIndex: 1 }], ['A whole week']]);
    // Gives width and left edge of the line, then those of the second tab. Rounding keeps
    // fractions of a pixel from failing the comparison.
    const underline = () => {
      const [line, tab] = [all(bar, '.line-container')[0], all(bar, '.tab-container')[1]].map((part) =>
        part.getBoundingClientRect(),
      );
      return [line.width, line.left, tab.width, tab.left].map(Math.round);
    };
    const isUnderlined = (): void => {
      const [width, left, ...tab] = underline();
      expect([width, left]).toEqual(tab);
    };
    // The line may still be on its way, so the check is repeated until it fits.
    await vi.waitFor(isUnderlined);
    // Longer titles, as in another language, move the underline.
    bar.tabs = tabs.map((tab) => ({ ...tab, title: `${tab.title}, as it is called elsewhere` }));
    await settled(bar);
    await vi.waitFor(isUnderlined);
    bar.disabled = true;
    // There is no `settled` before this click: it must be refused at once, not only after the next
    // drawing.
    all(bar, '[role=tab]')[0].click();
    expect(chosen).toHaveLength(1);
  });

  it('show numbers, texts and dots, but not while they are edited', async () => {
    const bar = await mount<ZuxTabs>(html`
      <zux-tabs .tabs=${tabs} .extraTabs=${[{ title: 'Add' }]}></zux-tabs>
    `);
    const news = () => [all(bar, 'zux-tag').map((tag) => tag.textContent.trim()), all(bar, 'zux-badge').length];
    // 1200 becomes a tag with a separator, `true` a badge, and 0 neither of them.
    expect(news()).toEqual([['1,200'], 1]);
    bar.isEditable = true;
    await settled(bar);
    expect(news()).toEqual([[], 0]);
    // An extra tab sends its event with each click.
    const chosen = listen(bar, 'tabSelected');
    for (let click = 0; click < 2; click++) all(bar, '.extra [role=tab]')[0].click();
    expect(chosen).toHaveLength(2);
  });

  it('are reached by arrows', async () => {
    const bar = await mount<ZuxTabs>(html`
      <zux-tabs .tabs=${tabs}></zux-tabs>
    `);
    const chosen = listen(bar, 'tabSelected');
    // Focus goes to the first tab, the second, the last and back to the second. Only Enter
    // chooses, hence a single event, with index 1.
    await userEvent.keyboard('{Tab}{ArrowRight}{End}{ArrowLeft}{Enter}');
    expect(chosen).toEqual([{ prevIndex: 0, nextIndex: 1 }]);
  });
});

describe('a swipe', () => {
  // Points are shares of the box's width and height: from 0.8 to 0.2 across is a swipe to the
  // left.
  it.each([
    ['swipedLeft', [0.8, 0.5], [0.2, 0.5]],
    ['swipedRight', [0.2, 0.5], [0.8, 0.5]],
    ['swipedUp', [0.5, 0.9], [0.5, 0.1]],
    ['swipedDown', [0.5, 0.1], [0.5, 0.9]],
  ] as const)('is told as %s', async (name, from, to) => {
    const box = await mount(html`
      <zux-swipe-container style="width:300px"><div style="height:300px">Photo</div></zux-swipe-container>
    `);
    const told: string[] = [];
    // Listening to the other names too shows that a swipe is not told as a second direction or as
    // `panned`.
    for (const event of ['swipedLeft', 'swipedRight', 'swipedUp', 'swipedDown', 'panned']) {
      box.addEventListener(event, () => told.push(event));
    }
    // The gesture is repeated only while nothing has been told.
    await vi.waitFor(async () => {
      await swipe(box, from, to);
      expect(told).not.toEqual([]);
    });
    expect(told).toEqual([name]);
  });

  it('scrolls what is longer than its frame', async () => {
    const box = await mount(html`
      <zux-swipe-container style="width:300px">
        <div class="long" style="height:300px;overflow:auto"><p style="height:2000px">Text</p></div>
      </zux-swipe-container>
    `);
    const told = listen(box, 'swipedUp');
    const long = box.querySelector('.long')!;
    await vi.waitFor(async () => {
      // The finger moves up by 0.8 of 300 pixels, which is 240, so more than 100 pixels of
      // scrolling can be expected.
      await swipe(box, [0.5, 0.9], [0.5, 0.1]);
      expect(long.scrollTop).toBeGreaterThan(100);
    });
    // What scrolls the content must not count as a swipe as well.
    expect(told).toEqual([]);
  });

  it('is followed to its end', async () => {
    const box = await mount(html`
      <zux-swipe-container pan style="width:300px"><div style="height:300px">Photo</div></zux-swipe-container>
    `);
    const ways = listen(box, 'panned') as { x: number; y: number; isFinal: boolean }[];
    await vi.waitFor(async () => {
      await swipe(box, [0.2, 0.5], [0.7, 0.5]);
      // From 0.2 to 0.7 of 300 pixels makes 150. Only the last event is compared, as others may
      // come on the way.
      expect(ways.at(-1)).toEqual({ x: 150, y: 0, isFinal: true });
    });
  });
});

describe('segments', () => {
  it('keep their numbers where one is missing, and part only those that are not chosen', async () => {
    const segment = await mount<ZuxSegment>(html`
      <zux-segment .values=${[{ label: 'A' }, null, { label: 'B' }, { label: 'C' }]}></zux-segment>
    `);
    const chosen = listen(segment, 'segmentSelected');
    const lines = () => all(segment, '.separator').map((line) => !line.classList.contains('hidden'));
    // The two lines stand between A and B and between B and C. The first is hidden, as it touches
    // A, which is chosen at the start.
    expect(lines()).toEqual([false, true]);
    all(segment, 'button')[2].click();
    await settled(segment);
    // C is the third button but has index 3, because the missing value keeps its number. Now the
    // line beside C is hidden instead.
    expect([chosen, lines()]).toEqual([[3], [true, false]]);
  });
});

describe('the strip of titles', () => {
  it('tells of its start, of clicks and of swipes', async () => {
    const slides = html`
      <zux-tabs-slides
        style="width:600px"
        initialIndex="2"
        .tabs=${['A', 'B', 'C', 'D'].map((title) => ({ title }))}
      ></zux-tabs-slides>
    `;
    const chosen: unknown[] = [];
    // The listener sits on a parent from the beginning, since an event sent during mounting would
    // be missed by one added afterwards.
    const frame = await mount(html`
      <div @tabSelected=${({ detail }: CustomEvent) => chosen.push(detail)}>${slides}</div>
    `);
    const strip = frame.firstElementChild as HTMLElement;
    await vi.waitFor(() => expect(chosen).toEqual([{ prevIndex: 0, nextIndex: 2 }]));
    // C is already chosen and must send nothing; the click on D then goes from 2 to 3.
    all(strip, 'zux-ion-slide')[2].click();
    all(strip, 'zux-ion-slide')[3].click();
    // Leaves time for a surplus event to arrive before the list is compared.
    await new Promise((resolve) => setTimeout(resolve, 600));
    expect(chosen.slice(1)).toEqual([{ prevIndex: 2, nextIndex: 3 }]);
    await swipe(strip, [0.4, 0.5], [0.6, 0.5]);
    // The three are the start, the click on D and this swipe.
    await vi.waitFor(() => expect(chosen.length).toBe(3));
  });
});
