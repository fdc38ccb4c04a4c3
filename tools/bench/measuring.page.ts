/*
 * Drives the scene, sketch and coverage of the measuring feature with invented input and answers
 * milliseconds. Each work first replaces what the document shows, so that nothing of an earlier
 * one is drawn along. Dragging is averaged over many frames, while of a row of pictures only the
 * last one counts.
 */
import { Coverage } from '../../src/features/ar/pages/coverage';
import { Segment, Shape } from '../../src/features/ar/pages/marks';
import { CssScene } from '../../src/features/ar/pages/scene/css-scene';
import { Sketch } from '../../src/features/ar/pages/sketch';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const MOVES = 60;
const FIGURES = 40;

function openScene(): { scene: CssScene; view: HTMLElement } {
  const view = document.createElement('div');
  document.body.replaceChildren(view);
  // The browser refuses to capture a pointer that it doesn't know, and the events sent below are
  // made by script.
  view.setPointerCapture = () => undefined;
  return { scene: new CssScene(view, () => undefined), view };
}

/** The average milliseconds for a frame, while `step` moves something on in each frame. */
async function moving(step: (at: number) => void): Promise<number> {
  await nextFrame();
  const start = performance.now();
  for (let at = 1; at <= MOVES; at++) {
    step(at);
    await new Promise(requestAnimationFrame);
  }
  return (performance.now() - start) / MOVES;
}

export const works: Works = {
  /** Drags a corner of one figure among many others, half of which are areas. */
  corner() {
    const { scene, view } = openScene();
    scene.start();
    const sketch = new Sketch(scene, { colours: [['red', '#A70000']], opacity: 0.85, aim: () => '' }, () => undefined);
    for (let at = 0; at < FIGURES; at++) {
      // Five figures stand in a row, so 40 fill eight rows. The last one is placed at x 0.18 and y
      // 0.45.
      const [x, y] = [-0.3 + (at % 5) * 0.12, -0.6 + Math.floor(at / 5) * 0.15];
      const isArea = at % 2 === 1;
      // An area ends on its first corner again, which closes it; a line has just two points.
      const corners = isArea ? [0, 0, 0.08, 0, 0.08, 0.08, 0, 0.08, 0, 0] : [0, 0, 0.08, 0];
      for (let place = 0; place < corners.length; place += 2) {
        sketch.add({ x: x + (corners[place] ?? 0), y: y + (corners[place + 1] ?? 0) }, () => new (isArea ? Shape : Segment)());
      }
      // The last figure stays unfrozen, because it is the one whose corner is dragged. Its index
      // 39 is odd, so it is an area.
      if (at < FIGURES - 1) sketch.freezeLast();
    }
    const { x = 0, y = 0 } = sketch.last?.points[0] ?? {};
    const touch = (type: string, moved: number): void => {
      // Turns a place in the scene into pixels from the middle of the window, 500 for a unit, with
      // y pointing up. `moved` then leads to the left and down.
      const place = { clientX: innerWidth / 2 + x * 500 - moved, clientY: innerHeight / 2 - y * 500 + moved };
      view.dispatchEvent(new PointerEvent(type, { pointerId: 1, bubbles: true, ...place }));
    };
    touch('pointerdown', 0);
    return moving((at) => touch('pointermove', 10 + at)).finally(() => {
      touch('pointerup', 10 + MOVES);
      // The drag ends 70 pixels away, which is 0.14 at 500 pixels a unit. Less than 0.1 means that
      // the corner was missed and the time says nothing.
      if (Math.abs((sketch.last?.points[0]?.x ?? 0) - x) < 0.1) throw new Error('The corner has not moved');
    });
  },
  /** The yardstick: a plain box that moves. */
  plain() {
    const box = document.createElement('div');
    box.style.cssText = 'width:10px;height:10px;background:red';
    document.body.replaceChildren(box);
    return moving((at) => (box.style.translate = `${at}px ${at}px`));
  },
  /**
   * Milliseconds until picture `number` of a long shelf is checked, joined to the others and shown. The camera goes along
   * the shelf and back.
   */
  async picture(number = 1) {
    const { scene } = openScene();
    scene.start();
    const coverage = new Coverage();
    let taken = 0;
    for (let at = 1; at <= number; at++) {
      const [row, column] = [Math.floor(at / 20), at % 20];
      // Odd rows run backwards: picture 19 and picture 20 both lie near x 5.7, so the path never
      // jumps. Steps of 0.3 under a width of 0.78 make neighbours overlap, and sine and cosine add
      // a small tremble.
      const [x, y] = [0.3 * (row % 2 ? 19 - column : column) + 0.01 * Math.sin(at), 0.3 * row + 0.01 * Math.cos(at)];
      const corners = [
        { x, y },
        { x: x + 0.78, y },
        { x: x + 0.78, y: y + 1.6 },
        { x, y: y + 1.6 },
      ];
      // Starts anew for each picture. The earlier ones are needed only to build up the shelf that
      // the last one joins.
      const start = performance.now();
      if (!coverage.add(corners)) throw new Error(`Picture ${at} has not joined`);
      scene.show(coverage.figures);
      await nextFrame();
      taken = performance.now() - start;
    }
    return taken;
  },
};
