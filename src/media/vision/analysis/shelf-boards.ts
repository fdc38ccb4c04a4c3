/** The boards of a shelf, numbered from the top, and the products on each. */
import type { DetectionBox, Point } from './boxes';

export interface ShelfPolygon {
  polygon: Point[];
  shelf_index: number;
  box: [x1: number, y1: number, x2: number, y2: number];
}

interface Line {
  /** A line: its height at the left edge, and by how much it sinks with each pixel. */
  start: number;
  slope: number;
}

interface Board extends ShelfPolygon {
  line: Line;
  isEdge: boolean;
}

export class ShelfPolygonMerger {
  private polygons: { polygon: Point[]; isEdge: boolean }[];
  private boards: Board[] = [];

  constructor(
    private readonly height: number,
    private readonly width: number,
    polygons: readonly Point[][] = [],
  ) {
    this.polygons = polygons.map((polygon) => ({ polygon, isEdge: false }));
  }

  /** With `isEdge`, the board is the lower edge of the photo: it carries only products without a board below them. */
  add(polygon: Point[], isEdge = false): void {
    this.polygons.push({ polygon, isEdge });
  }

  /** Joins pieces at the same height into one board. `threshold` is a fraction of the photo's height. */
  mergePolygons(threshold: number): void {
    const found = this.polygons
      .map((piece) => ({ ...piece, line: lineThrough(piece.polygon) }))
      .map((piece) => ({ ...piece, middle: heightAt(piece.line, this.width / 2) }))
      .sort((one, other) => Number(one.isEdge) - Number(other.isEdge) || one.middle - other.middle);
    const merged: (typeof found)[] = [];
    for (const piece of found) {
      const last = merged.at(-1);
      const before = last?.at(-1);
      const isSame = before && before.isEdge === piece.isEdge && piece.middle - before.middle < threshold * this.height;
      if (isSame) last?.push(piece);
      else merged.push([piece]);
    }
    this.boards = merged.map((pieces, at) => {
      const polygon = pieces.length > 1 ? around(pieces.flatMap((piece) => piece.polygon)) : (pieces[0]?.polygon ?? []);
      const xs = polygon.map(([x]) => x);
      const ys = polygon.map(([, y]) => y);
      return {
        polygon,
        shelf_index: at + 1,
        box: [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)],
        line: lineThrough(polygon),
        isEdge: pieces.some(({ isEdge }) => isEdge),
      };
    });
  }

  /** The boards, without the edge of the photo. */
  get shelves(): ShelfPolygon[] {
    return this.boards.filter(({ isEdge }) => !isEdge).map(({ polygon, shelf_index, box }) => ({ polygon, shelf_index, box }));
  }

  /** The board on which a product stands: the first one below the middle of its box. */
  boardBelow(box: DetectionBox): ShelfPolygon | undefined {
    const [x, y] = centreOf(box);
    return this.boards.find(({ line }) => heightAt(line, x) > y);
  }
}

export const centreOf = ({ xmin, xmax, ymin, ymax }: DetectionBox): Point => [(xmin + xmax) / 2, (ymin + ymax) / 2];

const heightAt = ({ start, slope }: Line, x: number): number => start + slope * x;

/** The straight line with the smallest distance to all points. */
function lineThrough(points: readonly Point[]): Line {
  const mean = (of: (point: Point) => number): number => points.reduce((sum, point) => sum + of(point), 0) / (points.length || 1);
  const [x, y] = [mean((point) => point[0]), mean((point) => point[1])];
  const spread = mean((point) => (point[0] - x) ** 2);
  const slope = spread ? mean((point) => (point[0] - x) * (point[1] - y)) / spread : 0;
  return { start: y - slope * x, slope };
}

/** The convex outline around all points. */
function around(points: readonly Point[]): Point[] {
  const sorted = [...points].sort((a, b) => a[0] - b[0] || a[1] - b[1]);
  const half = (list: readonly Point[]): Point[] => {
    const side: Point[] = [];
    for (const point of list) {
      while (side.length > 1 && turn(side.at(-2) as Point, side.at(-1) as Point, point) <= 0) side.pop();
      side.push(point);
    }
    return side.slice(0, -1);
  };
  return [...half(sorted), ...half(sorted.reverse())];
}

const turn = (a: Point, b: Point, c: Point): number => (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);
