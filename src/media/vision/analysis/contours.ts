/** Traces the boards of a shelf in a map that tells for each pixel how likely it is one. */
import { contours } from 'd3-contour';
import type { Point } from './boxes';

/** A ring needs more points than this to be a shape, and keeps about twice as many. */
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
