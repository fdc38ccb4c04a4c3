/*
 * Checks the rules of the word games and of the pairing game on small literal data, mostly as
 * tables of cases. One game object is shared by the tests of free words, moves and arrow keys. The
 * functions called on it leave it unchanged, so these tests do not depend on their order.
 */
import { linksOf, withLink, withoutLink } from './pairs';
import { cutSentence, firstFreeSlot, freeWords, isComplete, moveWord, offeredWords, slotBeside } from './word-game';

/**
 * Slot 0 is full with its one "a", while slot 1 is empty and has room for two.
 */
const game = { words: ['a', 'b', 'a', 'c'], slots: [['a'], []], room: [1, 2] };

// The first "a" in the list counts as the placed one, so the second, at index 2, stays free.
it('A word that was placed is free once less', () => {
  expect(freeWords(game).map(({ text, at }) => [text, at])).toEqual([
    ['b', 1],
    ['a', 2],
    ['c', 3],
  ]);
});

// Undefined stands for a refused move, also when the word is already in that slot.
it.each([
  ['to a full place', { text: 'b', at: 1 }, 0, undefined],
  ['to a place with room', { text: 'b', at: 1 }, 1, [['a'], ['b']]],
  ['back', { text: 'a', slot: 0, at: 0 }, undefined, [[], []]],
  ['to another place', { text: 'a', slot: 0, at: 0 }, 1, [[], ['a']]],
  ['where it is', { text: 'a', slot: 0, at: 0 }, 0, undefined],
])('A word moves %s', (_, word, to, slots) => expect(moveWord(game, word, to)).toEqual(slots));

// In the last row slot 1 has room 0, so it counts as full although it is empty.
it.each([
  ['nothing is free', ['a'], [['a'], []], [1, 1], true],
  ['every place is full', ['a', 'b'], [['a']], [1], true],
  ['there are fewer words than gaps', ['a'], [['a'], []], [1, 1], true],
  ['something can be placed', ['a', 'b'], [['a'], []], [1, 1], false],
  ['a place cannot be filled', ['a', 'b'], [['a'], []], [1, 0], true],
])('A game in which %s is complete or not', (_, words, slots, room, expected) =>
  expect(isComplete({ words, slots, room })).toBe(expected),
);

it('An arrow key leads past full places, and back to the free words', () => {
  expect([slotBeside(game, undefined, 1), slotBeside(game, 1, 1), slotBeside(game, 1, -1)]).toEqual([1, 1, undefined]);
});

it('A tapped word goes to the first gap that is seen, also in a translated sentence', () => {
  // Slot 1 stands first here, so a step forward from it leads to slot 0.
  const translated = { words: ['a', 'b'], slots: [[], []], room: [1, 1], order: [1, 0] };
  expect(firstFreeSlot(translated)).toBe(1);
  expect([slotBeside(translated, undefined, 1), slotBeside(translated, 1, 1), slotBeside(translated, 0, -1)]).toEqual([1, 0, 1]);
});

it.each([
  ['in its order', 'The ((back)) and the ((front)).', ['back', 'front'], ['The ', 0, ' and the ', 1, '.']],
  ['in another language', 'Le ((devant)) et le ((fond)).', ['fond', 'devant'], ['Le ', 1, ' et le ', 0, '.']],
  ['with equal words', '((so)) and ((so)), ((no))', ['so', 'so', 'no'], [0, ' and ', 1, ', ', 2]],
  ['with a word that nobody knows', '((x)) ((b))', ['a', 'b'], [0, ' ', 1]],
])('A sentence is cut %s', (_, sentence, answer, pieces) => expect(cutSentence(sentence, answer)).toEqual(pieces));

it('Each right word is offered as often as it is needed', () => {
  expect(offeredWords(['so', 'other'], ['so', 'so'])).toEqual(['so', 'other', 'so']);
});

it('Stored pairs find their tiles, also with equal texts and the other way round', () => {
  const columns = [
    ['Top', 'Side', 'End'],
    ['Side', 'Top', 'Start'],
  ] as const;
  // The first pair is stored with its right tile first, and the last one has no partner and is
  // dropped.
  const pairs = [['Start', 'End'], ['Top', 'Top'], ['Side']];
  expect(linksOf(columns, pairs)).toEqual([
    [0, 1],
    [2, 2],
  ]);
});

it('The last pair comes by itself, and goes with any other', () => {
  const order = [
    [0, 1, 2],
    [0, 1, 2],
  ] as const;
  // Two of three pairs are given, so a single tile is left on each side.
  const whole = withLink([[0, 1]], [1, 0], order);
  expect(whole).toEqual([
    [0, 1],
    [1, 0],
    [2, 2],
  ]);
  expect(withoutLink(whole, 0, true)).toEqual([[1, 0]]);
  // Right tile 1 was taken, so [0, 1] gives way. Two tiles per side are then left, so no pair is
  // added.
  expect(withLink([[0, 1]], [2, 1], order)).toEqual([[2, 1]]);
});
