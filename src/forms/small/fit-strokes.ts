/** Moves a drawing onto a sheet of another size, and makes it smaller if it would not fit. */
import type { PointGroup } from 'signature_pad';

/**
 * Kept free on each side when the scale is worked out, so a sheet 700 wide leaves 684 for the
 * strokes.
 */
const MARGIN = 8;

export function fitStrokes(strokes: PointGroup[], width: number, height: number): PointGroup[] {
  const points = strokes.flatMap((stroke) => stroke.points);
  if (!points.length) return strokes;
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  const box = { left: Math.min(...xs), right: Math.max(...xs), top: Math.min(...ys), bottom: Math.max(...ys) };
  if (box.left >= 0 && box.top >= 0 && box.right <= width && box.bottom <= height) return strokes;
  // Capped at 1, so a small drawing is moved but not enlarged. A straight line or a single dot has
  // no extent in one direction, and 1 then takes the place of the zero divisor.
  const scale = Math.min(
    1,
    (width - 2 * MARGIN) / (box.right - box.left || 1),
    (height - 2 * MARGIN) / (box.bottom - box.top || 1),
  );
  // Puts the middle of the drawing's box on the middle of the sheet.
  const place = (at: number, from: number, to: number, room: number): number => (at - (from + to) / 2) * scale + room / 2;
  return strokes.map((stroke) => ({
    ...stroke,
    points: stroke.points.map((point) => ({
      ...point,
      x: place(point.x, box.left, box.right, width),
      y: place(point.y, box.top, box.bottom, height),
    })),
  }));
}
