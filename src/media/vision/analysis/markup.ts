/** Draws the results on a photo: a box around each product in the colour of its group, and the boards in green. */
import { PALETTE } from '@design-system/foundation/theme/tokens';
import type { DetectionBox } from './boxes';
import type { ShelfPolygon } from './shelf-boards';

type Drawing = 'beginPath' | 'closePath' | 'fill' | 'fillRect' | 'fillText' | 'lineTo' | 'moveTo' | 'strokeRect' | 'strokeText';
type Look = 'fillStyle' | 'font' | 'lineWidth' | 'strokeStyle';
/** The part of a canvas that is used here; the backend offers the same for its own pictures. */
export type MarkupContext = Pick<CanvasRenderingContext2D, Drawing | Look>;

/** The width of a picture for which the sizes of letters and lines are set; they grow with the picture. */
const USUAL_WIDTH = 800;
const LINE = 6;
const COLOURS = Object.entries(PALETTE).slice(0, 9);

const rgb = (hex: string): string => `rgb(${[1, 3, 5].map((at) => parseInt(hex.slice(at, at + 2), 16)).join(',')})`;

export function drawMarkup(
  context: MarkupContext,
  { width, boxes, shelves }: { width: number; boxes: readonly DetectionBox[]; shelves: readonly ShelfPolygon[] },
): void {
  const size = width / USUAL_WIDTH;
  drawBoxes(boxes, context, 1, 1, true, LINE, size);
  drawMarkupPolygons(shelves, context, 1, 1, size);
}

export function drawBoxes(
  boxes: readonly DetectionBox[],
  context: MarkupContext,
  xScale: number,
  yScale: number,
  hasLabels = true,
  lineWidth = LINE,
  size = 1,
): void {
  const labels = [...new Set(boxes.map(labelOf))];
  for (const box of boxes) {
    const named = COLOURS.find(([name]) => name === box.color);
    const colour = rgb((named ?? COLOURS[labels.indexOf(labelOf(box)) % (COLOURS.length - 1)])?.[1] ?? '');
    const line = lineWidth * size;
    const [x1, y1, x2, y2] = [xScale * box.xmin, yScale * box.ymin, xScale * box.xmax, yScale * box.ymax];
    Object.assign(context, { strokeStyle: colour, lineWidth: line, fillStyle: colour.replace(')', ',0.4)') });
    context.fillRect(x1, y1, x2 - x1, y2 - y1);
    context.strokeRect(x1, y1, x2 - x1, y2 - y1);
    if (!hasLabels) continue;
    const text = `${labelOf(box)}(${Math.round(box.score * 100)}%)`;
    Object.assign(context, { font: `${12 * size}px Arial`, fillStyle: 'white' });
    context.strokeText(text, x1 - line / 2, y2 - line / 2);
    context.fillText(text, x1 - line / 2, y2 - line / 2);
  }
}

const labelOf = (box: DetectionBox): string => box.class || 'null';

export function drawMarkupPolygons(
  shelves: readonly ShelfPolygon[],
  context: MarkupContext,
  xScale: number,
  yScale: number,
  size = 1,
): void {
  for (const { polygon, shelf_index, box } of shelves) {
    context.fillStyle = 'rgb(0,180,0,0.5)';
    context.beginPath();
    polygon.forEach(([x, y], at) => (at ? context.lineTo(x * xScale, y * yScale) : context.moveTo(x * xScale, y * yScale)));
    context.closePath();
    context.fill();
    Object.assign(context, { font: `${45 * size}px Arial`, fillStyle: 'red' });
    const [x, y] = [Math.trunc((box[0] + box[2]) / 2), Math.trunc((box[1] + box[3]) / 2)];
    context.strokeText(String(shelf_index), x, y);
    context.fillText(String(shelf_index), x, y);
  }
}
