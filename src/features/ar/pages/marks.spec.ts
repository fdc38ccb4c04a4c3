/*
 * Checks areas and lines as a user draws them, point by point, with touches placed just inside and
 * just outside the closing distance of 0.03.
 */
import { type Mark, Segment, Shape, calcPolygonArea } from './marks';
import type { PlanePoint } from './scene/scene';

/**
 * Ignores what addPoint answers; the tests read the state of the figure afterwards.
 */
const drawn = <Kind extends Mark>(figure: Kind, ...points: [number, number][]): Kind => {
  for (const [x, y] of points) figure.addPoint({ x, y });
  return figure;
};
const points = (...corners: [number, number][]): PlanePoint[] => corners.map(([x, y]) => ({ x, y }));

describe('What is drawn on the shelf', () => {
  it.each([
    ['a square', points([0, 0], [1, 0], [1, 1], [0, 1]), 1],
    ['the same one the other way round', points([0, 1], [1, 1], [1, 0], [0, 0]), 1],
    ['a triangle far from the middle', points([5, 5], [8, 5], [5, 9]), 6],
    ['a line', points([0, 0], [1, 1]), 0],
    ['nothing', [], 0],
  ])('measures %s', (_, corners, area) => expect(calcPolygonArea(corners)).toBeCloseTo(area));

  it('closes an area when a touch meets its first point, and has a side for each corner then', () => {
    // The last point lies exactly 0.03 from the first, which is not near enough, so it becomes a
    // fourth corner.
    const shape = drawn(new Shape(), [0, 0], [1, 0], [1, 1], [0, 0.03]);
    expect([shape.isFinished, shape.points.length, shape.sides.length]).toEqual([false, 4, 3]);
    // This touch closes the shape and is not stored itself; the added side runs back to the first
    // point.
    expect(shape.addPoint({ x: 0, y: 0.0299 })).toBe(true);
    expect([shape.points.length, shape.sides.length, shape.sides.at(-1)?.[1]]).toEqual([4, 4, { x: 0, y: 0 }]);
    // Moving the last corner to (0, 1) makes a unit square, and the shape stays closed.
    shape.translatePoint(3, 0, 1);
    expect([shape.sides.length, shape.getSize()]).toEqual([4, 1]);
  });

  it('ends a line with its second point, unless that one is the first again', () => {
    // The second touch is only 0.02 away, so it is dropped.
    const line = drawn(new Segment(), [0, 0], [0.02, 0]);
    expect([line.isFinished, line.points.length, line.getSize()]).toEqual([false, 1, 0]);
    expect(line.addPoint({ x: 3, y: 4 })).toBe(true);
    expect(line.getSize()).toBe(5);
  });
});
