/*
 * Runs selections through tables of rules, stored values and taps, and compares what a field would
 * store. Choosing returns a new selection, so the tests either chain the results or start several
 * times from the same one. Ids, records and copies of records are mixed, since entries are matched
 * by key.
 */
import { Selection, type SelectionRules } from './selection';

const LYON = { _id: 'lyon', title: 'Lyon' };
const PARIS = { _id: 'paris', title: 'Paris' };

describe('a selection', () => {
  // The columns are the rules, the stored value, the taps in order and the resulting value. With a
  // maximum of 2, "a" is stored, "b" fills the last place, and the tap on "c" changes nothing.
  it.each<[string, SelectionRules, unknown, unknown[], unknown]>([
    ['one: a second tap clears it', {}, 'a', ['a'], null],
    ['one: another takes its place', {}, 'a', ['b'], 'b'],
    ['one that must stay', { keepsOne: true }, 'a', ['a'], 'a'],
    ['several, in the order of choosing', { multiple: true }, ['a'], ['c', 'b', 'a'], ['c', 'b']],
    ['no more than the maximum', { multiple: true, maximum: 2 }, ['a'], ['b', 'c'], ['a', 'b']],
    ['a list of one', { multiple: true, maximum: 1 }, 'a', ['b'], ['b']],
    ['nothing where nothing may be chosen', { maximum: 0 }, null, ['a'], null],
    ['0 and false as well', { multiple: true }, [0, '', null], [false], [0, false]],
    ['records by their id, also as copies', { multiple: true }, [LYON], [{ ...LYON }, PARIS], [PARIS]],
    ['ids for records', { multiple: true, idOnly: true }, ['lyon'], [PARIS], ['lyon', 'paris']],
    ['by another attribute', { idAttributeName: 'title', idOnly: true }, 'Lyon', [PARIS], 'Paris'],
  ])('holds %s', (_, rules, stored, taps, value) => {
    const chosen = taps.reduce<Selection>((selection, tap) => selection.toggle(tap), new Selection(stored, rules));
    expect(chosen.value).toEqual(value);
  });

  // Here all entries come in one call. With a maximum of 3, the doubled "b" is merged before the
  // list is cut, so "c" still fits and "d" doesn't.
  it.each<[string, SelectionRules, unknown, unknown[], unknown]>([
    ['each entry once', { multiple: true }, ['a'], ['b', 'a', 'b'], ['a', 'b']],
    ['no more than the maximum', { multiple: true, maximum: 3 }, ['a'], ['b', 'b', 'c', 'd'], ['a', 'b', 'c']],
    ['the last one where there is one place', { multiple: true, maximum: 1 }, ['a'], ['b', 'c'], ['c']],
    ['ids for records', { multiple: true, idOnly: true }, ['lyon'], [LYON, PARIS], ['lyon', 'paris']],
  ])('adds %s', (_, rules, stored, added, value) => {
    expect(new Selection(stored, rules).add(added).value).toEqual(value);
  });

  it('takes several back, but the last one where one must stay', () => {
    const chosen = new Selection(['a', 'b', 'c'], { multiple: true, keepsOne: true });
    expect(chosen.remove(['c', 'x']).value).toEqual(['a', 'b']);
    // Removing everything leaves the entry chosen first, not the one chosen most recently.
    expect(chosen.remove(['a', 'b', 'c']).value).toEqual(['a']);
    // Removing from "everything" makes "a" and "b" exceptions; adding "a" again leaves "b" as the
    // only one.
    expect(chosen.all().remove(['a', 'b']).add(['a']).entries).toEqual(['b']);
  });

  it('holds everything but some', () => {
    // The maximum of 1 doesn't limit exceptions: Lyon and Paris are both taken out before Lyon
    // returns, which leaves 499 of 500.
    const chosen = new Selection([], { multiple: true, maximum: 1 }).all().toggle(LYON).toggle(PARIS).toggle(LYON);
    expect([chosen.has(LYON), chosen.has(PARIS), chosen.count(500), chosen.entries]).toEqual([true, false, 499, [PARIS]]);
    expect(chosen.none().count(500)).toBe(0);
  });
});
