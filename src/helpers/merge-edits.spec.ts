/*
 * Checks how two edits of the same nested object are joined, given the state before both. Each row
 * names the edits and the expected value; the two tables differ in whether a clash is reported.
 */
import { mergeEdits } from './merge-edits';

const tile = (_id: string, title = _id) => ({ _id, title });
const app = (more: object, ...tiles: object[]) => ({
  _id: 'app',
  title: 'Store',
  pages: [{ _id: 'home', text: 'Home', tiles }],
  ...more,
});
const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((id) => tile(id));
const before = app({}, a, b);

// Additions keep their places: from "a, b", the lists "a, c, b" and "a, b, d" give "a, c, b, d".
it.each([
  [
    'other tiles',
    app({}, tile('a', 'Mine'), b),
    app({}, a, tile('b', 'Theirs')),
    app({}, tile('a', 'Mine'), tile('b', 'Theirs')),
  ],
  ['a title and a tile', app({ title: 'Mine' }, a, b), app({}, a, b, c), app({ title: 'Mine' }, a, b, c)],
  ['a tile each', app({}, a, c, b), app({}, a, b, d), app({}, a, c, b, d)],
  ['their order, and one that goes', app({}, a), app({}, b, a), app({}, a)],
])('Two people change %s, and each finds what he did', (_, mine, theirs, merged) => {
  expect(mergeEdits<object>(before, mine, theirs)).toEqual({ value: merged, isClash: false });
});

// In a clash the value holds my side, even for a tile that the other has removed.
it.each([
  ['the same title', app({ title: 'Mine' }, a, b), app({ title: 'Theirs' }, a, b), app({ title: 'Mine' }, a, b)],
  ['a tile that the other removes', app({}, tile('a', 'Mine'), b), app({}, b), app({}, tile('a', 'Mine'), b)],
])('Two people change %s, and somebody has to decide', (_, mine, theirs, merged) => {
  expect(mergeEdits<object>(before, mine, theirs)).toEqual({ value: merged, isClash: true });
});
