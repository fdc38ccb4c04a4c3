/** Works out which part of a shelf some pictures cover. A picture without a neighbour waits until later ones close the gap. */
import polygonClipping, { type Polygon } from 'polygon-clipping';
import { type Box, boxAround } from './box';
import { calcPolygonArea } from './marks';
import type { Figure, PlanePoint } from './scene/scene';

/** This share of an earlier picture must be seen again in the next one, with a little to spare. */
const STITCHING_THRESHOLD = 0.3;

const OPACITY = 0.3;

type Outline = readonly PlanePoint[];

export class Coverage {
  /** The outline around all pictures that are connected; null before the first one. */
  outline: Outline | null = null;
  /** Pictures that are not connected to the others yet. */
  apart: Outline[] = [];
  private readonly pictures: Picture[] = [];

  /** Draws connected pictures green, and the others red. */
  get figures(): Figure[] {
    if (!this.outline) return [];
    const svg = [drawArea(this.outline, '#67E300'), ...this.apart.map((corners) => drawArea(corners, 'red'))].join('');
    const box = boxAround([this.outline, ...this.apart].flat());
    return [{ key: 'coverage', kind: 'drawing', svg, opacity: OPACITY, ...box }];
  }

  /** Adds a picture. True when it is connected to the others. */
  add(corners: Outline): boolean {
    const isJoined = this.join(corners);
    if (!isJoined) this.apart = [...this.apart, corners];
    else while (this.joinOneApart());
    return isJoined;
  }

  private joinOneApart(): boolean {
    const joined = this.apart.find((corners) => this.join(corners));
    this.apart = this.apart.filter((corners) => corners !== joined);
    return !!joined;
  }

  private join(corners: Outline): boolean {
    const picture = new Picture(corners);
    const hangsOn = !this.outline || this.pictures.some((earlier) => earlier.isSeenIn(picture));
    const outline = hangsOn && (this.outline ? unite(this.outline, corners) : corners);
    if (!outline) return false;
    this.outline = outline;
    this.pictures.push(picture);
    return true;
  }
}

/** The area of a picture on the shelf. Comparing boxes first shows quickly which pictures are far away. */
class Picture {
  private readonly box: Box;
  private readonly area: number;

  constructor(private readonly corners: Outline) {
    this.box = boxAround(corners);
    this.area = calcPolygonArea(corners);
  }

  isSeenIn({ box, corners }: Picture): boolean {
    const isNear =
      Math.abs(box.x - this.box.x) * 2 < box.width + this.box.width &&
      Math.abs(box.y - this.box.y) * 2 < box.height + this.box.height;
    return isNear && calcPolygonArea(intersect(this.corners, corners)) / this.area > STITCHING_THRESHOLD;
  }
}

const drawArea = (points: Outline, colour: string): string =>
  `<polygon points="${points.map(({ x, y }) => `${x},${-y}`).join(' ')}" fill="${colour}"/>`;

/** The area that both have in common; empty when they do not overlap. */
export function intersect(one: Outline, other: Outline): PlanePoint[] {
  return largest(() => polygonClipping.intersection(toPolygon(one), toPolygon(other)));
}

function unite(one: Outline, other: Outline): PlanePoint[] | null {
  const united = largest(() => polygonClipping.union(toPolygon(one), toPolygon(other)));
  return united.length ? united : null;
}

const toPolygon = (points: Outline): Polygon => [points.map(({ x, y }) => [x, y])];

/** The outline of the largest part. Empty when it cannot be computed, such as for points that almost touch. */
function largest(compute: () => Polygon[]): PlanePoint[] {
  try {
    const edges = compute().map(([edge = []]) => edge.slice(1).map(([x, y]) => ({ x, y })));
    return edges.reduce((best, edge) => (calcPolygonArea(edge) > calcPolygonArea(best) ? edge : best), []);
  } catch {
    return [];
  }
}
