/** Finds the products that stand in front: on the board, or with nothing but ground below them. */
import { type BoxGroup, type BoxRelation, type DetectionBox, type Point, type Timings, timed } from './boxes';
import type { ShelfRule } from './rules';
import { type ShelfPolygon, ShelfPolygonMerger, centreOf } from './shelf-boards';

export const MERGING_Y_THRESH = 0.03;
export const DEFAULT_IOU_THRESHOLD = 0.6;
export const DEFAULT_CROP_COEFFICIENT = 0.15;
export const DEFAULT_HEIGHT_THRESHOLD = 0.3;

/**
 * Only the first entry of the list is used. A number that is missing or 0 gives way to its
 * default.
 */
export interface LinearSettings {
  merging_y_thresh?: number;
  height_threshold?: number;
  crop_coefficient?: number;
  iou_threshold?: number;
  filter_positives?: boolean;
}

/** The files of an algorithm, which say what the boxes mean. */
export interface AlgorithmKpiFiles {
  postprocessing?: { rules?: ShelfRule[]; linear?: LinearSettings[] };
  relations?: BoxRelation[];
  groups?: BoxGroup[];
  classes?: string[];
}

/** A photo during the analysis. */
export interface AnalysisImage {
  boxes: DetectionBox[];
  /** The outlines of the boards on the photo. */
  shelf_polygons_array?: Point[][];
  shelf_polygons?: ShelfPolygonMerger;
  markupImageUrl?: string;
  height: number;
  width: number;
  /**
   * Width first, the reverse of Shape below.
   */
  shape: [width: number, height: number];
}

type BoxRow = readonly [xmin: number, ymin: number, xmax: number, ymax: number];
type Shape = readonly [height: number, width: number];

export async function preprocessBoxes(
  image: AnalysisImage,
  { postprocessing }: AlgorithmKpiFiles,
  isShelfMode: boolean,
  timings: Timings,
  position: number,
): Promise<DetectionBox[]> {
  const settings = postprocessing?.linear ?? [];
  if (isShelfMode) {
    // The three steps build on each other: setBoxShelfNumber needs the merged boards, and
    // setLinear needs the numbers of the boards. They change the boxes in place, while treatLinear
    // returns copies if it has settings.
    await timed(timings, 'delay_treat_polygon', () => treatPolygon(settings, image));
    await timed(timings, 'delay_set_box_shelf_number', () => setBoxShelfNumber(image));
    await timed(timings, 'delay_set_linear', () => setLinear(image));
  } else image.boxes = await timed(timings, 'delay_set_linear', () => treatLinear(image, image.boxes, settings));
  for (const box of image.boxes) box.image_index = position;
  return image.boxes;
}

export const shelvesOf = ({ shelf_polygons }: AnalysisImage): ShelfPolygon[] => shelf_polygons?.shelves ?? [];

// With boards

export function treatPolygon([first]: readonly LinearSettings[], image: AnalysisImage): void {
  const { width, height } = image;
  const merger = new ShelfPolygonMerger(height, width, image.shelf_polygons_array);
  // A strip along the lower edge serves as one more board, so that products below the last visible
  // one have a board too. For a photo of 100 by 200 it spans x from 0 to 95 and y from 194 to 199.
  const edge: Point[] = [
    [0, height - 6],
    [width - 5, height - 6],
    [width - 5, height - 1],
    [0, height - 1],
  ];
  merger.add(edge, true);
  merger.mergePolygons(first?.merging_y_thresh || MERGING_Y_THRESH);
  image.shelf_polygons = merger;
}

export function setBoxShelfNumber({ boxes, shelf_polygons }: AnalysisImage): void {
  for (const box of boxes) {
    const board = shelf_polygons?.boardBelow(box);
    box.shelf_number = board?.shelf_index ?? 0;
    box.shelf_size = board ? board.box[2] - board.box[0] : 0;
  }
}

export function setLinear({ boxes }: AnalysisImage): void {
  boxes.forEach((box, id) => (box.id = id));
  for (const box of boxes) {
    const [x, y] = centreOf(box);
    // Compares centres: of two boxes on one board with centres at y = 25 and 37, the upper one is
    // not in front if the lower one spans its x. Boxes on other boards do not matter.
    const isBelow = (other: DetectionBox): boolean =>
      other !== box && other.shelf_number === box.shelf_number && other.xmin <= x && x <= other.xmax && y <= centreOf(other)[1];
    box.linear = Boolean(box.shelf_number) && !boxes.some(isBelow);
  }
}

// Without boards

export function treatLinear(
  { height, width }: Pick<AnalysisImage, 'height' | 'width'>,
  boxes: DetectionBox[],
  [settings]: readonly LinearSettings[],
): DetectionBox[] {
  // Without settings the boxes pass through with linear as it was.
  if (!settings || !boxes.length) return boxes;
  const rows = convertJSONBoxesToArray(boxes);
  const shape: Shape = [height, width];
  const mask = createMask(rows, shape);
  const mean = rows.reduce((sum, row) => sum + row[3] - row[1], 0) / rows.length;
  // How far to look below a box: with a mean height of 10 pixels and the default of 0.3, 3 pixels.
  const depth = mean * (settings.height_threshold || DEFAULT_HEIGHT_THRESHOLD);
  const crop = settings.crop_coefficient || DEFAULT_CROP_COEFFICIENT;
  const positives = [...rows.keys()].filter((at) => isBoxOnLinear(rows[at] as BoxRow, mask, shape, depth, crop));
  const kept = settings.filter_positives
    ? filterPositives(rows, positives, settings.iou_threshold || DEFAULT_IOU_THRESHOLD)
    : positives;
  return boxes.map((box, at) => ({ ...box, linear: kept.includes(at) }));
}

export const convertJSONBoxesToArray = (boxes: readonly DetectionBox[]): BoxRow[] =>
  boxes.map(({ xmin, ymin, xmax, ymax }) => [xmin, ymin, xmax, ymax]);

/** For each pixel the index of the box that covers it, or -1. Where boxes overlap, the later one counts. */
export function createMask(rows: readonly BoxRow[], [height, width]: Shape): Int16Array {
  // An Int16Array holds indexes up to 32767, which limits the number of boxes.
  const mask = new Int16Array(height * width).fill(-1);
  rows.forEach((row, place) => {
    const [left, top, right, bottom] = row.map(Math.round) as [number, number, number, number];
    for (let y = Math.max(0, top); y < Math.min(height, bottom); y++) {
      // The limits are clamped to this row of pixels; otherwise a box that juts out over the side
      // would mark pixels of a neighbouring row.
      mask.fill(place, y * width + Math.max(0, left), y * width + Math.max(0, Math.min(width, right)));
    }
  });
  return mask;
}

/** Whether there is only one thing below the box. At the lower edge of the photo, nothing is below it. */
export function isBoxOnLinear(
  [xmin, , xmax, ymax]: BoxRow,
  mask: Int16Array,
  [height, width]: Shape,
  depth: number,
  crop: number,
): boolean {
  // Cuts a strip off both sides, so that things that reach under the box only at its corners do
  // not count. A box from x = 0 to 10 with a crop of 0.15 is examined from 2 to 8.
  const side = Math.round(crop * (xmax - xmin));
  const [left, right] = [Math.max(0, Math.round(xmin) + side), Math.min(width - 1, Math.round(xmax) - side)];
  // createMask leaves out the row at ymax, so a box does not meet itself here. If ymax lies at the
  // photo's height, the loop does not run and the result is true.
  const top = Math.round(ymax);
  const bottom = Math.min(height - 1, top + Math.floor(depth));
  const first = mask[top * width + left];
  for (let y = top; y <= bottom; y++) {
    for (let x = left; x <= right; x++) if (mask[y * width + x] !== first) return false;
  }
  return true;
}

/** Leaves out products with a neighbour at the same height that does not stand in front. */
export function filterPositives(rows: readonly BoxRow[], positives: readonly number[], threshold: number): number[] {
  return positives.filter((at) => {
    const row = rows[at] as BoxRow;
    return !rows.some((other, place) => {
      const isNeighbour = place !== at && gapBetween(row, other) < (row[2] - row[0]) / 2;
      // positives is the list as it was at the start, so leaving out one product does not affect
      // its neighbours in turn.
      return isNeighbour && intersectsIntervals([row[1], row[3]], [other[1], other[3]], threshold) && !positives.includes(place);
    });
  });
}

/** The horizontal gap between two boxes. */
const gapBetween = (one: BoxRow, other: BoxRow): number => Math.max(0, other[0] - one[2], one[0] - other[2]);

/**
 * The overlap is measured against the shorter interval: with 0.6, [0, 10] and [3, 13] overlap by 7
 * of 10 and pass, while [0, 10] and [6, 16] overlap by 4 and fail.
 */
export function intersectsIntervals([a, b]: Point, [c, d]: Point, threshold: number): boolean {
  return Math.min(b, d) - Math.max(a, c) >= threshold * Math.min(b - a, d - c);
}
