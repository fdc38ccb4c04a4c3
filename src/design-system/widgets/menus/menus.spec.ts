/*
 * Mounts the accordion, side menu, tab bar and breadcrumbs in a real document and uses them as a
 * person would: it finds buttons by their label, clicks them, and compares what is visible and
 * which events came. Each group has its own `draw` or mounts in the test, and `unmountAll` clears
 * up after each test. The search helpers look through shadow roots, so the tests depend on labels
 * and a few element names more than on the inner structure.
 */
import { html } from 'lit';
import '@design-system/foundation/overlays/zux-action-sheet-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { ZuxContextMenu } from '../overlays/zux-context-menu';
import type { WebMenuItem } from './side-menu-entries';
import type { AccordionEntry, ZuxAccordion } from './zux-accordion';
import './zux-accordion';
import type { Breadcrumb } from './zux-breadcrumbs';
import './zux-breadcrumbs';
import type { ZuxMobileTabbar } from './zux-mobile-tabbar';
import './zux-mobile-tabbar';
import type { ZuxSideMenu } from './zux-side-menu';
import './zux-side-menu';

/** Finds elements in all shadow roots, as a person would. */
function findAll(root: Element, selector: string): HTMLElement[] {
  // `querySelectorAll` stops at shadow roots, so the search calls itself for each descendant. Deep
  // elements are therefore reached by several paths, and the `Set` keeps the first find of each.
  // Shadow content comes before light content, and `root` itself is not tested. A selector with an
  // ancestor, such as `nav zux-badge`, matches only when both parts are in the same tree.
  const inside = [...(root.shadowRoot?.querySelectorAll('*') ?? []), ...root.querySelectorAll('*')];
  return [
    ...new Set(inside.flatMap((element) => [...(element.matches(selector) ? [element] : []), ...findAll(element, selector)])),
  ] as HTMLElement[];
}
const textOf = (element: Element): string => (element.textContent ?? '').trim().replace(/\s+/g, ' ');
/**
 * The label must match exactly, and `ariaLabel` wins over the text. Without a match the result is
 * undefined in spite of the cast, which the wait for the side menu's panel relies on.
 */
const buttonOf = (root: Element, label: string): HTMLElement =>
  findAll(root, 'button').find((button) => (button.ariaLabel ?? textOf(button)) === label) as HTMLElement;
/**
 * With no options this looks at whether the element has a box, as with `display: none`; an element
 * that is merely transparent still counts as shown.
 */
const isShown = (element: Element): boolean => element.checkVisibility();

describe('accordion', () => {
  afterEach(unmountAll);

  // Each title is also the slot name of its paragraph, which is how `open` can tell from the
  // visible paragraphs which entries are open. Titles within one test must therefore differ.
  const draw = async (entries: AccordionEntry[], props: Partial<ZuxAccordion> = {}) => {
    const accordion = await mount<ZuxAccordion>(html`
      <zux-accordion .entries=${entries} .animated=${false}>
        ${entries.map(
          ({ title }) => html`
            <p slot=${title}>Body of ${title}</p>
          `,
        )}
      </zux-accordion>
    `);
    // The props arrive after the first drawing, so the accordion has to follow a later change too.
    // The listeners are added after that, so `events` holds only what the clicks cause.
    Object.assign(accordion, props);
    await settled(accordion);
    const events: unknown[] = [];
    for (const name of ['accordionSelected', 'accordionHandlerClicked']) {
      accordion.addEventListener(name, (event) => events.push((event as CustomEvent).detail));
    }
    const click = async (title: string) => {
      buttonOf(accordion, title).click();
      await settled(accordion);
    };
    const open = () => [...accordion.querySelectorAll('p')].filter(isShown).map(({ slot }) => slot);
    return { accordion, events, click, open };
  };

  // Each row lists what is open after clicks on B, C and C again, with A open at the start. With
  // one at a time, B replaces A, C replaces B, and the second click on C leaves nothing.
  it.each([
    [false, [['B'], ['C'], []]],
    [
      true,
      [
        ['A', 'B'],
        ['A', 'B', 'C'],
        ['A', 'B'],
      ],
    ],
  ])('opens and closes at the titles, several at once: %s', async (allowMultipleSelection, states) => {
    const { events, click, open } = await draw([{ title: 'A', initialSelected: true }, { title: 'B' }, { title: 'C' }], {
      allowMultipleSelection,
    });
    expect(open()).toEqual(['A']);
    for (const [index, title] of ['B', 'C', 'C'].entries()) {
      await click(title);
      expect(open()).toEqual(states[index]);
    }
    expect(events.at(-1)).toEqual({ index: 2, selected: false });
  });

  it('keeps what the user opened when the entries come anew, unless the caller says something new or rules alone', async () => {
    const { accordion, click, open } = await draw([{ title: 'A' }, { title: 'B' }]);
    const giveAnew = async (entries: AccordionEntry[]) => {
      accordion.entries = entries;
      await settled(accordion);
    };
    await click('B');
    // The new count makes the entry differ without saying anything about `selected`, so B has to
    // stay open.
    await giveAnew([{ title: 'A' }, { title: 'B', subItemCount: 2 }]);
    expect(open()).toEqual(['B']);
    await giveAnew([
      { title: 'A', selected: true },
      { title: 'B', selected: false },
    ]);
    expect(open()).toEqual(['A']);
    accordion.forceEntryUpdate = true;
    // The entries that follow have the same values as the last ones. With `forceEntryUpdate` they
    // must still decide, so A is open at the end whatever the click did.
    await click('A');
    await giveAnew([
      { title: 'A', selected: true },
      { title: 'B', selected: false },
    ]);
    expect(open()).toEqual(['A']);
  });

  it('runs an action without opening anything, and does nothing while it is disabled', async () => {
    const handler = vi.fn();
    const { accordion, events, click, open } = await draw([
      { title: 'A', selected: true },
      { title: 'Go', handler },
    ]);
    await click('Go');
    // The detail of an action has no `selected`, unlike that of an entry that opens or closes. A
    // stays open, though only one entry can be open at a time here.
    expect([handler.mock.calls.length, events, open()]).toEqual([1, [{ index: 1 }], ['A']]);
    accordion.disabled = true;
    await click('Go');
    await click('A');
    expect([handler.mock.calls.length, events.length, open()]).toEqual([1, 1, ['A']]);
  });

  it('cuts titles of more than 17 characters and counts what is new', async () => {
    const { accordion } = await draw([
      { title: 'Seventeen letters', notif: 1234 },
      { title: 'Eighteen letters..', notif: true },
    ]);
    // The first title has exactly 17 characters and needs no `zux-truncate`. The second has 18:
    // its first 17 end in one dot, and three more follow, which makes four.
    expect(findAll(accordion, 'zux-truncate').map((element) => textOf(element.shadowRoot as unknown as Element))).toEqual([
      'Eighteen letters....',
    ]);
    expect(findAll(accordion, 'zux-badge').map((badge) => [badge.getAttribute('shape'), badge.getAttribute('text')])).toEqual([
      ['oval', '1,234'],
      ['dot', null],
    ]);
  });
});

describe('side menu', () => {
  afterEach(unmountAll);

  // All entries share this mock and it lives as long as the group, so a test that counts calls has
  // to clear it first.
  const handler = vi.fn();
  // Covers the cases of visibility and badges: `false` hides Secret, while the `undefined`
  // returned for Missions does not; 12 is a number, `true` a dot, and 0 gives no badge.
  const entries: WebMenuItem[] = [
    { text: 'Home', icon: 'home', handler, notif: 12 },
    { text: 'Secret', icon: 'lock', handler, isVisible: () => false },
    { text: 'Operate', icon: 'mission', subMenu: [{ text: 'Missions', handler, selected: true, isVisible: () => {} }] },
    { text: 'Engage', icon: 'feed', notif: true, subMenu: [{ text: 'News', handler }] },
    { text: 'Users', icon: 'group', handler, notif: 0 },
  ];
  const draw = (isCollapsed: boolean) =>
    mount<ZuxSideMenu>(html`
      <zux-side-menu
        .topItems=${entries}
        .initialIsMenuCollapsed=${isCollapsed}
        hideSearch
        .user=${{ firstName: 'Léa' }}
      ></zux-side-menu>
    `);
  // Sorted, so the expected lists are alphabetical and say nothing about the order in the menu.
  // Buttons in closed sub-menus are left out by `isShown`.
  const shownButtons = (menu: Element) =>
    findAll(menu.shadowRoot?.querySelector('nav') as Element, 'button')
      .filter(isShown)
      .map((button) => button.ariaLabel ?? textOf(button))
      .sort();

  it('opens at the current page, and where the user looks', async () => {
    const menu = await draw(false);
    // Entries close with an animation, so the test waits.
    const shows = (texts: string[]) => vi.waitFor(() => expect(shownButtons(menu)).toEqual(texts));
    // Missions is selected, so Operate starts open. Opening Engage then closes it, which is why
    // Missions gives way to News.
    await shows(['Engage', 'Home', 'Missions', 'Operate', 'Users']);
    buttonOf(menu, 'Engage').click();
    await shows(['Engage', 'Home', 'News', 'Operate', 'Users']);
    // The application builds the menu again after each navigation.
    menu.topItems = [...entries];
    // Missions is still marked as selected in the new array, yet the menu must not jump back to
    // Operate.
    await shows(['Engage', 'Home', 'News', 'Operate', 'Users']);
    buttonOf(menu, 'Engage').click();
    await shows(['Engage', 'Home', 'Operate', 'Users']);
  });

  it('becomes a column of icons, whose sub-menus open in a panel', async () => {
    const controller = await mount(html`
      <zux-ion-modal-controller></zux-ion-modal-controller>
    `);
    const menu = await draw(true);
    expect(shownButtons(menu)).toEqual(['Engage', 'Home', 'Operate', 'Users']);
    // In the narrow column 12 becomes `9+`. A dot has no text, so its shape is compared instead.
    expect(findAll(menu, 'nav zux-badge').map((badge) => badge.getAttribute('text') ?? badge.getAttribute('shape'))).toEqual([
      '9+',
      'dot',
    ]);
    const marked = () => findAll(menu, 'zux-icon.selected').map((icon) => icon.getAttribute('name'));
    // The column has no icon for Missions, so the icon of Operate, which contains it, is marked.
    expect(marked()).toEqual(['mission']);

    buttonOf(menu, 'Engage').click();
    // `waitFor` tries again as long as the callback throws, so the `expect` holds it until both
    // the panel and its button are there.
    const panel = await vi.waitFor(() => {
      const found = document.querySelector('zux-side-menu-dialog');
      expect(found && buttonOf(found, 'News')).toBeTruthy();
      return found as HTMLElement;
    });
    handler.mockClear();
    buttonOf(panel, 'News').click();
    await vi.waitFor(() => expect(document.querySelector('zux-side-menu-dialog')).toBe(null));
    // The mark moves to the icon of Engage by the click alone, as the entries still have Missions
    // selected.
    expect([handler.mock.calls.length, marked()]).toEqual([1, ['feed']]);
    controller.remove();
  });

  it('starts in the form that the page gives late, and tells its new one', async () => {
    const menu = await draw(false);
    menu.initialIsMenuCollapsed = true;
    menu.bottomItems = [{ text: 'Meet', handler }];
    const forms: unknown[] = [];
    menu.addEventListener('menuCollapsed', (event) => forms.push((event as CustomEvent).detail));
    for (const label of ['EXPANDMENU', 'COLLAPSEMENU']) {
      // The first round lets the late properties take effect, and the second lets the menu redraw
      // after the first click, since the button with the other label is looked up only then.
      await settled(menu);
      buttonOf(menu, label).click();
    }
    expect(forms).toEqual([false, true]);
  });
});

describe('tab bar', () => {
  afterEach(unmountAll);

  const items = ['A', 'B', 'C', 'D', 'E', 'F'].map((text) => ({ text, icon: 'home', notif: 0 }));
  // `last` is laid over the last of the `count` items, so a row of the table can give just that
  // one a badge.
  const draw = (count: number, activeIndex = 0, last = {}) =>
    mount<ZuxMobileTabbar>(
      html`
        <zux-mobile-tabbar
          .items=${[...items.slice(0, count - 1), { ...items[count - 1], ...last }]}
          .activeIndex=${activeIndex}
        ></zux-mobile-tabbar>
      `,
      'mobile',
    );

  // A star marks the current tab and an exclamation mark a badge. Five items fit; of six, four
  // stay and the others go behind MORE, which takes over the mark and badge of F, at index 5. An
  // empty `notif` gives no badge.
  it.each([
    [5, 1, {}, 'A B* C D E'],
    [6, 5, { notif: 3 }, 'A B C D MORE*!'],
    [6, 0, { notif: '' }, 'A* B C D MORE'],
  ])('shows %i items, number %i being current', async (count, active, last, shown) => {
    const bar = await draw(count, active, last);
    const tabs = findAll(bar, 'button').map(
      (tab) => textOf(tab) + (tab.ariaCurrent ? '*' : '') + (tab.querySelector('zux-badge') ? '!' : ''),
    );
    expect(tabs.join(' ')).toBe(shown);
  });

  it('reports a change, or a tap on the current tab, once in half a second, however late it hears of it', async () => {
    const events: string[] = [];
    const bar = await draw(5);
    for (const name of ['tabChanged', 'currentTabClicked']) bar.addEventListener(name, () => events.push(name));
    const tap = (label: string, time: number) => {
      const click = new MouseEvent('click');
      // `timeStamp` is read-only on the prototype, so an own property covers it and the test needs
      // no real waiting. The event doesn't bubble, so it has to be dispatched on the button
      // itself.
      Object.defineProperty(click, 'timeStamp', { value: time });
      buttonOf(bar, label).dispatchEvent(click);
    };
    tap('B', 1000);
    tap('C', 1400);
    tap('B', 1500);
    // C comes 400 ms after B and is ignored. The last tap is 500 ms after the first and counts, so
    // an ignored tap does not start the time anew; B is still current then.
    expect(events).toEqual(['tabChanged', 'currentTabClicked']);
  });
});

describe('breadcrumbs', () => {
  afterEach(unmountAll);

  // The dots take one of the places: with room for four, six items become A, B, the dots and F.
  it.each<[Breadcrumb[], number, string, string[]]>([
    [['A', 'B', 'C'], 3, 'A/B/C', []],
    [['A', { name: 'B' }, 'C', 'D'], 3, 'A/.../D', ['B', 'C']],
    [['A', 'B', 'C', 'D', 'E', 'F'], 4, 'A/B/.../F', ['C', 'D', 'E']],
  ])('folds the middle of %j where %i fit', async (items, maxVisibleItems, shown, folded) => {
    const trail = await mount(html`
      <zux-breadcrumbs .items=${[null, ...items]} .maxVisibleItems=${maxVisibleItems}></zux-breadcrumbs>
    `);
    expect(textOf(trail.shadowRoot as unknown as Element).replace(/\s/g, '')).toBe(shown);
    const chosen: unknown[] = [];
    trail.addEventListener('itemSelected', (event) => chosen.push((event as CustomEvent).detail.index));
    const menu = trail.shadowRoot?.querySelector<ZuxContextMenu>('zux-context-menu');
    expect(menu?.contentButtons.map(({ text }) => text) ?? []).toEqual(folded);
    menu?.contentButtons.at(-1)?.handler?.();
    // The last folded item stands just before the final one. Its index leaves out the leading
    // `null`: C of four items is 2, not 3. Where nothing is folded, nothing is chosen.
    expect(chosen).toEqual(folded.length ? [items.length - 2] : []);
  });
});
