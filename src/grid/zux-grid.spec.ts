/*
 * Tests the grid as a whole in a browser, through its properties, its events and real input. Each
 * test starts with open(), which puts a list into a frame and records its requests apart from its
 * other events. No backend answers: a test plays that part itself with setItems, updateValues or
 * failure. Where the grid has to ask its host for a query or for records, the test first adds a
 * zux-app with its own getAsyncExtraData.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { swipe } from '@design-system/testing/swipe';
import '@design-system/foundation/components/zux-app';
import type { GridFetchDataDetail, GridItem, GridQueryValue } from './state/grid-types';
import './zux-grid';
import type { ZuxGridComponent } from './zux-grid';

const rows = (count: number): GridItem[] =>
  Array.from({ length: count }, (_, index) => ({ _id: `r${index}`, title: `Row ${index}` }));

interface Opened {
  list: ZuxGridComponent;
  requests: GridFetchDataDetail[];
  /** The names and details of all other events. */
  news: [string, unknown][];
}

/**
 * The listeners are attached before the list enters the document, because its first request is
 * made on entering and would be missed otherwise.
 */
async function open(settings: Partial<ZuxGridComponent>, layout: 'web' | 'mobile' = 'web', className = ''): Promise<Opened> {
  const requests: GridFetchDataDetail[] = [];
  const news: [string, unknown][] = [];
  const frame = await mount(
    html`
      <div style="height:600px"></div>
    `,
    layout,
  );
  const list = document.createElement('zux-grid') as ZuxGridComponent;
  list.className = className;
  // The settings come last and override these defaults. Tests of paging have to pass
  // infiniteScrollDisabled: false for that reason.
  Object.assign(list, { scrollable: true, infiniteScrollDisabled: true, entityType: 'contacts', ...settings });
  list.addEventListener('fetchData', (event) => requests.push((event as CustomEvent<GridFetchDataDetail>).detail));
  // Only the events named here reach news. A test for another event has to add its name, or it
  // will wait for something that is never recorded.
  for (const name of ['selected', 'removed', 'checked', 'selectallToggled', 'inputChanged', 'emptyResults', 'itemsChanged']) {
    list.addEventListener(name, (event) => news.push([name, (event as CustomEvent).detail]));
  }
  frame.append(list);
  await settled(list);
  return { list, requests, news };
}

/**
 * The cast hides a possible null: a row can be found only after it has been rendered, so some
 * tests poll for it first.
 */
const row = (list: ZuxGridComponent, index: number): HTMLElement =>
  list.renderRoot.querySelector(`.row[data-index="${index}"]`) as HTMLElement;
/**
 * Entries may be records or, with idOnly, bare ids; both end up as ids.
 */
const ids = (items: GridItem[]): string => items.map((item) => item._id ?? item).join(' ');
/**
 * Finds the first button whose text contains the given key. It yields undefined if there is none,
 * and tests use that to show that a button has gone.
 */
const button = (list: ZuxGridComponent, text: string): HTMLElement =>
  [...list.renderRoot.querySelectorAll<HTMLElement>('zux-button')].find(({ textContent }) =>
    textContent?.includes(text),
  ) as HTMLElement;

afterEach(unmountAll);

describe('A list asks for its rows', () => {
  it('page by page, and from the first one when it is searched', async () => {
    const { list, requests } = await open({ pageSize: 5, loadMoreButton: true, infiniteScrollDisabled: false });
    expect(requests).toMatchObject([{ currentPage: 0, appendData: false, pageSize: 5, search: '' }]);
    await list.setItems(rows(5), 12);
    // Two clicks without an answer in between ask for pages 1 and 2, so the page advances with the
    // request and not with the arrival of rows.
    button(list, 'LOADMORE').click();
    button(list, 'LOADMORE').click();
    expect(requests.slice(1)).toMatchObject([
      { currentPage: 1, appendData: true, infiniteScrollType: 'infiniteScroll' },
      { currentPage: 2, appendData: true },
    ]);
    // The input lies two shadow roots deep: in that of the field, which is in that of the list.
    const input = list.renderRoot.querySelector('zux-form-input')?.shadowRoot?.querySelector('input') as HTMLInputElement;
    // Characters with a meaning in regular expressions and in HTML have to arrive in the request
    // unchanged.
    await userEvent.fill(input, '(.*<img onerror>');
    // Filling the field has asked for nothing yet, since the pause after typing is not over. Enter
    // then sends the text without waiting.
    expect(requests.length).toBe(3);
    await userEvent.type(input, '{Enter}');
    await expect.poll(() => requests.at(-1)).toMatchObject({ currentPage: 0, appendData: false, search: '(.*<img onerror>' });
    await list.pullToRefresh();
    expect(requests.at(-1)).toMatchObject({ currentPage: 0, infiniteScrollType: 'pullToRefresh', extraParams: {} });
    // One request for opening, two for further pages, one for the search and one for the pull.
    expect(requests.length).toBe(5);
  });

  it('again where a page was missing, and keeps the rows that are there', async () => {
    const { list, requests } = await open({ items: rows(5), total: 12, loadMoreButton: true, infiniteScrollDisabled: false });
    // Rows that are passed in from the start make the first request unnecessary.
    expect(requests).toEqual([]);
    button(list, 'LOADMORE').click();
    list.failure = 'failed';
    await settled(list);
    expect(list.renderRoot.querySelectorAll('.row').length).toBe(5);
    button(list, 'TRYAGAIN').click();
    // The second attempt asks for page 1 again. A counter that moved on after the failure would
    // give 2 and leave a gap in the list.
    expect(requests.map(({ currentPage }) => currentPage)).toEqual([1, 1]);
  });

  it('at once for a table with groups, unless all are there', async () => {
    const { list, requests } = await open({ items: rows(5), displayType: 'card-grid' });
    // The rows are the same in both calls. Only isLoading differs, and it alone turns the second
    // call into a request for the whole list.
    list.paging.needAll(true);
    expect(requests).toEqual([]);
    // The first rows are on their way, as another display has ended.
    list.isLoading = true;
    list.paging.needAll(true);
    expect(requests).toMatchObject([{ isWhole: true }]);
  });

  it('only while it stands in the document', async () => {
    const { list, requests, news } = await open({});
    const parent = list.parentElement as HTMLElement;
    list.remove();
    // Called directly, since a detached list has no row that could be clicked.
    list.onItemSelect({ _id: 'a' });
    await list.pullToRefresh();
    // The one request is from opening. Neither the tap nor the pull adds anything while the list
    // is detached, and putting it back asks once more.
    expect([requests.length, news.length]).toEqual([1, 0]);
    parent.append(list);
    expect(requests.length).toBe(2);
  });
});

describe('A tap', () => {
  const one = { _id: 'a' };
  const two = { _id: 'b' };
  // isTick tells a tap on the tick from one on the rest of the row.
  type Step = [item: GridItem, isTick?: boolean];
  // Each case gives the last event after all steps and, separately, the ids that are then in the
  // selection. The two can differ: in a web list with ticks, a tap on the row reports it as
  // selected but leaves the selection empty. On the phone the same tap chooses, and the event
  // carries all chosen rows.
  const cases: [what: string, settings: object, layout: 'web' | 'mobile', steps: Step[], last: unknown, chosen: string][] = [
    ['opens a row', {}, 'web', [[one]], ['selected', one], 'a'],
    ['takes a single kept choice back', { keepSelection: true }, 'web', [[one], [one]], ['selected', null], ''],
    // prettier-ignore
    [
      'leaves a single choice that must stay', { keepSelection: true, disableSingleDeselection: true }, 'web', [[one], [one]],
      ['selected', one], 'a',
    ] as never,
    ['opens a row of a list with ticks', { multiple: true }, 'web', [[one]], ['selected', one], ''],
    [
      'on the tick chooses',
      { multiple: true },
      'web',
      [
        [one, true],
        [two, true],
      ],
      ['checked', [one, two]],
      'a b',
    ],
    ['beside the ticks loses none', { multiple: true }, 'web', [[one, true], [two]], ['checked', [one]], 'a'],
    ['chooses on the phone', { multiple: true }, 'mobile', [[one], [two]], ['selected', [one, two]], 'a b'],
    [
      'stops at the most',
      { multiple: true, maxSelectionNumber: 2 },
      'mobile',
      [[one], [two], [{ _id: 'c' }]],
      ['selected', [one, two]],
      'a b',
    ],
    ['tells ids where ids are kept', { multiple: true, idOnly: true }, 'mobile', [[one]], ['selected', ['a']], 'a'],
    // prettier-ignore
    [
      'leaves one where one must be',
      { multiple: true, gridExtraOptions: { preventNoneSelection: true } },
      'mobile', [[one], [one]], ['selected', [one]], 'a',
    ] as never,
  ];
  it.each(cases)('%s', async (_, settings, layout, steps, last, chosen) => {
    const { list, news } = await open({ items: [one, two], ...settings }, layout);
    // Empties the array in place. The listeners in open() hold this very array, so a new one would
    // stay empty.
    news.length = 0;
    for (const [item, isTick] of steps) list.onItemSelect(item, isTick);
    expect(news.at(-1)).toEqual(last);
    expect(ids(list.selection)).toBe(chosen);
  });

  it('takes rows out of "all" and puts them back', async () => {
    const { list, news } = await open({ items: rows(3), total: 300, multiple: true, showSelectAll: true }, 'mobile');
    button(list, 'SELECTALL').click();
    row(list, 0).click();
    row(list, 1).click();
    // With "all" on, the list stores the exceptions rather than the chosen rows: 300 - 2 = 298,
    // although only three rows are loaded.
    expect([list.isSelectAll, list.choosing.count, ids(list.selectionRemoved)]).toEqual([true, 298, 'r0 r1']);
    row(list, 0).click();
    // The event carries all exceptions that remain, not the row that was tapped: r0 is chosen
    // again, r1 is still out.
    expect(news.at(-1)).toEqual(['removed', [{ _id: 'r1', title: 'Row 1' }]]);
    await settled(list);
    expect([0, 1, 2].map((index) => row(list, index).ariaSelected)).toEqual(['true', 'false', 'true']);
    // A row that has left the list is no exception any more.
    await list.removeFromSelection({ _id: 'r1' });
    // Without exceptions the count is the full total again.
    expect([list.selectionRemoved, list.choosing.count]).toEqual([[], 300]);
  });

  it('means the row on which it began, whatever comes before it ends', async () => {
    const { list, news } = await open({ items: rows(5), multiple: true }, 'mobile');
    // Looks up the third row anew for each event, so it would hit another record if the rows had
    // been exchanged during the press.
    const press = (name: string) => row(list, 2).dispatchEvent(new PointerEvent(name, { bubbles: true, composed: true }));
    press('pointerdown');
    // The new order is r3, r2, r1, r0. If it were drawn at once, the third row would be Row 1 and
    // the tap would choose the wrong record.
    list.items = rows(5).reverse().slice(1);
    // Gives the list a frame in which it could draw the new rows.
    await new Promise(requestAnimationFrame);
    press('pointerup');
    press('click');
    expect(news.at(-1)).toMatchObject(['selected', [{ title: 'Row 2' }]]);
    // Once the press has ended, the new rows do appear.
    await expect.poll(() => list.shown[0]).toMatchObject({ title: 'Row 3' });
  });
});

// Ticks the first row and then searches, once without and once with keepSelection. The selection
// is checked right after onSearch, so it has to be cleared at once and not when new rows arrive.
it('forgets ticked rows that a search hides, unless they are kept', async () => {
  for (const keepSelection of [false, true]) {
    const { list } = await open({ items: rows(3), multiple: true, keepSelection });
    list.onItemSelect(list.shown[0], true);
    list.onSearch('x');
    expect(list.selection.length).toBe(keepSelection ? 1 : 0);
  }
});

it('is reached by one tab stop, and used by keys alone', async () => {
  // The header is hidden so that the first Tab lands on a row.
  const { list, news } = await open({ items: rows(300), total: 300, multiple: true, keepSelection: true, hideHeader: true });
  // Inside the list's shadow root, activeElement is the focused element itself; from the document
  // only the list would be seen. The result is the index as a string.
  const focused = (): string | undefined => (list.shadowRoot?.activeElement as HTMLElement | null)?.dataset['index'];
  await expect.poll(() => row(list, 0)).toBeTruthy();
  await userEvent.keyboard('{Tab}');
  await expect.poll(focused).toBe('0');
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.poll(focused).toBe('2');
  await userEvent.keyboard(' ');
  expect(news.at(-1)).toEqual(['checked', [{ _id: 'r2', title: 'Row 2' }]]);
  await userEvent.keyboard('{End}');
  // The last of 300 rows may have to be scrolled to and rendered before it can take the focus,
  // hence the poll.
  await expect.poll(focused).toBe('299');
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  // Going back from row 299 leaves the list in one step. contains() is also true for the list
  // itself, so false means that the focus is neither on it nor in its shadow root.
  expect(list.contains(document.activeElement)).toBe(false);
});

it('hands its choice to a form, as a query where one is asked for', async () => {
  const asked: unknown[] = [];
  // The reply is the same whatever is asked. So the event shows that the reply is handed on
  // untouched, and the recorded request shows what the list worked out itself.
  const getAsyncExtraData = async (request: unknown) => {
    asked.push(request);
    return { mode: 'query', total: 298 };
  };
  const app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData });
  document.body.append(app);
  const stored: GridQueryValue = { mode: 'query', search: 'ly', selectionRemovedIds: ['r0', 'r1'] };
  const settings = { items: rows(3), total: 300, multiple: true, isFormField: true, returnQuery: true, initialQuery: stored };
  const { list, news } = await open(settings, 'mobile');
  // The stored query is restored on opening: its search text, "all", and two exceptions by id,
  // which makes 300 - 2 = 298.
  expect([list.searchText, list.isSelectAll, list.choosing.count]).toEqual(['ly', true, 298]);
  // r0 is one of the exceptions, so this tap puts it back. The request then names r1 alone and a
  // total of 299.
  row(list, 0).click();
  await expect.poll(() => news.at(-1)).toEqual(['inputChanged', { mode: 'query', total: 298 }]);
  expect(asked.at(-1)).toMatchObject({
    type: 'grid-query',
    params: { isSelectAll: true, selectionRemoved: [{ _id: 'r1' }], totalSelected: 299, search: 'ly' },
  });
  // The app was added to the body directly and not through mount, so the test takes it out itself.
  app.remove();
});

it('keeps a form waiting until what was chosen has been told', async () => {
  // Replaced by the resolve function of each new promise, so that the test decides when the host
  // replies.
  let answer = (_query: unknown): void => undefined;
  const getAsyncExtraData = () => new Promise((resolve) => (answer = resolve));
  const app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData });
  document.body.append(app);
  const { list, news } = await open({ items: rows(3), multiple: true, isFormField: true, returnQuery: true }, 'mobile');
  row(list, 0).click();
  // Called while the reply is still open, and kept without await: awaiting it here would block the
  // line that sends the reply.
  const finished = list.finishInput();
  setTimeout(() => answer({ mode: 'selection', total: 1 }), 50);
  await finished;
  // If finishInput ended too early, this event would not have been recorded yet.
  expect(news.at(-1)).toEqual(['inputChanged', { mode: 'selection', total: 1 }]);
  app.remove();
});

it('names what a query has chosen, which only knows the ids', async () => {
  const person = { _id: 'a'.repeat(24), title: 'Léa' };
  // Returns a full record for each id, as the query itself holds no titles.
  const getAsyncExtraData = async ({ params }: { params: { ids: string[] } }) => params.ids.map((_id) => ({ ...person, _id }));
  const app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData });
  document.body.append(app);
  const initialQuery: GridQueryValue = { mode: 'selection', search: 'lé', selectiondIds: [person._id] };
  const choice = { multiple: true, returnQuery: true, dynamicOrdering: true, collectionName: 'contacts', initialQuery };
  const { list } = await open({ items: rows(1), total: 300, ...choice });
  // The chosen person stands first although she is not among the loaded rows, because
  // dynamicOrdering puts the choice on top.
  await expect.poll(() => list.shown).toEqual([person, ...rows(1)]);
  // The search text of the query is not restored in the mode 'selection', unlike in the mode
  // 'query'.
  expect([list.selection, list.searchText]).toEqual([[person], '']);
  app.remove();
});

it('is filled by a form, which adds each page to the records that it has', async () => {
  const { list, requests, news } = await open({ isFormField: true, loadMoreButton: true, infiniteScrollDisabled: false });
  // 20 of 25 records are there, so the list still offers to load more.
  await list.updateValues(rows(20), false, 25);
  button(list, 'LOADMORE').click();
  // The request carries the rows that the list already has, and the form can add the next page to
  // them.
  expect(requests.at(-1)).toMatchObject({ currentPage: 1, tmpValues: rows(20) });
  await list.failLoading();
  await settled(list);
  expect(button(list, 'TRYAGAIN')).toBeTruthy();
  // The form hands over all 25 records, not just the five new ones. That also clears the failure
  // and, as the total is reached, removes both buttons.
  await list.updateValues(rows(25), false, 25);
  await settled(list);
  expect([button(list, 'TRYAGAIN'), button(list, 'LOADMORE'), list.shown.length]).toEqual([undefined, undefined, 25]);
  // Values that come from the form must not be reported back to it as a change made by the person.
  expect(news.filter(([name]) => name === 'inputChanged')).toEqual([]);
});

it('keeps to itself what cards and fields in it tell', async () => {
  const { list, news } = await open({ items: rows(1) });
  news.length = 0;
  for (const name of ['selected', 'inputChanged', 'removed']) {
    // These events bubble and are composed, so they would cross the shadow root and reach
    // listeners on the list, which could not tell them from the list's own.
    row(list, 0).dispatchEvent(new CustomEvent(name, { bubbles: true, composed: true }));
  }
  expect(news).toEqual([]);
});

it('shows what stands in place of rows', async () => {
  const { list, news } = await open({ isFramed: true, pageSize: 4, heading: 'Stores' });
  // Collapses the line breaks and indents of the templates, so that texts can be compared as one
  // line.
  const text = (): string => list.renderRoot.querySelector('.frame-container')?.textContent?.replace(/\s+/g, ' ').trim() ?? '';
  // Until rows are set, the list shows as many placeholders as a page has rows.
  expect(list.renderRoot.querySelectorAll('.placeholders .entry').length).toBe(4);
  await list.setItems([], 0);
  expect([text(), news.at(-1)]).toEqual(['Stores LISTEMPTY', ['emptyResults', true]]);
  // The page's own text is for a list without records, and would be wrong for a search without results.
  Object.assign(list, { emptyStateDescription: 'Nobody has asked yet', selectedTags: ['north'] });
  await settled(list);
  // A chosen tag counts as a search: the text NORESULTS appears in place of the page's own
  // description.
  expect(text()).toBe('Stores NORESULTS');
  Object.assign(list, { emptyState: 'none' });
  await settled(list);
  expect(text()).toBe('Stores');
  list.failure = 'offline';
  await settled(list);
  // A failure is shown even though emptyState is 'none', which hides only the text for an empty
  // list.
  expect(list.renderRoot.querySelector('zux-failure')?.text).toBe('LISTNEEDSNETWORK');
});

it('uncovers the actions of a row under the finger', async () => {
  const done: unknown[] = [];
  const secondaryActions = [{ text: 'Assign', handler: (item: unknown) => done.push(item) }];
  const { list } = await open({ items: rows(2), secondaryActions }, 'mobile');
  await swipe(row(list, 0), [0.8, 0.5], [0.2, 0.5]);
  const action = list.renderRoot.querySelector<HTMLElement>('zux-ion-item-options button');
  // Waits until the area with the actions has opened to more than 40 pixels, as the click should
  // come after the movement.
  await expect.poll(() => action?.offsetParent?.clientWidth).toBeGreaterThan(40);
  action?.click();
  // The handler receives the record of the row that was swiped.
  expect(done).toEqual([{ _id: 'r0', title: 'Row 0' }]);
});

it('is sorted with the arrow keys on a grip', async () => {
  const { list, news } = await open({ items: rows(3), sortable: true });
  // Takes the first grip, that of r0. One step down exchanges it with r1, and the event carries
  // the whole new order.
  list.renderRoot.querySelector<HTMLElement>('.grip')?.focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(news.at(-1)?.[0]).toBe('itemsChanged');
  expect(ids(news.at(-1)?.[1] as GridItem[])).toBe('r1 r0 r2');
});

it('has columns beside its cards, some of which show when they are asked for', async () => {
  const columns = [
    { title: 'SCORE', width: 90, getValue: ({ _id }: GridItem) => `${_id}!` },
    { title: 'REASON', width: 90, hidden: true, getValue: () => 'late' },
  ];
  // The heading text holds a singular and a plural, divided by ||||. The total of 1,250 selects
  // the plural, and the number of chosen rows stands before it.
  const { list } = await open({
    items: rows(2),
    total: 1250,
    mainColumnHeader: 'Mission |||| Missions',
    columns,
    multiple: true,
  });
  const texts = (selector: string): (string | undefined)[] =>
    [...list.renderRoot.querySelectorAll(selector)].map(({ textContent }) => textContent?.trim());
  await expect.poll(() => texts('.heading-title')).toEqual(['0/1,250 Missions']);
  list.onItemSelect(list.shown[0], true);
  await settled(list);
  expect(texts('.heading-title')).toEqual(['1/1,250 Missions']);
  // REASON is hidden, so it has neither a header nor cells.
  expect([texts('.column-header'), texts('.row .column')]).toEqual([['SCORE'], ['r0!', 'r1!']]);
  list.visibleColumns = ['REASON'];
  await settled(list);
  // Naming a hidden column adds it without removing SCORE, which is not named. The cells are read
  // row by row, hence the alternating values.
  expect(texts('.row .column')).toEqual(['r0!', 'late', 'r1!', 'late']);
});
