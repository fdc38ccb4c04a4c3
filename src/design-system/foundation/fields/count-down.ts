/** Lets a number on the screen run down to its final value. */
import { animationsDisabled } from '@helpers/timelines';

const DURATION = 600;
const STEPS = 10;

/** Calls `show` with each number on the way, and at the end with undefined: then the caller shows his own text again. */
export function countDown(end: number, show: (number: number | undefined) => void): void {
  if (animationsDisabled()) return;
  const started = performance.now();
  const step = (): void => {
    const left = Math.ceil(STEPS * (1 - (performance.now() - started) / DURATION));
    show(left > 0 ? end + left : undefined);
    if (left > 0) requestAnimationFrame(step);
  };
  step();
}
