import { read, utils } from '@e965/xlsx';
import { fileTypeFromBuffer } from 'file-type';
import { spreadsheetOf } from './spreadsheet';

const records = [
  {
    _id: 'a',
    title: '=1+1',
    due: '2026-03-31T22:30:00Z',
    score: 7,
    state: 'open',
    store: { _id: 's', title: 'Lyon' },
    tags: ['a', 'b'],
  },
  { _id: 'b', title: '+33 4 65', due: 'soon', score: 'none', state: 'gone' },
];
const columns = [
  { title: 'Title', path: 'title' },
  { title: 'Due', path: 'due', type: 'datetime' as const },
  { title: 'Score', path: 'score', type: 'number' as const },
  { title: 'State', path: 'state', texts: { open: 'To do' } },
  { title: 'Store', path: 'store' },
  { title: 'Tags', path: 'tags' },
  { title: 'Decision', path: 'validated', unset: { path: 'state', value: 'open', text: 'To decide' } },
];

it('writes records with the words of the screen, and no formula of anybody', async () => {
  const csv = Buffer.concat(await spreadsheetOf([records], columns, 'csv', 'Europe/Paris')).toString();
  expect(csv.slice(1).split('\n')).toEqual([
    'Title;Due;Score;State;Store;Tags;Decision',
    `'=1+1;2026-04-01 00:30;7;To do;Lyon;a, b;To decide`,
    '+33 4 65;soon;none;gone;;;',
  ]);
  const book = Buffer.concat(await spreadsheetOf([records], columns, 'xlsx', 'Europe/Paris'));
  expect((await fileTypeFromBuffer(book))?.ext).toBe('xlsx');
  const sheet = read(book, { cellNF: true }).Sheets['Data']!;
  expect(sheet['B2']).toMatchObject({ t: 'n', z: 'yyyy-mm-dd hh:mm' });
  expect(sheet['A2']).toMatchObject({ t: 's', v: '=1+1' });
  expect(sheet['A2'].f).toBeUndefined();
  expect(utils.sheet_to_json(sheet, { header: 1 })).toHaveLength(3);
});

it('leaves others their turns while it writes 20,000 rows', async () => {
  const long = Array.from({ length: 20_000 }, (_, at) => ({ ...records[0]!, _id: `${at}` }));
  let [longest, last] = [0, performance.now()];
  const clock = setInterval(() => {
    const now = performance.now();
    [longest, last] = [Math.max(longest, now - last), now];
  }, 1);
  const start = performance.now();
  await spreadsheetOf([long], columns, 'xlsx', 'Europe/Paris');
  clearInterval(clock);
  expect(longest).toBeLessThan((performance.now() - start) / 4);
});

it('refuses one long text in hundreds of columns, which would take all memory', async () => {
  const columns = Array.from({ length: 500 }, () => ({ title: 'Text', path: 'text' }));
  await expect(spreadsheetOf([[{ _id: 'a', text: 'a'.repeat(1_000_000) }]], columns, 'csv')).rejects.toThrow('QUERYISTOOBIG');
});
