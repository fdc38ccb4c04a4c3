/** The box around some points of the plane, as an SVG needs it: its coordinates run downwards, those of the plane upwards. */
import type { PlanePoint } from './scene/scene';

export interface Box extends PlanePoint {
  width: number;
  height: number;
  viewBox: string;
}

export function boxAround(points: readonly PlanePoint[], margin = 0): Box {
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  const [left, bottom] = [Math.min(...xs) - margin, Math.min(...ys) - margin];
  const [width, height] = [Math.max(...xs) + margin - left, Math.max(...ys) + margin - bottom];
  const viewBox = [left, -(bottom + height), width, height].join(' ');
  return { x: left + width / 2, y: bottom + height / 2, width, height, viewBox };
}
