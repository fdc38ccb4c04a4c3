/** Simulates the augmented-reality view in a browser: a drawn shelf that can be moved, zoomed and turned, with figures on it. */
import { Camera, UNIT } from './camera';
import { fitFigure, isRefitted, makeFigure, placeAt } from './figures';
import { Listeners } from './listeners';
import type { Drag, Figure, PlanePoint, Scene, SceneState, TargetOptions } from './scene';
import { SHELF } from './shelf';
import { sceneStyles } from './scene-styles';
import type { TargetRow } from './target-row';

/** In pixels: a touch that moves less than the first is a tap; a thumb may miss a small circle by the second. */
const [STILL, THUMB] = [8, 24];
const WHEEL = 0.001;
/** How far an arrow key turns the shelf, in degrees. */
const TURN: Partial<Record<string, [number, number]>> = {
  ArrowLeft: [-5, 0],
  ArrowRight: [5, 0],
  ArrowUp: [0, 5],
  ArrowDown: [0, -5],
};
/** In degrees: a plane that is seen at a steeper angle cannot be fixed. */
const STEEPEST = 35;
/** How far beyond the edge of the shelf the camera can go. */
const BEYOND = 0.5;

interface Touch {
  id: number;
  left: number;
  top: number;
  /** The circle that is being dragged. */
  key?: string;
  isMoving: boolean;
}

export class CssScene implements Scene {
  private readonly camera = new Camera();
  private readonly plane = element('scene-plane');
  /** Holds the figures; its middle is the point where the plane was fixed. */
  private readonly fixed = element('scene-figures');
  private readonly shown = new Map<string, { figure: Figure; drawn: HTMLElement }>();
  private readonly changes = new Listeners<void>();
  private readonly taps = new Listeners<PlanePoint>();
  private readonly drags = new Listeners<Drag>();
  private row?: TargetRow;
  private origin: PlanePoint = { x: 0, y: 0 };
  private height = 1;
  private isFixed = false;
  private told = '';
  private touch?: Touch;
  private figures: readonly Figure[] = [];

  /** Fills the host element with the view. `onError` hears of a picture that does not load. */
  constructor(
    private readonly host: HTMLElement,
    private readonly onError: (error: Error) => void,
  ) {
    const style = document.createElement('style');
    style.textContent = sceneStyles.cssText;
    const shelf = new Image();
    shelf.src = `../${SHELF.picture}`;
    shelf.alt = '';
    shelf.className = 'scene-shelf';
    shelf.style.width = `${SHELF.width * UNIT}px`;
    shelf.draggable = false;
    shelf.onerror = () => onError(new Error(SHELF.picture));
    this.plane.append(shelf, this.fixed);
    host.classList.add('scene');
    host.append(style, this.plane);
    this.listen();
    this.look();
  }

  get state(): SceneState {
    if (!this.isFixed) return 'initializing';
    return this.isInSight ? 'tracking' : 'lost';
  }

  get canStart(): boolean {
    const { turn } = this.camera;
    return this.isInSight && Math.hypot(turn.x, turn.y) <= STEEPEST;
  }

  get deviceHeight(): number {
    return this.height;
  }

  set deviceHeight(height: number) {
    if (height > 0) this.height = height;
    this.look();
  }

  start(): boolean {
    if (!this.isFixed && !this.canStart) return false;
    this.isFixed = true;
    this.look();
    return true;
  }

  stop(): void {
    this.isFixed = false;
    this.look();
  }

  onChange(listener: () => void): void {
    this.changes.add(listener);
  }

  onTap(listener: (point: PlanePoint) => void): void {
    this.taps.add(listener);
  }

  onDrag(listener: (drag: Drag) => void): void {
    this.drags.add(listener);
  }

  tapAt(x: number, y: number): Promise<PlanePoint | undefined> {
    return Promise.resolve(this.state === 'tracking' ? this.pointAt(x, y) : undefined);
  }

  show(figures: readonly Figure[]): void {
    this.figures = figures;
    const keys = new Set(figures.map(({ key }) => key));
    for (const [key, { drawn }] of this.shown) {
      if (keys.has(key)) continue;
      drawn.remove();
      this.shown.delete(key);
    }
    for (const figure of figures) this.draw(figure);
  }

  async targets(collection: string, options: TargetOptions): Promise<void> {
    const { TargetRow } = await import('./target-row');
    const row = await TargetRow.read(collection, options);
    this.row?.remove();
    this.row = row;
    this.plane.insertBefore(row.element, this.fixed);
    Object.assign(this.camera, row.home);
    this.look();
    this.show(this.figures);
  }

  private get isInSight(): boolean {
    const { x, y } = this.camera;
    return Math.abs(x) <= SHELF.width / 2 && Math.abs(y) <= SHELF.height / 2;
  }

  private draw(figure: Figure): void {
    const before = this.shown.get(figure.key);
    if (before?.drawn.isConnected && (before.figure === figure || isSame(before.figure, figure))) return;
    const place = figure.target === undefined ? this.fixed : this.row?.placeOf(figure.target);
    if (!place) {
      before?.drawn.remove();
      this.shown.delete(figure.key);
      return;
    }
    if (before?.drawn.parentElement === place && isRefitted(before.figure, figure)) {
      fitFigure(before.drawn, figure);
      before.figure = figure;
      return;
    }
    const drawn = makeFigure(figure, this.onError);
    if (this.touch?.isMoving && this.touch.key === figure.key) drawn.classList.add('dragged');
    if (before?.drawn.parentElement === place) before.drawn.replaceWith(drawn);
    else {
      before?.drawn.remove();
      place.append(drawn);
    }
    this.shown.set(figure.key, { figure, drawn });
  }

  /** Puts the plane where the camera sees it, and tells the listeners. */
  private look(): void {
    const { camera } = this;
    camera.x = clamp(camera.x, SHELF.width / 2 + BEYOND);
    camera.y = clamp(camera.y, SHELF.height / 2 + BEYOND);
    this.plane.style.transform = camera.matrix().toString();
    if (!this.isFixed) this.origin = { x: camera.x, y: camera.y };
    this.fixed.style.transform = `translate(${this.origin.x * UNIT}px, ${-this.origin.y * UNIT}px) scale(${1 / this.height})`;
    const now = `${this.state} ${this.canStart}`;
    if (now === this.told) return;
    this.told = now;
    this.changes.tell();
  }

  private listen(): void {
    const { host } = this;
    host.addEventListener('pointerdown', (event) => this.touchDown(event));
    host.addEventListener('pointermove', (event) => this.touchMove(event));
    host.addEventListener('pointerup', (event) => this.touchUp(event));
    host.addEventListener('pointercancel', (event) => this.touchUp(event, true));
    // Otherwise the browser would take the next tap for the end of a swipe, and no button would react.
    host.addEventListener('touchmove', (event) => event.preventDefault(), { passive: false });
    host.addEventListener(
      'wheel',
      (event) => {
        event.preventDefault();
        this.camera.approach(Math.exp(event.deltaY * WHEEL));
        this.look();
      },
      { passive: false },
    );
    addEventListener('keydown', (event) => {
      const turn = TURN[event.key];
      // Arrow keys that move a cursor or choose from a list do not turn the shelf.
      if (!turn || event.defaultPrevented || (event.target !== document.body && !host.contains(event.target as Node))) return;
      event.preventDefault();
      this.camera.turnBy(...turn);
      this.look();
    });
  }

  private touchDown(event: PointerEvent): void {
    if (this.touch || event.button) return;
    const { pointerId: id, clientX: left, clientY: top } = event;
    this.touch = { id, left, top, key: this.circleAt(left, top), isMoving: false };
    this.host.setPointerCapture(id);
  }

  private touchMove({ pointerId, clientX, clientY }: PointerEvent): void {
    const { touch } = this;
    if (touch?.id !== pointerId) return;
    const isStart = !touch.isMoving;
    if (isStart && Math.hypot(clientX - touch.left, clientY - touch.top) < STILL) return;
    touch.isMoving = true;
    if (touch.key === undefined) {
      const [from, to] = [this.planePoint(touch.left, touch.top), this.planePoint(clientX, clientY)];
      if (!from || !to) return;
      this.camera.x += from.x - to.x;
      this.camera.y += from.y - to.y;
      Object.assign(touch, { left: clientX, top: clientY });
      this.look();
      return;
    }
    const point = this.pointAt(clientX, clientY);
    const drawn = this.shown.get(touch.key)?.drawn;
    if (!point || !drawn) return;
    if (isStart) {
      drawn.classList.add('dragged');
      this.drags.tell({ key: touch.key, phase: 'start', point });
    }
    // The page may have drawn the circle again meanwhile.
    placeAt(this.shown.get(touch.key)?.drawn ?? drawn, point);
    this.drags.tell({ key: touch.key, phase: 'move', point });
  }

  private touchUp({ pointerId, clientX, clientY }: PointerEvent, isBroken = false): void {
    const { touch } = this;
    if (touch?.id !== pointerId) return;
    this.touch = undefined;
    if (touch.isMoving) return this.endDrag(touch, clientX, clientY, isBroken);
    if (isBroken || this.row?.tap(clientX, clientY)) return;
    const point = this.state === 'tracking' && this.pointAt(clientX, clientY);
    if (point) this.taps.tell(point);
  }

  private endDrag({ key }: Touch, left: number, top: number, isBroken: boolean): void {
    const shown = key === undefined ? undefined : this.shown.get(key);
    if (!key || !shown) return;
    shown.drawn.classList.remove('dragged');
    const point = (!isBroken && this.pointAt(left, top)) || { x: shown.figure.x, y: shown.figure.y };
    placeAt(shown.drawn, point);
    // The circle has another place now; the page decides whether it stays there.
    shown.figure = { ...shown.figure, ...point };
    this.drags.tell({ key, phase: 'end', point });
  }

  /** The nearest circle that a thumb at this place may mean. */
  private circleAt(left: number, top: number): string | undefined {
    const { width, height } = this.host.getBoundingClientRect();
    const near = [...this.shown.values()].flatMap(({ figure }) => {
      if (figure.kind !== 'circle' || !figure.isDraggable) return [];
      const place = this.camera.placeOf(this.onPlane(figure));
      const distance = place ? Math.hypot(place.left + width / 2 - left, place.top + height / 2 - top) : Infinity;
      return distance <= THUMB ? [{ key: figure.key, distance }] : [];
    });
    return near.sort((one, other) => one.distance - other.distance)[0]?.key;
  }

  private onPlane({ x, y }: PlanePoint): PlanePoint {
    return { x: this.origin.x + x / this.height, y: this.origin.y + y / this.height };
  }

  /** A point of the plane, counted from where the plane was fixed, as pages do. */
  private pointAt(left: number, top: number): PlanePoint | undefined {
    const point = this.planePoint(left, top);
    return point && { x: (point.x - this.origin.x) * this.height, y: (point.y - this.origin.y) * this.height };
  }

  private planePoint(left: number, top: number): PlanePoint | undefined {
    const { width, height } = this.host.getBoundingClientRect();
    return this.camera.pointAt(left - width / 2, top - height / 2);
  }
}

function element(name: string): HTMLElement {
  return Object.assign(document.createElement('div'), { className: name });
}

const clamp = (value: number, most: number): number => Math.min(most, Math.max(-most, value));

function isSame(one: Figure, other: Figure): boolean {
  const names = Object.keys({ ...one, ...other }) as (keyof Figure)[];
  return names.every((name) => one[name] === other[name]);
}
