/*
 * Checks filters from the functions that change them in stored form up to elements mounted in a
 * browser. The first group mostly chains calls, feeding each returned object into the next, and
 * compares conditions, names and operators; it also checks the form built from them. The later
 * tests mount an element, collect the details of its events in an array and judge the last one,
 * since earlier reports can hold unfinished values. Where a box is still open, they wait for the
 * inputs to finish before comparing.
 */
import { FormFieldType as T } from '@helpers/field-types';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import '@forms/engine/zux-form-dynamic';
import '@forms/filters/zux-form-filter-number';
import type { ZuxFormFilterNumberComponent } from '@forms/filters/zux-form-filter-number';
import '@forms/filters/zux-form-filter-text';
import '@forms/picking/zux-form-autocomplete';
import { type FilterInput, buildFilterForm } from '@forms/rules/filter-form';
import '@forms/small/zux-form-query-builder';
import type { ZuxFormQueryBuilder } from '@forms/small/zux-form-query-builder';
import type { FieldFilter, SortsAndFilters } from '@models/sorts-and-filters';
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import {
  asSegments,
  asSimple,
  countFilters,
  withFilter,
  withInputs,
  withOperator,
  withSegmentField,
  withSegmentFilter,
  withoutSegmentField,
} from './segments';
import './zux-entity-query-builder';
import type { ZuxEntityQueryBuilderComponent } from './zux-entity-query-builder';
import './zux-entity-search-filters';
import type { ZuxEntitySearchFiltersComponent } from './zux-entity-search-filters';

const title: FilterInput = { name: 'title', title: 'Title', type: T.text, filterable: true, sortable: true };
const open: FilterInput = { name: 'open', title: 'Open', type: T.toggle, filterable: true };
/**
 * The two names differ on purpose: a condition keeps 'owner' as its `fieldname` and 'ownerRef' as
 * its `fieldfiltername`, so a mix-up of the two shows.
 */
const owner: FilterInput = { name: 'owner', filterName: 'ownerRef', type: T.user, filterable: true };
const contains = { operator: 'contains', value: 'ly' };

describe('The filters of a list', () => {
  it('hold one condition a field, which goes with its value', () => {
    let chosen = withFilter(null, { field: title, value: contains });
    chosen = withFilter(chosen, { field: owner, value: [{ _id: 'a' }], operator: 'notin' });
    // A filter on another field has an operator of its own.
    chosen = withFilter(chosen, { field: open, value: false });
    // 'notin' is stored as 'nin', and a single value is wrapped in an array. False is a value like
    // others, so the toggle keeps its condition.
    expect(chosen.filters).toMatchObject([
      { fieldname: 'title', values: [contains] },
      { fieldfiltername: 'ownerRef', operator: 'nin', values: [{ _id: 'a' }] },
      { fieldname: 'open', values: [false] },
    ]);
    expect(chosen.filters?.[2].operator).toBeUndefined();
    const subQuery = { field: 'locationRef', values: '_id', collectionName: 'locations' };
    // Its filter name equals that of the plain title field, but it leads through a sub-query. If
    // conditions were matched by filter name alone, it would replace the first one, and three
    // names would be left instead of four.
    const ofStore: FilterInput = { ...title, name: 'locations_title', filterName: 'title', isSubQuery: true, subQuery };
    chosen = withFilter(chosen, { field: ofStore, value: contains });
    expect(chosen.filters?.map(({ fieldname }) => fieldname)).toEqual(['title', 'owner', 'open', 'locations_title']);
    // Null becomes an empty list, which removes the condition. Taking away the title as well
    // leaves the owner and the toggle, hence 2.
    chosen = withFilter(chosen, { field: ofStore, value: null });
    expect(withFilter(chosen, { field: title, value: null }).filters).toHaveLength(2);
  });

  it('become the first segment where people build segments, and segments go with their last field', () => {
    let chosen: SortsAndFilters = {
      sorts: [{ colId: 'title', sort: 'asc' }],
      ...withFilter(null, { field: title, value: contains }),
    };
    chosen = asSegments(chosen, [title, open]);
    chosen = withSegmentField(withSegmentField(chosen, open), owner);
    // Fields get a generated name when they enter a segment, so the names must be read back here;
    // 'title' or 'open' would match nothing.
    const names = chosen.advancedSegments!.map(([field]) => (field as FilterInput).name);
    const second = chosen.advancedSegments![1][0] as FilterInput;
    chosen = withOperator(withSegmentFilter(chosen, 1, { field: second, value: true }), 'or', 2);
    // The title brings one condition and the toggle in segment 1 another, while the owner has an
    // input but no condition yet: 1 + 1 + 0 = 2.
    expect([countFilters(chosen), chosen.filters, chosen.advandedFiltersOperators?.subs]).toEqual([2, [], ['and', 'and', 'or']]);
    // The toggle is the only field of segment 1, so its condition and its operator go too. The
    // 'or' of the third segment moves from position 2 to 1.
    chosen = withoutSegmentField(chosen, 1, names[1]);
    expect([chosen.advancedSegments?.length, countFilters(chosen), chosen.advandedFiltersOperators?.subs]).toEqual([
      2,
      1,
      ['and', 'or'],
    ]);
    // The very same object comes back when nothing is removed, so callers can compare by identity.
    expect(withoutSegmentField(chosen, 0, 'unknown')).toBe(chosen);
  });

  it('that an author has stored in segments are simple ones where that means the same', () => {
    const fields = [title, open, owner];
    const simple = withFilter(withFilter(null, { field: title, value: contains }), { field: open, value: true });
    const stored = asSegments(simple, fields);
    expect([stored.filters, asSimple(stored, fields).filters]).toEqual([[], simple.filters]);
    // With two conditions in the segment, 'or' means something that simple filters cannot express,
    // so the segments stay. They also stay when only the title is known, because the condition on
    // the toggle would get lost.
    const eitherOf = withOperator(stored, 'or', 0);
    expect([asSimple(eitherOf, fields), asSimple(stored, [title])]).toEqual([eitherOf, stored]);
  });

  it('that were stored without their inputs can be read and changed', () => {
    const [condition] = withFilter(null, { field: title, value: contains }).filters ?? [];
    // `advancedSegments` is absent here, as opposed to the conditions. The input made for a
    // condition takes over its stored `fieldname`, which is how the later calls find and replace
    // it.
    const stored: SortsAndFilters = { filters: [], advancedFilters: [[condition]] };
    const chosen = withInputs(stored, [open, title]);
    const [[field]] = chosen.advancedSegments as FilterInput[][];
    expect(withSegmentFilter(chosen, 0, { field, value: { operator: 'is', value: 'x' } }).advancedFilters).toMatchObject([
      [{ fieldfiltername: 'title', values: [{ operator: 'is', value: 'x' }] }],
    ]);
    expect(withoutSegmentField(chosen, 0, field.name).advancedFilters).toEqual([]);
  });

  it.each([
    [true, ['filtertext', 'autocomplete', 'filterautocomplete']],
    [false, ['text', 'toggle', 'user']],
  ])('are inputs that fit the place (desktop: %s)', (isWeb, types) => {
    // Only the title has a condition, yet three inputs are expected: the form offers each given
    // field, whether it filters or not.
    const filters = withFilter(null, { field: title, value: contains }).filters;
    const form = buildFilterForm([title, open, owner], filters, { isWeb, isCompact: true });
    expect(form?.slides[0].items.map(({ type }) => type)).toEqual(types);
    expect(form?.slides[0].items[0]).toMatchObject({ placeholder: 'Title', hideLabel: true, required: false });
    expect(buildFilterForm([], filters, { isWeb })).toBeUndefined();
  });
});

it('are on the phone what they are on the desktop, also in a box that is still open', async () => {
  const path = { field: 'locationRef', values: '_id' };
  const related = { isSubQuery: true, subQuery: path, collectionName: 'locations' };
  const store: FilterInput = { ...title, name: 'locations_title', filterName: 'title', ...related };
  const price: FilterInput = { name: 'price', title: 'Price', type: T.number, filterable: true };
  const panel = await mount<ZuxEntitySearchFiltersComponent>(html`
    <zux-entity-search-filters .fields=${[store, price]}></zux-entity-search-filters>
  `);
  const told: FieldFilter[][] = [];
  panel.addEventListener('filter', (event) => told.push((event as CustomEvent<FieldFilter[]>).detail));
  await userEvent.type(panel.renderRoot.querySelector('zux-form-input')!.renderRoot.querySelector('input')!, 'ly');
  const number = panel.renderRoot.querySelector<ZuxFormFilterNumberComponent>('zux-form-filter-number')!;
  number.expanded = true;
  // The checkbox is looked up only after the expanded box has rendered. The second wait serves the
  // keyboard call, which types into whatever has the focus by then.
  await settled(number);
  number.renderRoot.querySelector('zux-form-checkbox')!.dispatchEvent(new CustomEvent('inputChanged', { detail: true }));
  await settled(number);
  await userEvent.keyboard('12');
  await panel.finishInputs();
  // The text arrives as a plain 'ly' with its sub-query settings, the number as 12 and not '12',
  // together with its operator.
  expect(told.at(-1)).toMatchObject([
    { fieldfiltername: 'title', values: 'ly', ...related },
    { fieldfiltername: 'price', values: { operator: 'equal', value: 12 } },
  ]);
  unmountAll();
});

it('says what a list is narrowed by, and takes it away', async () => {
  const values = withFilter(withFilter(null, { field: title, value: contains }), { field: open, value: true });
  const bar = await mount<ZuxEntityQueryBuilderComponent>(html`
    <zux-entity-query-builder hideSorts .model=${{ fields: [title, open] }} .values=${values}></zux-entity-query-builder>
  `);
  const told: SortsAndFilters[] = [];
  bar.addEventListener('changed', (event) => told.push((event as CustomEvent<SortsAndFilters>).detail));
  // A function, since the list must be read anew after the click: the spread array would still
  // hold the removed chip.
  const chips = () => [...bar.renderRoot.querySelectorAll<HTMLElement>('.chip.on')];
  expect(chips().map(({ title: text }) => text)).toEqual(['Title: CONTAINS ly', 'Open: ZUVEXATRUE']);
  chips()[0].click();
  await settled(bar);
  expect([told.at(-1)?.filters?.length, chips().length]).toEqual([1, 1]);
  unmountAll();
});

it('has as an answer also the condition whose box is still open', async () => {
  const answers: SortsAndFilters[] = [];
  // The segment has an input for the title but no condition, so a condition in the answer can only
  // come from what is typed below.
  const values = withSegmentField(null, title);
  const field = await mount<ZuxFormQueryBuilder>(html`
    <zux-form-query-builder
      .model=${{ fields: [title] }}
      .value=${values}
      @inputChanged=${({ detail }: CustomEvent<SortsAndFilters>) => answers.push(detail)}
    ></zux-form-query-builder>
  `);
  // Goes down through nested shadow roots, one selector for each level, because a single selector
  // cannot cross them. A missing step throws, which makes `waitFor` try again until the elements
  // have loaded.
  const find = (names: string[]) =>
    vi.waitFor(() => {
      const found = names.reduce<Element | null | undefined>((at, name) => at?.shadowRoot?.querySelector(name), field);
      return found instanceof HTMLElement ? found : expect.unreachable();
    });
  const path = ['zux-entity-query-builder', 'zux-form-dynamic', 'zux-form-filter-text'];
  (await find([...path, 'zux-form-filter', 'input'])).click();
  (await find([...path, 'zux-form-checkbox'])).dispatchEvent(new CustomEvent('inputChanged', { detail: true }));
  await find([...path, '.option zux-form-input']);
  await userEvent.keyboard('Lyon');
  // Nothing has closed the box, so this call has to bring the typed text into the answer. The
  // condition is found by 'title' in `fieldfiltername`, as its `fieldname` is a generated one.
  await field.finishInput();
  expect(answers.at(-1)?.advancedFilters).toMatchObject([[{ fieldfiltername: 'title', values: [{ value: 'Lyon' }] }]]);
  unmountAll();
});
