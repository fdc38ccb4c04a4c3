/** Lets a number count down to where it ends. */
import { animationsDisabled } from '../helpers/timelines';

const DURATION = 600;
const STEPS = 10;

/** Shows each number on the way, and at the end nothing, so that the caller's own text stands again. */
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
