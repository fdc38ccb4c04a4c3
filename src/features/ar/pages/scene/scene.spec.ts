/*
 * Plays with a `CssScene` in a real layout by sending it synthetic pointer, wheel and key events.
 * Every test gets a new view, and the listeners collect what the scene reports in `taps` and
 * `drags`. Expected points follow from the opening distance, at which 500 pixels are one plane
 * unit, with y upwards on the plane but downwards on the screen.
 */
import { CssScene } from './css-scene';
import type { Drag, Figure, PlanePoint } from './scene';

/** In pixels: the length of a plane unit when the view opens. */
const UNIT = 500;
/**
 * Seen at first 100 pixels right of the middle and 50 above it, with a radius of only 5 pixels.
 */
const CORNER: Figure = { key: 'corner', kind: 'circle', x: 0.2, y: 0.1, radius: 0.01, colour: 'red', isDraggable: true };

describe('The played shelf', () => {
  let view: HTMLElement;
  let scene: CssScene;
  let taps: PlanePoint[];
  let drags: Drag[];

  beforeEach(() => {
    view = document.body.appendChild(document.createElement('div'));
    scene = new CssScene(view, () => undefined);
    [taps, drags] = [[], []];
    scene.onTap((point) => taps.push(point));
    scene.onDrag((drag) => drags.push(drag));
  });
  afterEach(() => view.remove());

  /** A place for a touch, in pixels from the middle of the view. */
  const at = (x: number, y: number) => ({ clientX: innerWidth / 2 + x, clientY: innerHeight / 2 + y });
  // A browser refuses to capture a pointer that is not really down, so the capture is replaced
  // before the event is sent.
  function touch(type: string, x: number, y: number): void {
    view.setPointerCapture = () => undefined;
    view.dispatchEvent(new PointerEvent(type, { pointerId: 1, bubbles: true, ...at(x, y) }));
  }
  function drag([x, y]: [number, number], [toX, toY]: [number, number]): void {
    touch('pointerdown', x, y);
    touch('pointermove', (x + toX) / 2, (y + toY) / 2);
    touch('pointermove', toX, toY);
    touch('pointerup', toX, toY);
  }
  // The 3 pixels between down and up stay below the 8 that begin a drag. The scene reports the
  // place of the release, so x is 3 pixels further right.
  function tap(x: number, y: number): void {
    touch('pointerdown', x, y);
    touch('pointerup', x + 3, y);
    touch('click', x, y);
  }

  it('counts from where it was fixed, also after it was moved, brought nearer and turned', async () => {
    // Moves the camera to (0.1, 0.2), so that the origin fixed by `start` differs from the middle
    // of the shelf.
    drag([0, 0], [-50, 100]);
    tap(0, 0);
    expect(taps, 'before it is fixed').toEqual([]);
    expect(scene.start()).toBe(true);
    const places: [number, number][] = [
      [0, 0],
      [100, -50],
    ];
    const seen = await Promise.all(places.map(([x, y]) => scene.tapAt(at(x, y).clientX, at(x, y).clientY)));
    expect(seen[0]!.x).toBeCloseTo(0, 4);
    expect(seen[1]!.x).toBeCloseTo(100 / UNIT, 4);
    expect(seen[1]!.y).toBeCloseTo(50 / UNIT, 4);

    // A figure is seen exactly where a tap answers its point, wherever the camera is.
    scene.show([{ ...CORNER, isDraggable: false }]);
    // Multiplies the distance by e^0.4, about 1.49, before the keys turn the device by 10 degrees
    // sideways and 5 upwards.
    view.dispatchEvent(new WheelEvent('wheel', { deltaY: 400 }));
    for (const key of ['ArrowLeft', 'ArrowLeft', 'ArrowUp'])
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    // In perspective the middle of the bounding box is only nearly the circle's centre, hence
    // three digits here instead of four.
    const { x, y, width, height } = view.querySelector('.circle')!.getBoundingClientRect();
    const point = await scene.tapAt(x + width / 2, y + height / 2);
    expect(point!.x).toBeCloseTo(CORNER.x, 3);
    expect(point!.y).toBeCloseTo(CORNER.y, 3);
    expect(taps).toEqual([]);
  });

  it('moves a small circle that a thumb catches beside it, and the shelf everywhere else', () => {
    scene.start();
    scene.show([CORNER]);
    // Starts 15 pixels beside the centre, outside the circle but within the 24 allowed for a
    // thumb.
    drag([100 + 15, -50], [200, -100]);
    // The first movement reports both a start and a move, so two movements give two moves.
    expect(drags.map(({ phase }) => phase)).toEqual(['start', 'move', 'move', 'end']);
    expect(drags.at(-1)!.point.x).toBeCloseTo(0.4, 4);
    // The circle is far from this touch, so the shelf moves and the camera goes 0.2 to the left.
    // The origin stays, and the tap 3 pixels right of the middle answers -0.194.
    drag([-100, 0], [0, 0]);
    tap(0, 0);
    expect(drags).toHaveLength(4);
    expect(taps[0]!.x).toBeCloseTo((3 - 100) / UNIT, 4);
  });

  it('makes only what is new', () => {
    const others: Figure[] = [1, 2].map((x) => ({ ...CORNER, key: `at ${x}`, x }));
    scene.show([CORNER, ...others]);
    const drawn = [...view.querySelectorAll('.circle')];
    // The copy has equal fields and keeps its element. The moved circle gets a new one, as only
    // drawings are refitted in place, and the circle left out disappears.
    scene.show([{ ...CORNER }, { ...others[0]!, x: 1.5 }]);
    const now = [...view.querySelectorAll('.circle')];
    expect(now).toHaveLength(2);
    expect(now[0]).toBe(drawn[0]);
    expect(now[1]).not.toBe(drawn[1]);
  });

  it('says when the shelf is out of sight', () => {
    const states: string[] = [];
    scene.onChange(() => states.push(scene.state));
    scene.start();
    // One drag raises the camera by 0.6 units, until it is held half a unit beyond the shelf's
    // edge.
    for (let times = 0; times < 5; times++) drag([0, -150], [0, 150]);
    // Starting again succeeds even out of sight, because the plane is already fixed; after `stop`
    // it has to be in sight.
    expect([scene.state, scene.start()]).toEqual(['lost', true]);
    scene.stop();
    expect([scene.state, scene.canStart, scene.start()]).toEqual(['initializing', false, false]);
    // The many camera moves in between tell nothing, since listeners hear only of a changed
    // `state` or `canStart`.
    expect(states).toEqual(['tracking', 'lost', 'initializing']);
  });
});
