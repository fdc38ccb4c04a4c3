/*
 * Draws ten thousand people in a table and sorts them, once through the full grid with its search
 * and actions and once through the bare table. Both works hand their template to the same routine,
 * which empties the page, draws the list, waits for a first row, sets a sort and waits until that
 * row changes. They share the one page element, so they must not overlap. The time ends when the
 * text is in the document, without waiting for another frame.
 */
import { loadAllIcons } from '@design-system/foundation/components/icon-paths';
import '@design-system/foundation/components/zux-app';
import type { TableSort } from '@grid/table/flat-rows';
import '@grid/table/zux-ag-grid';
import type { ZuxAgGridComponent } from '@grid/table/zux-ag-grid';
import '@grid/zux-grid';
import { ModelRegistry } from '@models';
import { type TemplateResult, html, nothing, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const NAMES = ['Alma', 'Bruno', 'Chloé', 'Dario', 'Emil', 'Fatou', 'Greta'];
/**
 * As 7919 and 10,000 have no common factor, the numbers in the first names are all distinct, and
 * they are out of order: the second person is Bruno 7919, the third Chloé 5838.
 */
const people = Array.from({ length: 10_000 }, (_, at) => ({
  _id: `p${at}`,
  firstName: `${NAMES[at % 7]} ${(at * 7919) % 10_000}`,
  lastName: `Keller ${at % 900}`,
  username: `person.${at}@shop.example`,
  aclRoleRef: `role${at % 5}`,
  tags: [`tag ${at % 7}`],
  location: { _id: `s${at % 60}`, title: `Store ${at % 60}` },
  _ect: '2026-03-01T08:00:00Z',
  _lmt: '2026-03-05T08:00:00Z',
}));

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';
const page = root.appendChild(document.createElement('zux-app')).appendChild(document.createElement('main'));
page.style.cssText = 'display:block;height:100vh';
void loadAllIcons();

const fields = ModelRegistry.getFilterableFields('user');
const columnOptions = { firstFields: ['firstName', 'lastName', 'aclRoleRef', 'location', 'username'] };
const actions = ['ARCHIVE', 'EDIT', 'DELETE'].map((text) => ({ text, icon: 'edit', handler: () => undefined }));

/**
 * The bare table lies directly in the page, while the full grid keeps its table in its shadow
 * root, where a search from the page cannot reach.
 */
const table = (): ZuxAgGridComponent | null | undefined =>
  page.querySelector<ZuxAgGridComponent>('zux-ag-grid') ??
  page.querySelector('zux-grid')?.shadowRoot?.querySelector<ZuxAgGridComponent>('zux-ag-grid');
const firstRow = (): string | undefined => table()?.shadowRoot?.querySelector('[row-index="0"] .cell.main')?.textContent?.trim();

/**
 * Without an argument, this waits for any text in the first row; with one, for a different text.
 * It would never end if a sort left the same person on top.
 */
async function other(before?: string): Promise<void> {
  while (!firstRow() || firstRow() === before) await nextFrame();
}

/** Milliseconds until the list has drawn its people and then sorted them in another order. */
async function standAndSort(list: TemplateResult): Promise<number> {
  // Lit updates a template that is already there instead of building it anew. Without emptying the
  // page, a second round would find the sorted rows of the first.
  render(nothing, page);
  await nextFrame();
  const start = performance.now();
  render(list, page);
  await other();
  const before = firstRow();
  const sorts: TableSort[] = [{ colId: 'firstName', sort: 'desc' }];
  // The table is looked up again at this point, after the wait has proved that it exists; the
  // empty object only satisfies the type.
  Object.assign(table() ?? {}, { sorts });
  await other(before);
  return performance.now() - start;
}

export const works: Works = {
  /** The list of people as the administrators' console shows it. */
  console: () =>
    standAndSort(html`
      <zux-grid
        style="height: 100vh"
        collectionName="user"
        entityType="user"
        displayType="card-grid"
        scrollable
        multiple
        keepSelection
        forceSelect
        showSearch
        showSelectAll
        showGlobalActions
        infiniteScrollDisabled
        .tableFields=${fields}
        .columnOptions=${columnOptions}
        .secondaryActions=${actions}
        .globalActions=${actions}
        .items=${people}
        .total=${people.length}
      ></zux-grid>
    `),
  plain: () =>
    standAndSort(html`
      <zux-ag-grid .fields=${fields} .columnOptions=${columnOptions} .items=${people} isComplete></zux-ag-grid>
    `),
};
