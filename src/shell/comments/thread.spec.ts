/*
 * Checks the order of `inThreads` by comparing the joined ids of its result.
 */
import { inThreads } from './thread';

/**
 * All rows share one hour, so `minute` alone decides which is older; a row without `parentRef` is
 * no answer.
 */
const row = (_id: string, minute: number, parentRef?: string) => ({ _id, parentRef, date: new Date(2026, 0, 1, 8, minute) });

it.each([
  ['answers follow what they answer', [row('a', 1), row('b', 2), row('a2', 4, 'a'), row('a1', 3, 'a')], 'a a1 a2 b'],
  ['a new comment comes behind a page that was read later', [row('a', 1), row('new', 9), row('b', 2)], 'a b new'],
  ['without its comment an answer stands by its time', [row('b', 2), row('x1', 1, 'gone')], 'x1 b'],
])('%s', (_, rows, order) => {
  expect(
    inThreads(rows)
      .map(({ _id }) => _id)
      .join(' '),
  ).toBe(order);
});
