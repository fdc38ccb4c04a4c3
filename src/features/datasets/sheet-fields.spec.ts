/*
 * Checks how columns become typed fields, which fields title the rows, and how words from a
 * workbook turn back into translation keys. The first cases run one column each through
 * fieldsOfSheet, and the next passes its result on to appearanceOf. The last makes a translated
 * dataset readable with asWritten and restores it with withKeysOf.
 */
import { FormFieldType } from '@helpers/field-types';
import { mapTexts } from '@helpers/objects';
import { addTranslations, asWritten } from '@helpers/texts';
import { appearanceOf, fieldsOfSheet, withKeysOf } from './sheet-fields';

// prettier-ignore
it.each([
  ['pictures',                    ['https://a.example/a.jpg'],   'photo'],
  ['names of pictures',           ['a.jpg', 'b.jpg'],            'text'],
  ['pictures of several kinds',   ['a.jpg', 'b.png'],            'text'],
  ['numbers, some missing',       ['12', undefined, '3.5'],      'number'],
  ['codes with leading zeros',    ['0012', '13'],                'text'],
  ['long barcodes',               ['1234567890123456'],          'text'],
  ['barcodes',                    ['3760123000024', '96385074'], 'text'],
  ['telephone numbers',           ['+33612345678', '12'],        'text'],
  ['large sums',                  ['12500000', '900'],           'number'],
  ['French prices',               ['1\u202f299,50', '89,90'],     'number'],
  ['calculated prices',           ['23.987999999999996', '4'],   'number'],
  ['numbers of companies',        ['552 100 554'],               'text'],
  ['a zero before the point',     ['0.5', '0'],                  'number'],
  ['days',                        ['2026-02-03'],                'date'],
  ['yes and no',                  ['TRUE', 'FALSE', undefined],  'toggle'],
  ['nothing',                     [undefined, undefined],        'photo'],
])('makes a field of a column with %s', async (_, values, type) => {
  // The heading is the first row, and each value is a row of its own. Missing cells are left out
  // before the type is chosen, so 12, a gap and 3.5 still make a number. With no values at all,
  // the first kind fits, which is photo.
  const [field] = await fieldsOfSheet([['Column'], ...values.map((value) => [value])]);
  expect(field).toMatchObject({ title: 'Column', type, customName: field.name });
});

it('titles records by their first text, and knows places', async () => {
  // Only two of four columns remain: _geoloc is one of the client's own, and the last has no
  // heading. The eight digits of the code make it a barcode, so Name becomes the title.
  const fields = await fieldsOfSheet([['Code', 'Name', '_geoloc', undefined], ['96385074', 'Fridge', '[4.8, 45.7]', 'x']]); // prettier-ignore
  expect(fields.map(({ title }) => title)).toEqual(['Code', 'Name']);
  expect(appearanceOf(fields, true)).toEqual({
    displayTypes: ['card-list', 'card-map'],
    title: [fields[1].name],
    icon: undefined,
  });
  // With no other text, the barcode has to serve as the title.
  expect(appearanceOf([fields[0]], false)).toEqual({ displayTypes: ['card-list'], title: [fields[0].name], icon: undefined });
  expect(appearanceOf([], false)).toEqual({ displayTypes: ['card-list'], title: [], icon: undefined });
});

it('keeps the translations of a dataset whose workbook comes back', () => {
  const words = { COUNT_COUNT_ABCDEFGH1: 'Count', STATE_GOOD_ABCDEFGH2: 'Good', STATE_STATE_ABCDEFGH3: 'State' };
  addTranslations(
    mapTexts(words, (word) => `[fr] ${word}`),
    'en',
    words,
  );
  // Object.keys keeps the order of the words, so these three names must follow it.
  const [count, good, state] = Object.keys(words).map((key) => `%${key}%`);
  const { number, select, formula } = FormFieldType;
  // 'Bad' and 'Double' have no key and must come through as they are. The formula mentions another
  // field by its title, so it has to follow that title.
  const items = [
    { name: 'count', title: count, type: number },
    { name: 'state', title: state, type: select, values: [good, 'Bad'] },
    { name: 'double', title: 'Double', type: formula, formula: `${count} * 2` },
  ];
  const before = [{ title: 'Page', items }];
  const read = mapTexts(before, asWritten);
  expect(read[0].items[2].formula).toBe('Count * 2');
  expect(withKeysOf(before, read)).toEqual(before);
  // A word changed in the workbook no longer matches the old one and stays as typed, while the
  // untouched choice gets its key back.
  read[0].items[1].title = 'Condition';
  expect(withKeysOf(before, read)[0].items[1]).toMatchObject({ title: 'Condition', values: [good, 'Bad'] });
});
