/** Drawing and commenting on photos of 12 megapixels, on a simple phone. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('annotate', true);
  // A moving box is the least that any movement costs: if this ratio is small, a stroke follows the finger within one frame.
  await compare('A frame while a finger draws, against a moving box', timed('stroke'), timed('box'), { atMost: 1.5, rounds: 5 });
  await compare('Saving 20 strokes, of 800 ms', timed('save'), () => 800, { atMost: 1, rounds: 3 });
  await compare('What 20 strokes weigh, of 300 kB', timed('save', 1), () => 300_000, { atMost: 1, rounds: 1 });
  await compare('A dot beside its spot, of 0.5 %, placed at 375 px', timed('dot', 375), () => 0.5, { atMost: 1, rounds: 1 });
  await compare('A dot beside its spot, of 0.5 %, placed at 1,400 px', timed('dot', 1400), () => 0.5, { atMost: 1, rounds: 1 });
  await close();
}
