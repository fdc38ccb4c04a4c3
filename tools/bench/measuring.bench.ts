/** Measuring a shelf with the camera, on a simple phone. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('measuring', true);
  await compare('A frame while a corner of 40 figures is dragged, against a moving box', timed('corner'), timed('plain'), {
    atMost: 1.3,
    rounds: 5,
  });
  // Each picture joins all earlier ones, so its cost could grow with their number. Ten times as
  // many may at most double the time.
  await compare('The hundredth picture of a shelf, against the tenth', timed('picture', 100), timed('picture', 10), {
    atMost: 2,
    rounds: 5,
  });
  await close();
}
