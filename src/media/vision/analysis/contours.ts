/** Finds the outlines of a shelf's boards, in a map that says for each pixel how likely it shows a board. */
import { contours } from 'd3-contour';
import type { Point } from './boxes';

/** Outlines with fewer points are ignored; larger ones are reduced to about twice as many. */
const LEAST = 10;
const MOST = 24;

export function getContours(values: ArrayLike<number>, width: number, height: number, level = 0.5): Point[][] {
  const { coordinates } = contours()
    .size([width, height])
    .contour(values as number[], level);
  return coordinates
    .map(([outer = []]) => outer)
    .filter((ring) => ring.length > LEAST)
    .map((ring) => {
      const step = Math.max(1, Math.floor(ring.length / MOST));
      return ring.filter((_, at) => at % step === 0).map(([x = 0, y = 0]): Point => [Math.floor(x), Math.floor(y)]);
    });
}
