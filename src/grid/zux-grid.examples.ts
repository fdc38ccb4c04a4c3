/*
 * Shows the grid in eight states, from a searchable list to one without a network. The first four
 * go through list(), which binds the settings and connects the grid to answer(), a pretend backend
 * over 500 generated records. The grid asks with fetchData, and answer() filters the records, then
 * writes rows, total and loading state back onto the grid that asked. The other four have no
 * listener and show fixed rows or none.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import type { GridFetchDataDetail, GridItem } from './state/grid-types';
import './zux-grid';
import type { ZuxGridComponent } from './zux-grid';

/**
 * Six towns against four kinds: the pairs repeat after 12 records. The Arabic name shows how text
 * from right to left sits in a row.
 */
const TOWNS = ['Lyon Part-Dieu', 'Grenoble Centre', 'Annecy Courier', 'Dijon Darcy', 'Nantes Commerce', 'مراكش المدينة'];
const KINDS = [
  { title: 'Summer window display', processIcon: 'image', color: '#7577ff' },
  { title: 'Price labels, aisle 4', processIcon: 'tag', color: '#fcae49' },
  { title: 'Weekly cold-chain check', processIcon: 'todo', color: '#276ef1' },
  { title: 'New collection briefing for everybody who works on Saturdays', processIcon: 'courses', color: '#fc459e' },
];
/**
 * Each count is 500 / 4 = 125, as the records take the four tags in turn. Change the counts
 * together with the number of records or tags.
 */
const TAGS = [
  ...[
    { _id: 'Window', count: 125 },
    { _id: 'Prices', count: 125 },
    { _id: 'Cold chain', count: 125 },
  ],
  { _id: 'Training', count: 125 },
];
/**
 * TAGS is hidden at first, so the example also covers a column that has to be switched on.
 */
const COLUMNS = [
  { title: 'LOCATION', width: 180, getValue: ({ location }: GridItem) => location.title, useTooltip: true },
  { title: 'PROGRESS', width: 100, getValue: ({ progress }: GridItem) => `${progress.value} %` },
  { title: 'TAGS', width: 120, hidden: true, getValue: ({ tags }: GridItem) => tags.join(', ') },
];
const DAY = 86_400_000;

/**
 * Everything derives from the index, so the data is the same at each load except for the dates,
 * which start today. Twelve records share a day: 0 to 11 are due today, 12 to 23 tomorrow. That
 * keeps the days in order for the headings. Progress runs 0, 20, up to 100 and starts again at
 * record 6.
 */
const missions = Array.from({ length: 500 }, (_, index): GridItem => {
  const kind = KINDS[index % KINDS.length];
  return {
    _id: `m${index}`,
    title: kind.title,
    type: 'mission',
    description: kind,
    tags: [TAGS[index % TAGS.length]._id],
    location: { _id: `s${index % TOWNS.length}`, title: TOWNS[index % TOWNS.length] },
    duedate: new Date(Date.now() + Math.floor(index / 12) * DAY).toISOString(),
    progress: { value: (index * 20) % 120 },
  };
});

/** Imitates a backend, which answers a moment later. */
async function answer(event: Event): Promise<void> {
  // Must be read before the first await: the browser clears currentTarget once the event has been
  // dispatched.
  const list = event.currentTarget as ZuxGridComponent;
  const { search, currentPage, appendData, infiniteScroll } = (event as CustomEvent<GridFetchDataDetail>).detail;
  list.isLoading = true;
  await new Promise((resolve) => setTimeout(resolve, 300));
  // The tags are not taken from the request but from the list, after the pause, so a tag chosen
  // meanwhile already counts.
  const tags = list.selectedTags ?? [];
  // A record must contain the search text in its title or town, and have at least one of the
  // chosen tags. An empty search or no tags lets everything through.
  const found = missions.filter(
    ({ title, location, tags: own }) =>
      `${title} ${location.title}`.toLowerCase().includes((search ?? '').toLowerCase()) &&
      (!tags.length || own.some((tag: string) => tags.includes(tag))),
  );
  // Pages start at 0 and have 20 rows here, whatever page size the request names. Page 1 ends at
  // 40.
  const end = (currentPage + 1) * 20;
  // When appending, only the new page is added, for page 1 the rows 20 to 39. Otherwise the rows
  // are replaced by everything up to the end of that page.
  list.items = appendData ? [...(list.items ?? []), ...found.slice(end - 20, end)] : found.slice(0, end);
  // Further loading stops when the page reaches the last match: with 125 matches that is page 6,
  // whose end would be 140.
  Object.assign(list, { total: found.length, isLoading: false, infiniteScrollDisabled: end >= found.length });
  await infiniteScroll?.complete?.();
}

const narrow = ({ currentTarget }: Event): void => void (currentTarget as ZuxGridComponent).setItems(null);
const day = ({ duedate }: GridItem): string =>
  new Date(duedate).toLocaleDateString('en-GB', { weekday: 'long', day: 'numeric', month: 'long' });
const action = (text: string, icon: string) => ({ text, icon, cssClass: 'bg-app-color', handler: () => undefined });
const actions = [action('Assign', 'user'), action('Duplicate', 'copy'), action('Delete', 'delete')];

/**
 * The type accepts any property of the grid, but only those bound in this template have an effect.
 * A new setting needs its own line here.
 */
const list = (settings: Partial<ZuxGridComponent>, height = 560) => html`
  <div style="height:${height}px">
    <zux-grid
      .collectionName=${'missions'}
      .entityType=${'missions'}
      .scrollable=${true}
      .multiple=${settings.multiple ?? false}
      .tags=${settings.tags}
      .headerFn=${settings.headerFn}
      .columns=${settings.columns}
      .mainColumnHeader=${settings.mainColumnHeader}
      .secondaryActions=${settings.secondaryActions}
      .globalActions=${settings.globalActions}
      .showGlobalActions=${!!settings.globalActions}
      .showSelectAll=${settings.showSelectAll ?? false}
      .keepSelection=${settings.keepSelection ?? false}
      @fetchData=${answer}
      @tagsSelect=${narrow}
    ></zux-grid>
  </div>
`;

/**
 * 'Waiting for its rows' stays in that state because it has no items and nobody answers its
 * request. The two lists without a network show a failure in place of rows and one beside rows
 * that are already there.
 */
export default examples('zux-grid', {
  'Search, tags, actions': () => list({ tags: TAGS, secondaryActions: actions }),
  'Under the headings of days': () => list({ headerFn: day }),
  'Choose several, or all': () => list({ multiple: true, keepSelection: true, showSelectAll: true, globalActions: actions }),
  'With columns': () => list({ mainColumnHeader: 'MISSIONS', multiple: true, columns: COLUMNS }),
  'In a frame, opens in full': () => html`
    <zux-grid isFramed heading="My missions" entityType="missions" .items=${missions.slice(0, 3)} .total=${500}></zux-grid>
  `,
  'Waiting for its rows': () => html`
    <zux-grid entityType="missions" isFramed heading="My missions" pageSize="3"></zux-grid>
  `,
  'Nothing there': () => html`
    <zux-grid entityType="missions" .items=${[]} emptyStateButtonText="ADD" .emptyStateHandler=${() => undefined}></zux-grid>
  `,
  'Without a network': () => html`
    <zux-grid entityType="missions" .items=${[]} .failure=${'offline'}></zux-grid>
    <zux-grid entityType="missions" .items=${missions.slice(0, 2)} .failure=${'failed'}></zux-grid>
  `,
});
