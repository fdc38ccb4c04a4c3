/** What a user draws on the plane of the shelf. Lines and areas follow from the points. */
import type { PlanePoint } from './scene/scene';

type Side = readonly [PlanePoint, PlanePoint];

/** A touch this near to the first point means that point. */
const CLOSING_DISTANCE = 0.03;

export abstract class Mark {
  /** The points. A moved point is replaced by a new one. */
  points: PlanePoint[] = [];
  isFinished = false;
  /** Once frozen, the mark cannot be changed any more, and shows no corners. */
  isFrozen = false;

  /** Whether the mark is an area. A frozen area shows only its fill. */
  readonly isArea: boolean = false;

  constructor(readonly category = 0) {}

  /** Adds a point; true when the mark is complete with it. */
  abstract addPoint(point: PlanePoint): boolean;
  abstract getSize(): number;

  translatePoint(index: number, x: number, y: number): void {
    if (index in this.points) this.points = this.points.with(index, { x, y });
  }

  get sides(): Side[] {
    return this.points.slice(1).map((point, index) => [this.points[index] ?? point, point]);
  }

  protected meetsFirst({ x, y }: PlanePoint): boolean {
    const first = this.points[0];
    return !!first && Math.hypot(x - first.x, y - first.y) < CLOSING_DISTANCE;
  }
}

/** A polygon. It is complete when the user touches its first point. */
export class Shape extends Mark {
  override readonly isArea = true;

  override addPoint(point: PlanePoint): boolean {
    this.isFinished = this.meetsFirst(point);
    if (!this.isFinished) this.points = [...this.points, point];
    return this.isFinished;
  }

  override getSize(): number {
    return calcPolygonArea(this.points);
  }

  override get sides(): Side[] {
    const [first, last] = [this.points[0], this.points.at(-1)];
    return this.isFinished && first && last ? [...super.sides, [last, first]] : super.sides;
  }
}

/** A line below products, from one point to another. */
export class Segment extends Mark {
  override addPoint(point: PlanePoint): boolean {
    if (!this.meetsFirst(point)) this.points = [...this.points, point];
    this.isFinished = this.points.length === 2;
    return this.isFinished;
  }

  override getSize(): number {
    return this.sides.reduce((length, [from, to]) => length + Math.hypot(to.x - from.x, to.y - from.y), 0);
  }
}

/** The area of a polygon, whichever way round its points run. */
export function calcPolygonArea(points: readonly PlanePoint[]): number {
  const twice = points.reduce((sum, { x, y }, index) => {
    const next = points[(index + 1) % points.length] ?? { x, y };
    return sum + x * next.y - next.x * y;
  }, 0);
  return Math.abs(twice) / 2;
}
