/*
 * Checks that sheets come back from a file as they went in, and how plain text is read. Files come
 * from writeSheets, toCsv, the spreadsheet library or raw bytes, and go straight to readSheetRows,
 * without a worker. Filled cells come back as texts, so numbers and dates are compared as such.
 */
import { readSheetRows } from '@contract/sheet-rows';
import { utils, write } from '@e965/xlsx';
import { toCsv, writeSheets } from './spreadsheets';

const readSheets = async (file: Blob) => readSheetRows(new Uint8Array(await file.arrayBuffer()));

describe('A spreadsheet', () => {
  const written = async (type: 'xlsx' | 'csv') => {
    // writeSheets returns no file, so the blob is caught where it gets its object URL.
    const saved = vi.spyOn(URL, 'createObjectURL');
    const columns = [{ name: 'Title' }, { name: 'Score' }, { name: 'Tags' }];
    const data = [
      { Title: '=1+1', Score: 8.5, Tags: ['new', 'Yes, partly'] },
      { Title: 'Café +2', Score: null },
    ];
    await writeSheets([{ title: 'Data', columns, data }], 'list', type);
    const file = saved.mock.calls[0][0] as Blob;
    saved.mockRestore();
    return file;
  };

  it('is read as it was written', async () => {
    const [rows] = await readSheets(await written('xlsx'));
    // The null score and the missing tags end the last row, so it comes back with one cell.
    expect(rows).toEqual([['Title', 'Score', 'Tags'], ['=1+1', '8.5', 'new, "Yes, partly"'], ['Café +2']]);
  });

  it.each([
    [
      'codes with leading zeros',
      'Code;Day\n00123;2026-02-03',
      [
        ['Code', 'Day'],
        ['00123', '2026-02-03'],
      ],
    ],
    [
      'blank cells as missing',
      'A,B,C\n1,,TRUE',
      [
        ['A', 'B', 'C'],
        ['1', undefined, 'TRUE'],
      ],
    ],
  ])('keeps %s', async (_, text, rows) => {
    expect((await readSheets(new Blob([text])))[0]).toEqual(rows);
  });

  it('tells days from times of day', async () => {
    const sheet = utils.aoa_to_sheet([[46027, 46027.5, 0.385416667, 0]]);
    // The format decides how a number is read: 46027.5 is noon of day 46027, 0.385416667 of a day
    // is 9.25 hours, thus 09:15, and 0 is midnight.
    ['dd/mm/yyyy', 'dd/mm/yyyy hh:mm', 'h:mm', 'h:mm'].forEach((z, at) => (sheet[`${'ABCD'[at]}1`].z = z));
    const book = write({ SheetNames: ['Data'], Sheets: { Data: sheet } }, { type: 'array' }) as ArrayBuffer;
    expect(await readSheetRows(new Uint8Array(book))).toEqual([[['2026-01-05', '2026-01-05 12:00', '09:15', '00:00']]]);
  });

  it('takes records as they are, whatever their texts hold', async () => {
    // The member other is not among the names and is left out; the missing note becomes an empty
    // cell, which is gone from the end of the row when read.
    const text = toCsv(['name', 'note'], [{ name: 'Quay, "north"', note: 'a\nb', other: 1 }, { name: '007' }]);
    expect((await readSheets(new Blob([text])))[0]).toEqual([['name', 'note'], ['Quay, "north"', 'a\nb'], ['007']]); // prettier-ignore
  });

  it('that is broken says so', async () => {
    // A zip file has its directory at the end, which this cut takes away.
    const broken = (await written('xlsx')).slice(0, 2000);
    await expect(readSheets(broken)).rejects.toThrow('SHEETUNREADABLE');
    await expect(readSheets(new Blob([new Uint8Array([1, 0, 2])]))).rejects.toThrow('SHEETUNREADABLE');
  });

  it.each([
    ['Polish letters of an older program', [0x47, 0xb3, 0xf3, 0x77, 0x6e, 0x61], 'SHEETGARBLED'],
    ['Greek ones', [0xc1, 0xe8, 0xde, 0xed, 0xe1], 'SHEETGARBLED'],
    ['French ones', [0x43, 0x72, 0xe9, 0xe9, 0x65], 'Créée'],
    ['a number to the power of three', [...new TextEncoder().encode('m³x')], 'm³x'],
  ])('reads %s, or advises another kind of file', async (_letters, bytes, expected) => {
    const read = readSheetRows(new Uint8Array(bytes)).then(([rows]) => rows[0][0]);
    // A failure becomes its message, so one comparison serves texts and errors.
    expect(await read.catch((error: Error) => error.message)).toBe(expected);
  });

  it('holds no formula where somebody typed one, also as plain text', async () => {
    const file = await written('csv');
    expect(await file.text()).toContain("'=1+1;8.5;");
    expect((await readSheets(file))[0][2][0]).toBe('Café +2');
  });
});
