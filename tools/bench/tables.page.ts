/*
 * Measures how long a table of 10,000 records takes to draw, to sort and to group. Each work hands
 * its action to `change`, which waits until the first row shows another text. The works share the
 * one table on the page, so `draw` must run before the others. Two flags flip with each call, so
 * that a repeated sort or grouping asks for something other than the one before.
 */
import '@design-system/foundation/components/zux-app';
import { FormFieldType as T } from '@helpers/field-types';
import type { GridState } from '@grid/table/grid-state';
import '@grid/table/zux-ag-grid';
import type { ZuxAgGridComponent } from '@grid/table/zux-ag-grid';
import type { FormField } from '@models/form-field';
import { html, nothing, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const fields = [
  { name: 'title', title: 'Title', type: T.text },
  ...['region', 'campaign', 'store', 'owner'].map((name) => ({ name, title: name, type: T.text })),
  { name: 'tags', title: 'Tags', type: T.tags },
  ...['score', 'points', 'photos'].map((name) => ({ name, title: name, type: T.number })),
  ...['due', 'finished', 'start'].map((name) => ({ name, title: name, type: T.date })),
] as FormField[];

const now = Date.now();
/**
 * 7919 shares no factor with 10,000, so all titles differ and come unsorted: aisle 0, 7919, 5838.
 * Due dates spread over the 10,080 minutes of a week; record 300 is due after 11,100 % 10,080 =
 * 1020 minutes, or 17 hours.
 */
const records = Array.from({ length: 10_000 }, (_, at) => ({
  _id: `m${at}`,
  title: `Price labels, aisle ${(at * 7919) % 10_000}`,
  region: `Region ${at % 12}`,
  campaign: `Campaign ${at % 40}`,
  store: `Store ${at % 60}`,
  owner: `Owner ${at % 300}`,
  tags: [`tag ${at % 7}`],
  score: (at * 31) % 101,
  points: at % 50,
  photos: at % 4,
  due: new Date(now + ((at * 37) % 10_080) * 60_000).toISOString(),
  finished: '2026-03-05',
  start: '2026-03-01',
}));

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';
const page = root.appendChild(document.createElement('zux-app')).appendChild(document.createElement('main'));
page.style.cssText = 'display:block;height:100vh';

type Setup = Partial<{ sorts: object[]; setup: GridState }>;
const table = (): Omit<ZuxAgGridComponent, keyof Setup> & Setup => page.firstElementChild as never;
const firstRow = (): string | undefined => table()?.shadowRoot?.querySelector('[row-index="0"] .cell.main')?.textContent?.trim();

/** Milliseconds from `act` until the first row shows another record. */
async function change(act: () => void): Promise<number> {
  const before = firstRow();
  const start = performance.now();
  act();
  // An empty first row counts as not ready. The action must change the text of this row, or the
  // wait does not end.
  while (!firstRow() || firstRow() === before) await nextFrame();
  return performance.now() - start;
}

async function draw(): Promise<number> {
  render(nothing, page);
  await nextFrame();
  const content = html`
    <zux-ag-grid .fields=${fields} .items=${records} isComplete hasMarks></zux-ag-grid>
  `;
  return change(() => render(content, page));
}

/**
 * `sort` flips this before use, so the first sort is descending. An ascending one would leave
 * aisle 0 on top, where the records already have it, and `change` would see no difference.
 */
let isUp = true;
let isByRegion = false;

export const works: Works = {
  draw,
  /** Sorts by title, descending and ascending in turn. */
  async sort() {
    isUp = !isUp;
    // Removes groups left by `group` before the clock starts, so that only the sorting is timed.
    Object.assign(table(), { setup: {} });
    await nextFrame();
    return change(() => Object.assign(table(), { sorts: [{ colId: 'title', sort: isUp ? 'asc' : 'desc' }] }));
  },
  async group() {
    isByRegion = !isByRegion;
    const groups = isByRegion ? ['region', 'campaign'] : ['campaign', 'region'];
    return change(() => Object.assign(table(), { setup: { groups, figures: { score: 'avg' } } }));
  },
};
