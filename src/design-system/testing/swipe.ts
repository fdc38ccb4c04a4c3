/** For specs: swipes as a real finger does, through events that the browser itself creates. */
import { cdp } from 'vitest/browser';

/** A place on an element as fractions of its width and height: [0, 0] is its top left corner, [1, 1] the bottom right one. */
type Place = readonly [x: number, y: number];

interface TouchPoint {
  x: number;
  y: number;
}

/** Only a few steps: on a busy machine each takes a while, and a slow finger does not swipe. */
const STEPS = 6;

/**
 * Puts a finger on `element`, lets it rest for `rest` milliseconds, moves it in a straight line within `duration`
 * milliseconds and lifts it.
 */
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
    // A finger that is not lifted would block all later ones.
    await touch('touchEnd', []);
    // Until the next task, the page would take a click for the end of this gesture.
    await new Promise((resolve) => setTimeout(resolve));
  }
}

const touch = (type: string, touchPoints: TouchPoint[]): Promise<unknown> =>
  (cdp() as { send(method: string, params: object): Promise<unknown> }).send('Input.dispatchTouchEvent', { type, touchPoints });

/** Specs run in a frame, which the test runner may have moved and scaled. */
function onPage({ x, y }: TouchPoint): TouchPoint {
  const frame = window.frameElement;
  if (!frame) return { x, y };
  const { left, top, width } = frame.getBoundingClientRect();
  const scale = width / window.innerWidth;
  return { x: left + x * scale, y: top + y * scale };
}
