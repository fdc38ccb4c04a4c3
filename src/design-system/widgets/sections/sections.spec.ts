/*
 * Drives a mounted section list by finger, mouse and keyboard, and compares three things: the
 * records, the rows on the screen and the events. The list changes the records it was given in
 * place, so a test can read the result of a move from its own `sections`. Each test mounts a list
 * of its own through `list()`, and it is unmounted afterwards.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { swipe } from '@design-system/testing/swipe';
import type { ZuxTruncate } from '../zux-truncate';
import type { Section } from './section-list-types';
import type { ZuxSectionList } from './zux-section-list';
import './zux-section-list';

describe('a list of sections', () => {
  afterEach(unmountAll);

  // Mounts one section that can't be moved, one with two items and an empty one, and returns
  // helpers that look up the rows anew at each call.
  async function list() {
    const sections: Section[] = [
      { title: 'Fixed', isSortable: false, hasActions: false, items: [{ title: 'a' }, { title: 'b' }] },
      { uid: '1', title: 'First', items: [{ title: 'c' }, { title: 'd', user: { lastName: 'Moreau' } }] },
      { uid: '2', title: 'Second', items: [] },
    ];
    const element = await mount<ZuxSectionList>(html`
      <zux-section-list style="width:380px" isOwner .sections=${sections}></zux-section-list>
    `);
    const events: [string, unknown][] = [];
    for (const name of ['sectionOrderChanged', 'itemOrderChanged', 'selectedItemsChanged']) {
      element.addEventListener(name, (event) => events.push([name, (event as CustomEvent).detail]));
    }
    const all = (selector: string): HTMLElement[] => [...(element.shadowRoot?.querySelectorAll<HTMLElement>(selector) ?? [])];
    /** The order in the records, and the order on the screen. */
    const order = (): string[] => sections.map(({ title, items }) => `${title}: ${items?.map((item) => item.title).join('')}`);
    const drawn = (): string[] =>
      all('.section').map((section) => {
        // The titles are read from the `content` property of each `zux-truncate`, not from its
        // text.
        const titles = [...section.querySelectorAll('zux-truncate.title')].map((title) => (title as ZuxTruncate).content);
        return `${section.querySelector('h3')?.textContent}: ${titles.join('')}`;
      });
    // Despite its type this gives null for a row without a grip, which the test of the fixed
    // section relies on.
    const gripOf = (row: HTMLElement): HTMLElement => row.querySelector('.draggable') as HTMLElement;
    return { element, sections, events, all, order, drawn, gripOf };
  }

  it('lets a finger move an item into another section', async () => {
    const { events, all, order, drawn, gripOf, sections } = await list();
    const [, , c, d] = all('.item');
    const [from, to] = [gripOf(all('.item')[0]).getBoundingClientRect(), d.getBoundingClientRect()];
    // Repeats the whole gesture until it has taken effect. As `events` keeps growing, a gesture
    // that reported twice would never pass.
    await vi.waitFor(async () => {
      // The end point is measured in heights of the grip, from its top. With a grip at 100 that is
      // 20 high and `d` ending at 205, it is (205 - 5 - 100) / 20 = 5, which lies just inside the
      // lower edge of `d`, so that `a` lands after it.
      await swipe(gripOf(all('.item')[0]), [0.5, 0.5], [0.5, (to.bottom - 5 - from.top) / from.height], 700);
      expect(events).toHaveLength(1);
    }, 8000);
    expect(order()).toEqual(['Fixed: b', 'First: cda', 'Second: ']);
    expect(events[0]).toMatchObject([
      'itemOrderChanged',
      { item: { title: 'a' }, sectionFrom: sections[0], sectionTo: sections[1], indexTo: 2 },
    ]);
    await vi.waitFor(() => expect(drawn()).toEqual(order()));
    // The row of `c` was looked up before the move, so it must have been kept and not replaced.
    expect(c.isConnected).toBe(true);
  });

  it('lets the mouse move a section, but not past those that keep their place', async () => {
    const { events, all, order, drawn, gripOf } = await list();
    const [fixed, first, second] = all('.section');
    expect(gripOf(fixed.querySelector('.title-row') as HTMLElement)).toBe(null);
    await vi.waitFor(async () => {
      await userEvent.dragAndDrop(gripOf(second), gripOf(first), { steps: 20 });
      expect(events).toHaveLength(1);
    }, 8000);
    // The indexes count the fixed section too, so the last of three goes from 2 to 1.
    expect(events).toEqual([['sectionOrderChanged', { indexFrom: 2, indexTo: 1 }]]);
    expect(order()).toEqual(['Fixed: ab', 'Second: ', 'First: cd']);
    await vi.waitFor(() => expect(drawn()).toEqual(order()));
  });

  it('moves items by arrows, which stay in hand', async () => {
    const { all, order, drawn, gripOf } = await list();
    gripOf(all('.item')[0]).focus();
    // The first step passes `b`, the second leaves the section for the top of the next one, and
    // the third passes `c`. Focus is set only once, so each further key works only if the grip has
    // kept it.
    for (const expected of ['Fixed: ba', 'First: acd', 'First: cad']) {
      await userEvent.keyboard('{ArrowDown}');
      await new Promise((resolve) => setTimeout(resolve, 60));
      expect(order()).toContain(expected);
    }
    await userEvent.keyboard('{ArrowUp}');
    await new Promise((resolve) => setTimeout(resolve, 60));
    expect([order()[1], drawn()]).toEqual(['First: acd', order()]);
  });

  it('keeps the grip in hand, sections folded and items ticked when its owner hands over new records', async () => {
    const { element, all, gripOf } = await list();
    // Makes new objects at every call, so only `_id` and `uid` can link the old records to the new
    // ones.
    const read = (...titles: string[]): Section[] => [
      { title: 'Backlog', items: titles.map((title) => ({ _id: title, title })) },
      { uid: '1', title: 'Later', items: [] },
    ];
    element.sections = read('a', 'b');
    await settled(element);
    all('.fold')[1].click();
    // An object with nothing but the id is enough to tick `b`.
    element.selectedItems = [{ _id: 'b' }];
    const grip = gripOf(all('.item')[0]);
    grip.focus();
    element.sections = read('c', 'b', 'a');
    await settled(element);
    // `a` went from the first place to the last, and its grip must be the same element as before.
    expect(all('.item')[2].contains(grip)).toBe(true);
    expect(element.shadowRoot?.activeElement).toBe(grip);
    expect(all('.item').map((item) => item.classList.contains('selected'))).toEqual([false, true, false]);
    expect(all('.section').map((section) => section.classList.contains('closed'))).toEqual([false, true]);
  });

  it('opens an item by Enter and by Space', async () => {
    const { element, all } = await list();
    const opened = vi.fn();
    element.addEventListener('itemClicked', opened);
    all('.body')[0].focus();
    // The space after `{Enter}` is a key press of its own, hence two clicks.
    await userEvent.keyboard('{Enter} ');
    expect(opened).toHaveBeenCalledTimes(2);
  });

  it('shows only what matches, taking the text as it stands, and sorts nothing then', async () => {
    const { element, all, order, gripOf } = await list();
    const shown = () => all('.section:not(.hidden) .item:not(.hidden)').length;
    // Matches only `d`, by its user's last name Moreau and regardless of case. The other two
    // sections are hidden whole.
    await element.filterSections('mOre');
    expect([shown(), all('.section.hidden').length]).toEqual([1, 2]);
    // Hidden rows still count here, so index 3 is `d`. Without the filter, the arrow would give
    // "First: dc".
    gripOf(all('.item')[3]).focus();
    await userEvent.keyboard('{ArrowUp}');
    expect(order()[1]).toBe('First: cd');
    expect(all('.nothing')).toEqual([]);
    // As a pattern, a dot would match every item; as plain text it matches none.
    await element.filterSections('.');
    expect([shown(), all('.nothing').length]).toEqual([0, 1]);
    // Without an argument the filter is lifted, and the empty section shows again too.
    await element.filterSections();
    expect([shown(), all('.section.hidden').length]).toEqual([4, 0]);
  });

  it('offers a search where there are many', async () => {
    const { element, all } = await list();
    expect(all('.search')).toEqual([]);
    element.sections = [{ title: 'Long', items: Array.from({ length: 12 }, (_, at) => ({ title: `No ${at}` })) }];
    await settled(element);
    // Of "No 0" to "No 11", only the last contains this text.
    all('.search')[0].dispatchEvent(new CustomEvent('inputChanged', { detail: 'no 11' }));
    await settled(element);
    expect(all('.item:not(.hidden)')).toHaveLength(1);
  });

  it('ticks items for their owner only', async () => {
    const { element, events, all, sections } = await list();
    // The second checkbox belongs to `b`, the second item of the first section.
    (all('zux-form-checkbox')[1].shadowRoot?.querySelector('button') as HTMLElement).click();
    await vi.waitFor(() => expect(events).toEqual([['selectedItemsChanged', [sections[0].items?.[1]]]]));
    element.isOwner = false;
    await settled(element);
    expect(all('zux-form-checkbox')).toEqual([]);
  });
});
