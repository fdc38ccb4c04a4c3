import { FormFieldType as T } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '@models/form-field';
import { createColumnDefs } from './columns';
import { type TableState, flatRows, isGroup, pivotFigure, pivotValues } from './flat-rows';

const fields = [
  { name: 'title', title: 'Title', type: T.text },
  { name: 'region', title: 'Region', type: T.select, values: [{ _id: 'n', title: 'North' }] },
  { name: 'score', title: 'Score', type: T.number },
  { name: 'due', title: 'Due', type: T.date },
] as FormField[];
const columns = createColumnDefs(fields);
const records = [
  { _id: 'a', title: 'Aisle 10', region: 'n', score: 8, due: '2026-03-02' },
  { _id: 'b', title: 'aisle 9', region: 'South', score: 'none', due: '2026-01-02' },
  { _id: 'c', title: '', region: 'n', score: 4 },
  { _id: 'd', title: 7, region: 'South', score: 10, due: '2025-12-31' },
];
const nothing: TableState = { sorts: [], groups: [], figures: {}, opened: new Set() };

describe('The rows of a table', () => {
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
    expect(groups.map(({ title, records: { length }, figures }) => [title, length, figures['score']])).toEqual([
      ['North', 2, 6],
      ['South', 2, 10],
    ]);
    const opened = new Set([groups[0].id]);
    const sorts = [{ colId: 'score', sort: 'desc' as const }];
    expect(flatRows(records, columns, { ...state, opened, sorts }).map(({ id, level }) => [id, level])).toEqual([
      [groups[1].id, 0],
      [groups[0].id, 0],
      ['a', 1],
      ['c', 1],
    ]);
  });

  it('stand under each of their tags, and say so in a pivot table, too', () => {
    const [, region] = columns;
    const tagged = [{ region: ['n', 'South'] }, { region: ['South'] }];
    const groups = flatRows(tagged, columns, { ...nothing, groups: ['region'] }).filter(isGroup);
    expect(groups.map(({ title, records: { length } }) => `${title} ${length}`)).toEqual(['North 1', 'South 2']);
    expect(pivotValues(records, region)).toEqual(['North', 'South']);
    expect(pivotFigure(records, region, 'South')).toBe(2);
    expect(pivotFigure(records, region, 'North', columns[2], 'avg')).toBe(6);
  });

  it('open as a tree, which ends where a record would lie in itself', () => {
    const branches = new Map([
      ['a', [{ _id: 'b', title: 'Below' }]],
      ['b', [{ _id: 'a', title: 'Again' }]],
      ['c', []],
    ]);
    const opened = new Set(['a', 'a/b', 'a/b/a', 'd']);
    const rows = flatRows(records, columns, { ...nothing, opened, branches });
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
