/*
 * Pins down, with small literal records, what the grid's helpers return: the records a list shows,
 * the split of a row's actions, the sections, the states of lessons and the weight of a changed
 * choice. Nothing is rendered; each test calls a function or class directly and compares plain
 * results. Two of the tests are tables run by `it.each`, so another case there is just another
 * row.
 */
import { Selection } from '@helpers/selection';
import { splitActions } from '../rows/row-actions';
import { toSections } from '../rows/sections';
import { Choosing } from './choosing';
import type { GridItem } from './grid-types';
import { lessonStates } from './lesson-path';
import { shownItems } from './shown-items';

/**
 * Chosen as a bare string, this id has no record to show. The case for groups expects it to drop
 * out, while the record `c` stays although it has no title either.
 */
const GROUP_ID = 'aaaaaaaaaaaaaaaaaaaaaaaa';
const a = { _id: 'a', title: 'Lyon (centre)' };
const b = { _id: 'b', title: 'Dijon' };
const c = { _id: 'c' };

describe('The records that a list shows', () => {
  const picker = { dynamicOrdering: true, pageSize: 20 };
  const cases: [what: string, settings: object, search: string, chosen: unknown[], shown: unknown[]][] = [
    ['are those it was given, without broken ones', { items: [a, null, { _id: null }, c] }, '', [], [a, c]],
    [
      'are chosen by the tab alone',
      { items: [a, b], selectedTab: { filterItemsFn: (item: GridItem) => item === b } },
      '',
      [],
      [b],
    ],
    ['are searched where a field has them all', { items: [a, b, c], isLocal: true, isFormField: true }, '(CENT', [], [a]],
    ['are left as found elsewhere', { items: [b] }, 'lyon', [], [b]],
    ['begin with the chosen ones, also those not loaded', { ...picker, items: [a, b] }, '', [c, b], [c, b, a]],
    ['keep their order while one searches', { ...picker, items: [a, b] }, 'x', [c, b], [a, b]],
    ['leave out groups without a name', { ...picker, items: [a], entityType: 'groups' }, '', [GROUP_ID, c], [c, a]],
    ['name ids as their owner knows them', { ...picker, items: [a], idOnlyInitialSelection: [b] }, '', ['b'], [b, a]],
    [
      'begin with typed addresses',
      { items: [a, 'x@y.example', 'x@y.example'], entityType: 'emails' },
      '',
      [],
      [{ _id: 'x@y.example' }, a],
    ],
  ];
  it.each(cases)('%s', (_, settings, search, chosen, shown) => {
    // `toEqual` compares contents, not identity, so a record newly made from a typed address can
    // match. `as never` lets each case give only the settings it needs.
    expect(shownItems(settings as never, search, new Selection(chosen, { multiple: true }))).toEqual(shown);
  });
});

it('puts two actions on a row and the others into its menu, where none takes the place of one that was sent there', () => {
  const actions = ['1', '2', '3', '4', '5'].map((text) => ({
    text,
    forceInMoreMenu: (item: unknown) => item === 'first' && text === '1',
  }));
  const split = (item: string, hasIcons = false) =>
    splitActions(actions, item, hasIcons).map((list) => list.map(({ text }) => text).join(''));
  expect(split('any')).toEqual(['12', '345']);
  expect(split('any', true)).toEqual(['123', '45']);
  // Action 1 is sent to the menu, so only 2 stays on the row. 3 does not move up into the free
  // place, and 1 comes first in the menu.
  expect(split('first')).toEqual(['2', '1345']);
});

it('begins a section with each heading that differs from the one above', () => {
  // The row without a heading stays in the section of "Tue", which therefore has two items. The
  // last "Mon" begins a new section, as the heading above it is no longer "Mon".
  const days = ['Mon', 'Mon', 'Tue', undefined, 'Mon'];
  const sections = toSections(days, (day) => day);
  expect(sections.map(({ text, index, items }) => [text, index, items.length])).toEqual([
    ['Mon', 0, 2],
    ['Tue', 2, 2],
    ['Mon', 4, 1],
  ]);
});

it('marks the lesson to take now', () => {
  const done = { _id: '1', status: 'finished', validated: true };
  const failed = { _id: '2', status: 'finished', validated: false };
  const open = { _id: '3', title: 'Till' };
  const locked = { _id: '4', locked: true };
  expect(lessonStates([done, failed, open, locked])).toEqual(['finished', 'highlighted', 'regular', 'locked']);
  // A lesson named as the current one takes the highlight from the failed one, which would have it
  // otherwise.
  expect(lessonStates([done, failed, open, locked], { _id: '3' })).toEqual(['finished', 'regular', 'highlighted', 'locked']);
  expect(lessonStates([done, failed, open], { title: 'Till' })).toEqual(['finished', 'regular', 'highlighted']);
  expect(lessonStates([done, locked])).toEqual(['finished', 'locked']);
});

// From "ab" to "abcde" three ticks differ, which is not yet laborious. From "a" to "bcd" four do,
// since the removed one counts too.
it.each([
  ['a few ticks', 'ab', 'abcde', false],
  ['many ticks', 'a', 'bcd', true],
  ['nothing', 'abcdef', 'abcdef', false],
])('A choice that differs by %s is worth a question before it is lost', (_, before, now, isLaborious) => {
  const choosing = new Choosing({ multiple: true } as never, () => undefined);
  choosing.open([...before].map((_id) => ({ _id })));
  choosing.choose([...now].map((_id) => ({ _id })));
  expect(choosing.isLaborious).toBe(isLaborious);
});
