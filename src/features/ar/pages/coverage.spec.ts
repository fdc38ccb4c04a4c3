/*
 * Checks how pictures add up to one covered outline. Unit squares shifted along an axis make each
 * shared area easy to work out: a shift of 0.6 leaves 0.4 in common.
 */
import { boxAround } from './box';
import { Coverage, intersect } from './coverage';
import { calcPolygonArea } from './marks';
import type { PlanePoint } from './scene/scene';

/** A picture one unit wide and high, by its lower left corner. */
const picture = (x: number, y = 0): PlanePoint[] => [
  { x, y },
  { x: x + 1, y },
  { x: x + 1, y: y + 1 },
  { x, y: y + 1 },
];

describe('The part of a shelf that its pictures cover', () => {
  it.each([
    ['the same place', picture(0), 1],
    ['half of it', picture(0.5), 0.5],
    ['a quarter', picture(0.5, 0.5), 0.25],
    ['a shared edge', picture(1), 0],
    ['another place', picture(3), 0],
  ])('finds what two pictures share: %s', (_, other, area) =>
    expect(calcPolygonArea(intersect(picture(0), other))).toBeCloseTo(area),
  );

  it('takes a picture that shows more than three tenths of an earlier one again', () => {
    const coverage = new Coverage();
    // The second square shares 0.31 with the first and is joined. The third shares 0.29 with the
    // second and waits apart, so the outline ends at 1.69.
    expect([0, 0.69, 1.4].map((x) => coverage.add(picture(x)))).toEqual([true, true, false]);
    expect(boxAround(coverage.outline ?? [])).toMatchObject({ x: 0.845, width: 1.69, height: 1 });
  });

  it('joins pictures that stood apart as soon as the gap is closed, one after the other', () => {
    const coverage = new Coverage();
    // 1.8 and 1.2 overlap, but new pictures are compared only with joined ones, so both wait. Then
    // 0.6 connects 1.2, which in turn connects 1.8.
    for (const x of [0, 1.8, 1.2]) coverage.add(picture(x));
    expect(coverage.apart).toHaveLength(2);
    coverage.add(picture(0.6));
    expect([coverage.apart.length, calcPolygonArea(coverage.outline ?? [])]).toEqual([0, expect.closeTo(2.8)]);
    expect(coverage.add(picture(2.4))).toBe(true);
  });

  it('goes on after an outline that crosses itself, and one without any extent', () => {
    const [a, b, c, d] = picture(0) as [PlanePoint, PlanePoint, PlanePoint, PlanePoint];
    const coverage = new Coverage();
    // The first outline is taken without comparison, though its crossing sides cancel to an area
    // of 0. The second has no extent and stays apart.
    for (const corners of [[a, c, b, d], [a, a, a, a], picture(0), picture(0.2)]) coverage.add(corners);
    expect(coverage.add(picture(0.4))).toBe(true);
  });
});
