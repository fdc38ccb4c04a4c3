/*
 * Pins the order of counted groups and when two layers count as the same.
 */
import { countByValue, sameMarkerSelection } from './map-markers';

// Sorting moves `validated` with 1 ahead of `booked` with 2.
it('counts markers by a value, the rarest first', () => {
  const markers = ['booked', 'validated', 'booked'].map((status) => ({ status }));
  expect(countByValue(markers, 'status')).toEqual([
    { title: 'VALIDATED', value: 'validated', count: 1, visible: true },
    { title: 'BOOKED', value: 'booked', count: 2, visible: true },
  ]);
});

// One equal field is enough: only the last pair differs in both `_id` and `selected`.
it.each([
  [{ _id: 'a', selected: true }, { _id: 'a', selected: false }, true],
  [{ _id: 'a', selected: true }, { _id: 'b', selected: true }, true],
  [{ _id: 'a', selected: true }, { _id: 'b', selected: false }, false],
])('compares layers by their first markers: %o and %o', (first, second, same) => {
  expect(sameMarkerSelection({ markers: [first] }, { markers: [second] })).toBe(same);
});
