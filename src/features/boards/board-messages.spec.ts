/*
 * Checks without a page or a network which columns follow from a message, and how a large card is
 * shortened. The rows of the table pair a message with the titles expected after it, joined by
 * commas.
 */
import { type KanbanStateMessage, columnsAfter, shortCard } from './board-messages';

const columns = ['a', 'b', 'c'].map((_id) => ({ _id, title: _id }));
/**
 * A title that differs from the id shows whether a column was replaced: 'B' appears in the result,
 * 'again' does not, as a known id is not added twice.
 */
const named = (_id: string, title = _id) => ({ _id, title });

// prettier-ignore
const MESSAGES: [KanbanStateMessage, string][] = [
  [{ action: 'columnAdded', data: named('d') }, 'a,b,c,d'],
  [{ action: 'columnAdded', data: named('a', 'again') }, 'a,b,c'],
  [{ action: 'columnDeleted', data: 'b' }, 'a,c'],
  [{ action: 'columnDeleted', data: 'gone' }, 'a,b,c'],
  [{ action: 'columnChanged', data: named('b', 'B') }, 'a,B,c'],
  [{ action: 'columnChanged', data: [named('c'), named('a')] }, 'c,a'],
  [{ action: 'cardDuplicated', data: { after: 'a', data: named('a2') } }, 'a,a2,b,c'],
  [{ action: 'cardDuplicated', data: { after: 'gone', data: named('a2') } }, 'a,b,c,a2'],
  [{ action: 'cardChanged', data: undefined }, 'a,b,c'],
];

it.each(MESSAGES)('After %o a board has other columns', (message, expected) => {
  expect(
    columnsAfter(columns, message)
      .map(({ title }) => title)
      .join(),
  ).toBe(expected);
});

it('Leaves out of messages what is too long for them', () => {
  // The description has 10,000 times 5 characters, so 50,000, which is above the limit of 20,000.
  const card = { _id: 'x', title: 'Short', description: 'long '.repeat(10_000), mission: { _id: 'm' } };
  expect(shortCard(card)).toMatchObject({ _id: 'x', title: 'Short', mission: { _id: 'm' } });
  expect(shortCard(card)).not.toHaveProperty('description');
});
