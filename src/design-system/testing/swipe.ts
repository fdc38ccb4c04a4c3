/** For specs: a real finger, which the browser itself tells of. */
import { cdp } from 'vitest/browser';

/** A place on an element as shares of its width and height: [0, 0] is its top left, [1, 1] its bottom right corner. */
type Place = readonly [x: number, y: number];

interface TouchPoint {
  x: number;
  y: number;
}

/** Few: on a busy machine each takes its time, and a slow finger does not swipe. */
const STEPS = 6;

/** Puts a finger on `element`, where it may rest, moves it in a straight line and lifts it, within `duration` milliseconds. */
export async function swipe(element: Element, from: Place, to: Place, duration = 160, rest = 0): Promise<void> {
  const box = element.getBoundingClientRect();
  const at = (share: number): TouchPoint =>
    onPage({
      x: box.left + box.width * (from[0] + (to[0] - from[0]) * share),
      y: box.top + box.height * (from[1] + (to[1] - from[1]) * share),
    });
  await touch('touchStart', [at(0)]);
  if (rest) await new Promise((resolve) => setTimeout(resolve, rest));
  const start = performance.now();
  try {
    for (let step = 1; step <= STEPS; step++) {
      const pause = start + (duration * step) / STEPS - performance.now();
      if (pause > 0) await new Promise((resolve) => setTimeout(resolve, pause));
      await touch('touchMove', [at(step / STEPS)]);
    }
  } finally {
    // A finger that stays would keep all later ones from the page.
    await touch('touchEnd', []);
    // Until the next task, a page takes a click for the end of the gesture.
    await new Promise((resolve) => setTimeout(resolve));
  }
}

const touch = (type: string, touchPoints: TouchPoint[]): Promise<unknown> =>
  (cdp() as { send(method: string, params: object): Promise<unknown> }).send('Input.dispatchTouchEvent', { type, touchPoints });

/** Specs run in a frame that the runner may have moved and scaled. */
function onPage({ x, y }: TouchPoint): TouchPoint {
  const frame = window.frameElement;
  if (!frame) return { x, y };
  const { left, top, width } = frame.getBoundingClientRect();
  const scale = width / window.innerWidth;
  return { x: left + x * scale, y: top + y * scale };
}
