/*
 * Checks what a selection holds after a series of taps, first by a table of rules and stored
 * values that one shared body runs, then for everything with exceptions.
 */
import { Selection, type SelectionRules } from './selection';

const LYON = { _id: 'lyon', title: 'Lyon' };
const PARIS = { _id: 'paris', title: 'Paris' };

describe('a selection', () => {
  // Name, rules, stored value, taps, final value. With a maximum of 2, "a" and "b" fill the list,
  // so "c" is refused.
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
    // A tap leaves its selection unchanged, so the next must go to the result.
    const chosen = taps.reduce<Selection>((selection, tap) => selection.toggle(tap), new Selection(stored, rules));
    expect(chosen.value).toEqual(value);
  });

  it('holds everything but some', () => {
    // The maximum of 1 does not limit exceptions: Lyon, then both, then Paris alone, which leaves
    // 499 of 500.
    const chosen = new Selection([], { multiple: true, maximum: 1 }).all().toggle(LYON).toggle(PARIS).toggle(LYON);
    expect([chosen.has(LYON), chosen.has(PARIS), chosen.count(500), chosen.entries]).toEqual([true, false, 499, [PARIS]]);
    // Exceptions end here too, so the total no longer counts.
    expect(chosen.none().count(500)).toBe(0);
  });
});
