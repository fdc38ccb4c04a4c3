/*
 * Checks what single changes to `LoadedRows` do to the order of the rows and to the total. The
 * tests start from the rows a, b and c of a list with 9 records, so the total also covers records
 * that were not read. The table runs one change per entry and compares ids and total together; the
 * tests after it deal with an unknown total and with replies.
 */
import { LoadedRows } from './loaded-rows';

const rowsOf = (ids: string) => [...ids].map((_id) => ({ _id }));

describe('LoadedRows', () => {
  let list: LoadedRows;
  const ids = () => list.rows.map(({ _id }) => _id).join('');
  beforeEach(() => {
    list = new LoadedRows();
    list.place(rowsOf('abc'));
    list.total = 9;
  });

  // prettier-ignore
  const changes: [string, () => unknown, string, number][] = [
    ['shows a new row at the top', () => list.insert({ _id: 'x' }), 'xabc', 10],
    ['or at the end', () => list.insert({ _id: 'x' }, { atEnd: true }), 'abcx', 10],
    ['leaves a row that changed in its place', () => list.insert({ _id: 'b' }), 'abc', 9],
    ['moves it where it is wanted', () => list.insert({ _id: 'b' }, { atTop: true }), 'bac', 9],
    ['adds nothing where a row is only brought up to date', () => list.insert({ _id: 'x' }, { updateOnly: true }), 'abc', 9],
    ['counts only what was there', () => list.remove({ _id: 'x' }), 'abc', 9],
    ['removes a row', () => list.remove({ _id: 'b' }), 'ac', 8],
    ['puts a row behind another', () => list.insertAfter({ _id: 'x' }, 'a'), 'axbc', 9],
    ['puts it last when the other is gone', () => list.insertAfter({ _id: 'x' }, 'y'), 'abcx', 10],
    ['adds the next page without repeating a row', () => list.place(rowsOf('cde'), true), 'abcde', 9],
    ['keeps an added row when a part is read anew', () => (list.insert({ _id: 'x' }), list.renew(rowsOf('abd'), rowsOf('x'))), 'xabd', 10],
    ['keeps an answer behind its row', () => (list.insertAfter({ _id: 'x' }, 'b'), list.renew(rowsOf('abd'), rowsOf('x'))), 'abxd', 9],
    ['also when that has gone', () => (list.insertAfter({ _id: 'x' }, 'b'), list.renew(rowsOf('acd'), rowsOf('x'))), 'axcd', 9],
    ['but not when it belongs there no longer', () => (list.insert({ _id: 'x' }), list.renew(rowsOf('abd'))), 'abd', 10],
    ['begins anew with the first page', () => list.place(rowsOf('de')), 'de', 9],
  ];
  for (const [what, change, result, total] of changes) {
    it(what, () => {
      change();
      expect([ids(), list.total]).toEqual([result, total]);
    });
  }

  // Each of these three changes would move a known total. An unknown one must not become a number,
  // as 1 or -1 would pass for a real count.
  it('stays uncounted until somebody counts it', () => {
    list.total = undefined;
    list.insert({ _id: 'x' });
    list.insertAfter({ _id: 'y' }, 'nobody');
    list.remove({ _id: 'a' });
    expect(list.total).toBeUndefined();
  });

  it('keeps answers together', () => {
    const answer = (_id: string, parentRef: string) => ({ _id, parentRef });
    list.place([{ _id: 'a' }, answer('1', 'a'), answer('2', 'a'), { _id: 'b' }]);
    // The new reply passes 1 and 2 and stops at b, which has no `parentRef`. The total stays 9, as
    // replies don't count yet.
    list.insertAfter(answer('3', 'a'), 'a', true);
    expect(ids()).toBe('a123b');
    list.countsAnswers = true;
    list.insertAfter(answer('4', 'a'), 'a', true);
    expect(list.total).toBe(10);
    list.remove({ _id: '4' });
    list.countsAnswers = false;
    // Four rows go, a with its replies 1, 2 and 3, but only a counts now. Removing 4 had brought
    // the total from 10 back to 9, so 8 is left.
    list.remove({ _id: 'a' }, true);
    expect([ids(), list.total]).toEqual(['b', 8]);
  });
});
