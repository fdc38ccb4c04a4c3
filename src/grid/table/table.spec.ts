/*
 * Checks a table from its parts up to the whole element. The first groups of tests call the
 * functions for rows, filters, columns and cell texts directly, mostly with the same four records,
 * and need no page. The last group mounts the element, sets its properties as an application would
 * and reads the result from its shadow root. The table draws later than its properties are set, so
 * most of those checks wait until the expected state appears. They also measure positions and
 * widths, which takes a page with real layout.
 */
import { html } from 'lit';
import { mount, unmountAll } from '@design-system/testing/mount';
import { FormFieldType as T } from '@helpers/field-types';
import type { FormField } from '@models/form-field';
import { type Cell, getGridCellRenderer } from './cell-renderers';
import { type ColumnFilter, passingFilters } from './column-filters';
import { createColumnDefs } from './columns';
import type { GridState } from './grid-state';
import './zux-ag-grid';
import type { ZuxAgGridComponent } from './zux-ag-grid';
import { type TableState, countValues, flatRows, isGroup, pivotFigure, pivotValues } from './flat-rows';

const fields = [
  { name: 'title', title: 'Title', type: T.text },
  { name: 'region', title: 'Region', type: T.select, values: [{ _id: 'n', title: 'North' }] },
  { name: 'score', title: 'Score', type: T.number },
  { name: 'due', title: 'Due', type: T.date },
] as FormField[];
const columns = createColumnDefs(fields);
/**
 * The values are uneven on purpose of the checks below: a region is either the id `n`, shown as
 * North, or a plain text, one title is empty and one a number, one score is no number, and one
 * record has no date. Changing a value shifts the expected orders, averages and sums in many
 * tests.
 */
const records = [
  { _id: 'a', title: 'Aisle 10', region: 'n', score: 8, due: '2026-03-02' },
  { _id: 'b', title: 'aisle 9', region: 'South', score: 'none', due: '2026-01-02' },
  { _id: 'c', title: '', region: 'n', score: 4 },
  { _id: 'd', title: 7, region: 'South', score: 10, due: '2025-12-31' },
];
/**
 * The base state, which tests spread and override. They pass a set of their own for `opened` and
 * leave this shared one empty.
 */
const nothing: TableState = { sorts: [], groups: [], figures: {}, opened: new Set() };

describe('The rows of a table', () => {
  // Titles ignore case and compare the numbers in them, so 7 comes before "aisle 9" and that
  // before "Aisle 10". The empty title of `c`, the score "none" of `b` and the missing date of `c`
  // stay last, whichever way the column is sorted.
  it.each([
    ['title', 'asc', 'd b a c'],
    ['title', 'desc', 'a b d c'],
    ['score', 'asc', 'c a d b'],
    ['due', 'desc', 'a b d c'],
  ] as const)('are sorted by %s %s: numbers in texts count, what is empty comes last', (colId, sort, ids) => {
    const rows = flatRows(records, columns, { ...nothing, sorts: [{ colId, sort }] });
    expect(rows.map(({ id }) => id).join(' ')).toBe(ids);
  });

  it('stand under groups with their counts and figures, which open', () => {
    const state: TableState = { ...nothing, groups: ['region'], figures: { score: 'avg' } };
    const groups = flatRows(records, columns, state).filter(isGroup);
    // North has (8 + 4) / 2 = 6. In South the score "none" counts neither in the sum nor in the
    // divisor, so the average is 10 and not 5, although the group still has two records.
    expect(groups.map(({ title, records: { length }, figures }) => [title, length, figures['score']])).toEqual([
      ['North', 2, 6],
      ['South', 2, 10],
    ]);
    // The id of a group is taken from the first result, so the test doesn't depend on how it is
    // built.
    const opened = new Set([groups[0].id]);
    const sorts = [{ colId: 'score', sort: 'desc' as const }];
    // Sorting by a column with a figure orders the groups by that figure, 10 before 6, and the
    // records inside them by their own scores, 8 before 4. A record's row has the id of its group
    // in front, so a record that stands in two groups gets two different ids.
    expect(flatRows(records, columns, { ...state, opened, sorts }).map(({ id, level }) => [id, level])).toEqual([
      [groups[1].id, 0],
      [groups[0].id, 0],
      [`${groups[0].id}/a`, 1],
      [`${groups[0].id}/c`, 1],
    ]);
  });

  it('stand under each of their tags, and say so in a pivot table, too', () => {
    const [, region] = columns;
    // The first record has two tags and counts in both groups, so the counts add up to 3 for two
    // records.
    const tagged = [{ region: ['n', 'South'] }, { region: ['South'] }];
    const groups = flatRows(tagged, columns, { ...nothing, groups: ['region'] }).filter(isGroup);
    expect(groups.map(({ title, records: { length } }) => `${title} ${length}`)).toEqual(['North 1', 'South 2']);
    expect(pivotValues(records, region)).toEqual(['North', 'South']);
    // Without a column and a figure to work out, the result is the number of records.
    expect(pivotFigure(records, region, 'South')).toBe(2);
    // North has `a`, `c` and the first tagged record, South has `b`, `d` and both tagged ones.
    expect([...countValues([...records, ...tagged], region)]).toEqual([
      ['North', 3],
      ['South', 4],
    ]);
    // With a column and a figure, only the scores of `a` and `c` are used: (8 + 4) / 2 = 6.
    expect(pivotFigure(records, region, 'North', columns[2], 'avg')).toBe(6);
  });

  it('open as a tree, which ends where a record would lie in itself', () => {
    // The keys are ids of records, and `a` and `b` contain each other, which would never end if
    // branches were simply followed. `c` is known to have nothing below it, while `d` has no entry
    // at all.
    const branches = new Map([
      ['a', [{ _id: 'b', title: 'Below' }]],
      ['b', [{ _id: 'a', title: 'Again' }]],
      ['c', []],
    ]);
    // These are ids of rows, which hold the path from the top: `a/b` opens `b` below `a`, but not
    // the `b` at the top.
    const opened = new Set(['a', 'a/b', 'a/b/a', 'd']);
    const rows = flatRows(records, columns, { ...nothing, opened, branches });
    // A null stands for a row that can't be opened. `a/b/a` is one although it is in `opened`,
    // because `a` already lies on its path, and `c` is one because its branch is empty. `d` can be
    // open while nothing is known about its branch.
    expect(rows.map((row) => [row.id, 'isOpen' in row ? row.isOpen : null])).toEqual([
      ['a', true],
      ['a/b', true],
      ['a/b/a', null],
      ['b', false],
      ['c', null],
      ['d', true],
    ]);
  });
});

describe('The columns of a table', () => {
  it('are those of the form, its scores, the distance, and for files those of each photo', () => {
    const photos = { name: 'shelf', title: 'Shelf', type: T.multiphotos, maxPhotos: 2, isImageRecognition: true };
    const answers = [{ name: 'note', title: 'Note', type: T.text }, photos] as FormField[];
    // `note.value` is both among the fields and, with the suffix, among the answers, but must
    // become one column.
    const all = createColumnDefs([...fields, { ...answers[0], name: 'note.value' }], {
      campaignFields: answers,
      suffix: '.value',
      includeDistance: true,
      hiddenColumns: ['due', 'region'],
      campaignScorings: [{ title: 'Total', isActive: true }, { title: 'Order' }],
    });
    // Parentheses mark columns that exist but are hidden. Those named in `hiddenColumns` are
    // missing altogether. Two photos with image recognition give four more columns, a picture and
    // its drawings for each, counted from 0.
    expect(all.map(({ id, hide }) => (hide ? `(${id})` : id))).toEqual([
      ...['title', '(distance)', 'score', 'note.value', 'score.value', 'extraScores.Order.value', '(shelf.value)'],
      ...['(shelf.value.0)', '(shelf.extraData.0.drawings)', '(shelf.value.1)', '(shelf.extraData.1.drawings)'],
    ]);
  });

  // Texts are compared as the cells show them and without regard to case, so "north" finds records
  // that store `n`. Limits are exclusive: a score of 4 is not greater than 4. Dates are compared
  // by day, and a record without a date passes neither of the two date filters.
  it.each<[string, ColumnFilter, string]>([
    ['title', { type: 'contains', filter: 'AISLE' }, 'a b'],
    ['title', { type: 'endsWith', filter: '9' }, 'b'],
    ['region', { type: 'equals', filter: 'north' }, 'a c'],
    ['score', { type: 'greaterThan', filter: 4 }, 'a d'],
    ['due', { type: 'lessThan', dateFrom: '2026-01-02 00:00:00' }, 'd'],
    ['due', { type: 'equals', dateFrom: '2026-01-02 00:00:00' }, 'b'],
  ])('let through by %s %o: %s', (id, filter, ids) => {
    const passing = passingFilters(records, columns, { [id]: filter });
    expect(passing.map(({ _id }) => _id).join(' ')).toBe(ids);
  });
});

describe('What cells say', () => {
  const field = { name: 'score', title: 'Score', type: T.number } as FormField;
  const user = { name: 'user', title: 'User', type: T.autocomplete } as FormField;
  // Only the second coordinate differs in the first case, by 0.01 of a degree, which is about 1.1
  // km.
  const positions = (to: [number, number]) => ({ _geolocSave: [2.35, 48.85], location: { _geoloc: to } });
  const atStep = {
    hasWorkflow: true,
    workflowState: { stepId: 'c' },
    description: { workflow: { steps: [{ _id: 'c', title: 'Check' }] } },
  };
  // prettier-ignore
  const cases: [renderer: string | undefined, cell: Partial<Cell>, text: string][] = [
    ['unknown', { value: ['a', 'b'] }, 'a, b'],
    ['numberRenderer', { value: 1234, params: { factor: 100, numberPrecision: 2 } }, '12.00'],
    ['numberRenderer', { value: 3.7 }, '4'],
    ['numberRenderer', { value: 0, params: { isPercentage: true } }, '0 %'],
    ['numberRenderer', { value: 1234.5, params: { numberPrecision: 1, unit: '€' } }, '1,234.5 €'],
    ['percentageRenderer', { params: { noValue: '-' } }, '-'],
    ['distanceRenderer', { record: positions([2.35, 48.86]) }, '1.1 km'],
    ['distanceRenderer', { record: positions([2.35, 48.85]) }, '0 km'],
    ['deltaRenderer', { value: 12, record: { score: 12 } }, '12'],
    ['missionScoreRenderer', { value: 92, record: { score: { value: 92, displayTotal: 100 } } }, '92 %'],
    ['missionScoreRenderer', { value: 92, record: { score: { value: 92, displayTotal: 140 } } }, '92'],
    ['missionStatusRenderer', { value: 'booked', record: { hasWorkflow: true } }, 'BOOKED'],
    ['missionStatusRenderer', { value: '', params: { hasWorkflow: true } }, 'AVAILABLE'],
    ['missionStatusRenderer', { value: '', record: atStep }, 'Check'],
    ['userRenderer', { value: { firstName: 'Ann', lastName: 'Lee' }, field: user, record: { userDisplayname: 'Ben Roy' } }, 'Ann Lee'],
    ['userRenderer', { field: user, record: { userDisplayname: 'Ben Roy', ownerDisplayName: 'Eve' } }, 'Ben Roy'],
    ['userRenderer', { field: { ...user, name: 'creator' }, record: { ownerDisplayName: 'Eve' } }, ''],
    ['missionValidationRenderer', { record: { status: 'finished' } }, 'TOBEVALIDATED'],
    ['missionValidationRenderer', { record: { status: 'booked' } }, ''],
    ['incentiveTotalRenderer', { record: { type: 'milestones', unit: 'kg', totalKpis: 12.3456, totalTargets: 20 } }, '12.35 / 20 kg'],
    ['documentRenderer', { value: [{ _downloadURL: 'https://a' }, {}, { _downloadURL: 'https://b' }] }, 'https://a,https://b'],
  ];
  // Each case gives only what matters to it, and the defaults fill in the rest. An unknown
  // renderer falls back to the plain text of the value. A score gets its percent sign only with a
  // total of 100, not with 140. A user in the value goes before the name stored in the record, and
  // documents without an address are left out.
  it.each(cases)('%s %o: %s', (renderer, cell, text) => {
    expect(getGridCellRenderer(renderer)({ value: undefined, record: {}, field, params: {}, ...cell })).toBe(text);
  });

  it('tells how much a figure has changed since the record before', () => {
    const siblings = [{ score: 8 }, { score: 12 }, { score: 0 }, { score: 3 }];
    const say = (record: object, value: number) =>
      getGridCellRenderer('deltaRenderer')({ value, record, field, params: {}, siblings });
    // The change is relative to the record before: (12 - 8) / 8 is 50%. The first record has none
    // before it, and after a 0 there is nothing to divide by, so both show the bare number.
    expect(siblings.map((record) => say(record, record.score))).toEqual(['8', '12 (50%)', '0 (-100%)', '3']);
  });
});

describe('A table', () => {
  // Takes each element off the page again, so that no table is left over for the next test.
  afterEach(unmountAll);

  it('is set up as it was, whatever has become of its columns, and tells what somebody changes', async () => {
    // `gone` belongs to no field and must not take up a place, and `region` and `due` are not
    // mentioned at all.
    const gridState = { columns: [{ colId: 'gone', width: 50 }, { colId: 'score', width: 333, sort: 'desc' }, { colId: 'title' }] } as GridState; // prettier-ignore
    const told: GridState[] = [];
    const element = await mount<ZuxAgGridComponent>(html`
      <zux-ag-grid
        style="display:block;height:20rem"
        isComplete
        .fields=${fields}
        .items=${records}
        .gridState=${gridState}
        @gridStateChanged=${({ detail }: CustomEvent<GridState>) => told.push(detail)}
      ></zux-ag-grid>
    `);
    const heads = () => {
      const cells = [...element.shadowRoot!.querySelectorAll<HTMLElement>('.ag-header-cell')];
      // The order of header cells in the document need not be the one on the screen, so they are
      // sorted by their position.
      return cells.toSorted((a, b) => a.offsetLeft - b.offsetLeft).map((cell) => [cell.getAttribute('col-id'), cell.offsetWidth]);
    };
    await vi.waitFor(() => expect(heads()[0]).toEqual(['score', 333]));
    // Nothing can be awaited when no event is expected, so this leaves time for a late one.
    // Setting up a stored state must not be reported as a change by the user.
    await new Promise((done) => setTimeout(done, 50));
    expect(told).toEqual([]);
    element.shadowRoot!.querySelector<HTMLElement>('[col-id="title"] .ag-header-cell-label')!.click();
    await vi.waitFor(() => expect(told.at(-1)?.columns).toContainEqual(expect.objectContaining({ colId: 'title', sort: 'asc' })));
    // A saved view contains its own groups.
    element.gridState = { groups: ['region'] };
    await vi.waitFor(() => expect(element.shadowRoot!.querySelectorAll('.ag-row.group')).toHaveLength(2));
    // The new state has no columns, so the earlier order, with `score` in front, must be gone,
    // too.
    await vi.waitFor(() => expect(heads()[0][0]).toBe('title'));
    // A pivot table has a column for each figure that is chosen.
    element.gridState = { pivot: 'region' };
    // Nothing follows the last colon while no figure is chosen; with one, the id of its column
    // stands there.
    await vi.waitFor(() => expect(heads()[1][0]).toBe('pivot:North:'));
    element.gridState = { pivot: 'region', figures: { score: 'avg' } };
    await vi.waitFor(() => expect(heads()[1][0]).toBe('pivot:North:score'));
    // A sum is there without groups, too.
    const total = () => element.shadowRoot!.querySelector('.ag-row-pinned')?.textContent.replaceAll(/\s+/g, ' ').trim();
    element.gridState = { figures: { score: 'sum' } };
    // The 4 counts all records, while the sum 8 + 4 + 10 leaves out the score "none". Without the
    // last record it is 3 and 12.
    await vi.waitFor(() => expect(total()).toBe('TOTAL 4 Σ 22'));
    element.items = records.slice(0, 3);
    await vi.waitFor(() => expect(total()).toBe('TOTAL 3 Σ 12'));
    // The key is still there, but without a figure it must not keep the row of totals.
    element.gridState = { figures: { score: undefined } };
    await vi.waitFor(() => expect(total()).toBeUndefined());
  });

  it('says when a pivot table has too many values for its columns', async () => {
    // Each record has a region of its own, so 70 columns would be needed. The 60 that remain later
    // are few enough.
    const items = Array.from({ length: 70 }, (_, at) => ({ _id: `${at}`, region: `Region ${at}` }));
    const element = await mount<ZuxAgGridComponent>(html`
      <zux-ag-grid isComplete .fields=${fields} .items=${items} .gridState=${{ pivot: 'region' }}></zux-ag-grid>
    `);
    const note = () => element.shadowRoot!.querySelector('footer')!.textContent.includes('AGGRIDMOSTCOLUMNS');
    expect(note()).toBe(true);
    element.items = items.slice(10);
    // The note is in the footer that the element draws itself, so its own update is enough and the
    // table needn't be awaited.
    await element.updateComplete;
    expect(note()).toBe(false);
  });

  it('marks what is chosen, also when its records come anew', async () => {
    const element = await mount<ZuxAgGridComponent>(html`
      <zux-ag-grid style="display:block;height:20rem" isComplete hasMarks .fields=${fields} .items=${records}></zux-ag-grid>
    `);
    const marks = (state: string) => element.shadowRoot!.querySelectorAll(`.mark${state}`).length;
    await vi.waitFor(() => expect(marks('')).toBe(records.length));
    // The array is new but holds the same objects, so the comparison by identity still finds the
    // record. All three properties are set before the element updates.
    Object.assign(element, { items: [...records], isChosen: (record: unknown) => record === records[1], chosen: [records[1]] });
    await vi.waitFor(() => expect(marks('.on')).toBe(1));
  });

  it('leaves a row that is pressed in its place until it is let go, also when other records come', async () => {
    const opened: unknown[] = [];
    const element = await mount<ZuxAgGridComponent>(html`
      <zux-ag-grid
        style="display:block;height:20rem"
        isComplete
        .fields=${fields}
        .items=${records}
        @rowClicked=${({ detail }: CustomEvent) => opened.push(detail)}
      ></zux-ag-grid>
    `);
    const words = () => [...element.shadowRoot!.querySelectorAll<HTMLElement>('.title')].map(({ innerText }) => innerText);
    await vi.waitFor(() => expect(words()).toContain('Aisle 10'));
    const cell = [...element.shadowRoot!.querySelectorAll('.title')].find(({ textContent }) =>
      textContent!.includes('Aisle 10'),
    )!;
    // Dispatched events don't lead to one another, so the click has to be sent as well. They must
    // bubble and be composed to get from the cell through the row and out of the shadow root.
    const press = (name: string) => cell.dispatchEvent(new PointerEvent(name, { bubbles: true, composed: true }));
    press('pointerdown');
    element.items = records.slice(1);
    // Gives the table a frame in which it could redraw. If it did so while the row is pressed, the
    // cell would be gone and the click would reach no row.
    await new Promise(requestAnimationFrame);
    press('pointerup');
    press('click');
    await vi.waitFor(() => expect(opened).toEqual([records[0]]));
    // The new records are only held back, not dropped: they appear once the row is let go.
    await vi.waitFor(() => expect(words()).not.toContain('Aisle 10'));
  });
});
