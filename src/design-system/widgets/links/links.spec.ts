/*
 * Checks the link, the menu of links and the account list by clicking inside their shadow roots.
 * The tests compare two ways out of a click, the handler of the row and the event on the element,
 * since the menu alone uses both and the account list only the event.
 */
import { html } from 'lit';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import './zux-link';
import type { LinksMenuItem } from './zux-links-menu';
import './zux-links-menu';
import './zux-profile-list';

/**
 * Searches one shadow root only and does not reach into nested elements; for those it is called
 * again on the inner element. Without a shadow root the result is empty.
 */
const all = (element: Element, selector: string): HTMLElement[] => [
  ...(element.shadowRoot?.querySelectorAll<HTMLElement>(selector) ?? []),
];

afterEach(unmountAll);

describe('links', () => {
  it.each([
    ['https://example.com/', 'https://example.com/'],
    ['javascript:alert(1)', undefined],
  ])('to %s lead to %s', async (href, expected) => {
    const link = await mount(html`
      <zux-link href=${href}>Terms</zux-link>
    `);
    // A missing attribute reads as null, which is turned into undefined to match the table.
    expect(all(link, 'a')[0].getAttribute('href') ?? undefined).toBe(expected);
  });
});

describe('a menu of links', () => {
  const run = vi.fn();
  const items: LinksMenuItem[] = [
    { title: 'Hidden', isVisible: () => false },
    { title: 'Personal', handler: run },
    { title: 'Version', clickable: false },
  ];

  it('runs a row and tells of it; beside what it opened it tells its number too and marks it', async () => {
    const menu = await mount(html`
      <zux-links-menu profileSummary .items=${items}></zux-links-menu>
    `);
    const told: unknown[] = [];
    menu.addEventListener('itemClicked', (event) => told.push((event as CustomEvent).detail));
    // Two rows are visible, but only 'Personal' can be clicked and has an icon.
    expect(all(menu, '.row zux-icon')).toHaveLength(1);
    all(menu, '.row')[0].click();
    await settled(menu);
    // Two events come from one click: first the item, then its number. The number is 1 because the
    // hidden item at 0 is counted, although 'Personal' is the first row drawn.
    expect([run.mock.calls, told]).toEqual([[[items[1]]], [items[1], 1]]);
    expect(all(menu, '.active').map((row) => row.textContent.trim())).toEqual(['Personal']);
  });

  it('switches with a tap on the words, and once with one on the switch', async () => {
    const handler = vi.fn();
    const items: LinksMenuItem[] = [{ type: 'toggle', title: 'Dark mode', checked: false, handler }];
    const menu = await mount(html`
      <zux-links-menu .items=${items}></zux-links-menu>
    `);
    all(menu, '.title')[0].click();
    await vi.waitFor(() => expect(handler).toHaveBeenCalledTimes(1));
    // The button sits in the toggle's own shadow root, hence the nested search. The total of 2 is
    // one call for the words and one for the switch.
    all(all(menu, 'zux-form-toggle')[0], 'button')[0].click();
    await vi.waitFor(() => expect(handler).toHaveBeenCalledTimes(2));
  });
});

describe('the account', () => {
  it('shows what is known and may be seen, and leaves its rows to the page', async () => {
    const run = vi.fn();
    const row = { title: 'Personal', handler: run };
    const user = { email: 'ana@example.com', telephone: '', hiringDate: '2019-04-01' };
    const list = await mount(html`
      <zux-profile-list hideEmails .user=${user} .config=${{ links: [{ title: 'Account', items: [row] }] }}></zux-profile-list>
    `);
    // The e-mail address is hidden by the attribute and the phone number is empty, so only the
    // hiring date is left.
    expect(all(list, '.card .row').map((field) => field.textContent.trim().replace(/\s+/g, ' '))).toEqual([
      'MEMBERSINCE 01/04/19',
    ]);
    expect(all(list, '.logout, .strip')).toEqual([]);
    const told: unknown[] = [];
    list.addEventListener('clicked', (event) => told.push((event as CustomEvent).detail));
    all(all(list, 'zux-links-menu')[0], '.row')[0].click();
    // The row goes out with the event while its handler stays uncalled; running it is up to the
    // page.
    expect([told, run.mock.calls]).toEqual([[row], []]);
  });
});
