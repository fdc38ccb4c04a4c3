/** The marks on the plane of a shelf: adds touches to the last one, lets users drag its corners, and shows all of them. */
import { boxAround } from './box';
import type { Mark } from './marks';
import type { Drag, Figure, PlanePoint, Scene } from './scene/scene';

/** The name of a colour, and the shade for corners. */
export type Colour = readonly [name: string, corner: string];

export interface Look {
  colours: readonly Colour[];
  /** The opacity of lines, and of corners that were not moved. */
  opacity: number;
  /** Drawn around (0, 0): in front of the device before the plane is fixed, and in the middle of the plane afterwards. */
  aim: (scene: Scene) => string;
}

const BAR = 0.01;
/** The opacity of corners that were moved. */
const MOVED = 0.7;

export class Sketch {
  marks: Mark[] = [];
  /** The figures of frozen marks, which need not be drawn again. */
  private readonly frozen = new WeakMap<Mark, Figure[]>();
  private readonly moved = new Set<string>();
  /** The corner that is being dragged. The scene moves it, and its lines follow; the rest stays as it was until it is dropped. */
  private held?: { key: string; place: PlanePoint };

  constructor(
    private readonly scene: Scene,
    private readonly look: Look,
    /** Called when a corner was dropped at another place. */
    private readonly onMoved: () => void,
  ) {
    scene.onDrag((drag) => this.drag(drag));
    scene.onChange(() => this.show());
    this.show();
  }

  get last(): Mark | undefined {
    return this.marks.at(-1);
  }

  /** Whether the last mark is complete: it can still be changed, but gets no more points. */
  get isLastDone(): boolean {
    return !!this.last?.isFinished && !this.last.isFrozen;
  }

  /** Adds a point to the open mark, or begins the next one with it. */
  add(point: PlanePoint, begin: () => Mark): void {
    if (this.isLastDone) return;
    if (!this.last || this.last.isFinished) this.marks.push(begin());
    this.last?.addPoint(point);
    this.show();
  }

  freezeLast(): void {
    if (this.last) this.last.isFrozen = true;
    this.show();
  }

  removeLast(): void {
    this.marks.pop();
    const prefix = `${this.marks.length}-`;
    for (const key of this.moved) if (key.startsWith(prefix)) this.moved.delete(key);
    this.show();
  }

  private drag({ key, phase, point }: Drag): void {
    const [index, corner] = key.split('-').map(Number);
    const mark = this.marks[index ?? -1];
    const place = mark?.points[corner ?? -1];
    if (!mark || mark.isFrozen || !place || corner === undefined) return;
    if (phase === 'start') this.held = { key, place };
    mark.translatePoint(corner, point.x, point.y);
    if (phase !== 'end') return this.show();
    this.held = undefined;
    this.moved.add(key);
    this.show();
    this.onMoved();
  }

  show(): void {
    const marks = this.scene.state === 'initializing' ? [] : this.marks;
    const aim = { svg: this.look.aim(this.scene), viewBox: '-0.5 -0.5 1 1', x: 0, y: 0, width: 1, height: 1 };
    this.scene.show([{ key: 'aim', kind: 'drawing', ...aim }, ...marks.flatMap((mark, index) => this.figuresOf(mark, index))]);
  }

  private figuresOf(mark: Mark, index: number): Figure[] {
    const figures = this.frozen.get(mark) ?? this.draw(mark, index);
    if (mark.isFrozen) this.frozen.set(mark, figures);
    return figures;
  }

  private draw(mark: Mark, index: number): Figure[] {
    const { colours, opacity } = this.look;
    const [name, corner] = colours[mark.category % colours.length] as Colour;
    const settled = mark.points.map((point, place) => (this.held?.key === `${index}-${place}` ? this.held.place : point));
    const fill = mark.isArea && mark.isFinished ? drawArea(`${index}-area`, settled, name) : [];
    const bars =
      mark.isArea && mark.isFrozen
        ? []
        : mark.sides.map(([from, to], side): Figure => ({
            key: `${index}-side-${side}`,
            kind: 'drawing',
            svg: `<rect width="1" height="1" fill="${name}" fill-opacity="${opacity}"/>`,
            viewBox: '0 0 1 1',
            x: (from.x + to.x) / 2,
            y: (from.y + to.y) / 2,
            width: Math.hypot(to.x - from.x, to.y - from.y),
            height: BAR,
            angle: (Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI,
          }));
    const corners = mark.isFrozen
      ? []
      : settled.map((point, place): Figure => {
          const key = `${index}-${place}`;
          const seen = this.moved.has(key) ? MOVED : opacity;
          return { key, kind: 'circle', ...point, radius: 0.01, colour: corner, opacity: seen, layer: 1, isDraggable: true };
        });
    return [...fill, ...bars, ...corners];
  }
}

/** The outline of an area; nothing when it has no size. */
function drawArea(key: string, points: readonly PlanePoint[], colour: string): Figure[] {
  const box = boxAround(points, BAR / 2);
  const places = points.map(({ x, y }) => `${x},${-y}`).join(' ');
  const stroke = `stroke="${colour}" stroke-opacity="0.7" stroke-width="${BAR}"`;
  const svg = `<polygon points="${places}" fill="${colour}" fill-opacity="0.3" ${stroke}/>`;
  return [{ key, kind: 'drawing', svg, ...box }];
}
