/*
 * Checks what goes into a spreadsheet without writing a file. Small form fields become columns, as
 * they do for a table, and the sheet functions turn these and plain records into titles and rows.
 * Rows are keyed by the id of the column, so the expectations look values up by name.
 */
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '@models/form-field';
import { createColumnDefs } from './columns';
import { groupsSheetOf, sheetOf } from './sheet';

/**
 * Without a renderer `columnDefinition` is left out altogether, which is what lets `cellOf` keep
 * numbers and dates as such.
 */
const field = (name: string, type: string, cellRenderer?: string): FormField =>
  ({ name, type, title: name, ...(cellRenderer && { columnDefinition: { cellRenderer } }) }) as FormField;

it('says in a file what the cells say, also where they read more of the record than their value', () => {
  const { text, number, datetime } = FormFieldType;
  const fields = [
    field('title', text),
    field('score', number),
    field('due', datetime),
    field('status', text, 'missionStatusRenderer'),
    field('key', text, 'missionUniqueKeyRenderer'),
    field('photo', FormFieldType.photo),
  ];
  const due = '2026-03-31T22:30:00Z';
  const record = {
    title: '=1+1',
    score: 7,
    due,
    status: 'finished',
    description: { uniqueKeyPrefix: 'WIN' },
    uniqueKeySuffix: 1,
  };
  // Only the first row is compared. This record has a null status and no parts of a key, and must
  // get through all renderers without an error.
  const step = { status: null, hasWorkflow: true, photo: 'https://x.test/1.jpg' };
  const { columns, data } = sheetOf(createColumnDefs(fields), [record, step]);
  expect(columns.map(({ name }) => name)).toEqual(['title', 'score', 'due', 'status', 'key']);
  // The record has no `key` of its own: its renderer builds WIN-1 from the prefix in `description`
  // and the suffix.
  expect(data[0]).toEqual({ title: '=1+1', score: 7, due: new Date(due), status: 'FINISHED', key: 'WIN-1' });
});

it('keeps the answers of two questions with the same title apart', () => {
  const fields = ['first', 'second'].map((name) => ({ ...field(name, FormFieldType.text), title: 'Comment' }));
  const { columns, data } = sheetOf(createColumnDefs(fields), [{ first: 'clean', second: 'late' }]);
  expect(columns.map(({ title }) => title)).toEqual(['Comment', 'Comment']);
  expect(columns.map(({ name }) => data[0][name])).toEqual(['clean', 'late']);
});

it('has a sheet of all groups with their figures, and one row for everything', () => {
  const fields: FormField[] = [
    ...[field('title', FormFieldType.text), field('region', FormFieldType.text), field('score', FormFieldType.number)],
    { ...field('count', FormFieldType.number), columnDefinition: { ofGroup: ({ length }) => length } },
    {
      ...field('part', FormFieldType.number),
      columnDefinition: { ofGroup: ({ length }) => Math.round((100 * length) / 3), cellRendererParams: { isPercentage: true } },
    },
  ];
  const records = [
    { title: 'a', region: 'North', score: 4 },
    { title: 'b', region: 'South', score: 8 },
    { title: 'c', region: 'South', score: 9 },
  ];
  const { data } = groupsSheetOf(createColumnDefs(fields), records, { groups: ['region', 'title'], figures: { score: 'avg' } });
  // Each group comes before those inside it. The average of South is (8 + 9) / 2 = 8.5, and that
  // of everything 21 / 3 = 7. One record of three gives 33 %, as text because of its unit.
  expect(data.map(({ region, title, score, count, part }) => [region, title, score, count, part])).toEqual([
    ...[
      ['North', undefined, 4, 1, '33 %'],
      ['North', 'a', 4, 1, '33 %'],
    ],
    ...[
      ['South', undefined, 8.5, 2, '67 %'],
      ['South', 'b', 8, 1, '33 %'],
      ['South', 'c', 9, 1, '33 %'],
    ],
    ['TOTAL', undefined, 7, 3, '100 %'],
  ]);
});
