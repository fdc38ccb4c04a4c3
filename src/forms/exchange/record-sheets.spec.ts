/*
 * Checks how rows of a sheet become translations and stores, with cells picked by position for
 * translations and by position or head for stores.
 */
import { convertTranslations, readStoreRows, storeColumnsIn } from './record-sheets';

it('reads texts in all their languages, and skips rows without one', () => {
  // Cells 0 to 3 are id, language, key and value, and the thirty languages fill 4 to 33, so
  // 'Vitrine' at 6 is the French text. After them come `isReject` at 34, `group` at 35 and the
  // flags from 36.
  const row = [undefined, 'en', 'WINDOW', 'Window', 'Window', undefined, 'Vitrine'] as string[]; // prettier-ignore
  row[34] = 'TRUE';
  row[35] = '[a, b]';
  row[37] = 'vrai';
  const [text, ...others] = convertTranslations([['_id'], row, [undefined, undefined, 'DOOR']]);
  expect(others).toEqual([]);
  expect(text).toMatchObject({ language: 'en', key: 'WINDOW', en: 'Window', fr: 'Vitrine', isReject: true, group: ['a', 'b'] });
  expect(text).toMatchObject({ isPhotoAnnotation: false, isVisitType: true });
});

it('looks for stores on the map unless the sheet knows where they are', () => {
  // The number in `mapping_` counts rows after the header before any are skipped: 'No address'
  // uses up 1, so 'Hall' gets 2.
  const stores = readStoreRows([['title'], ['Quay', '1 Quai', 'kiosk', '[4.8, 45.7]'], ['No address'], ['Hall', '2 Rue']]);
  expect(stores).toMatchObject([
    { typeName: 'kiosk', store: { _id: 'mapping_0', _geoloc: [4.8, 45.7], status: 'file' } },
    { search: { address: '2 Rue', search: 'Hall' }, store: { _id: 'mapping_2' } },
  ]);
  expect(stores[0].search).toBeUndefined();
});

it('reads stores by the heads of their sheet, in any order', () => {
  const heads = ['Title', 'address', 'type', 'tags', 'contactname', 'contactemail', 'contactphone', 'clientid', 'group'];
  const rows = [heads, ['Quay', '1 Quai', 'kiosk', 'new', 'Ann', 'a@b.c', '+33 4', 'MS1', 'North']];
  const [{ store }] = readStoreRows(rows);
  expect(storeColumnsIn(rows).sort()).toEqual(heads.map((head) => head.toLowerCase()).sort());
  // Without both 'title' and 'address' among the heads, the columns go by their order.
  expect(storeColumnsIn([['name'], ['Quay', '1 Quai']])).toEqual(['title', 'address']);
  const contact = { contactname: 'Ann', contactemail: 'a@b.c', contactphone: '+33 4' };
  expect(store).toMatchObject({ title: 'Quay', tags: ['new'], ...contact, clientid: 'MS1', group: ['North'], _id: 'mapping_0' });
});
