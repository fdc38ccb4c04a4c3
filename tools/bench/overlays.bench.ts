/** What overlays take: an alert until it is seen, a sheet that is dragged, and what 200 modals leave behind. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('overlays');
  await compare('An alert from the call to the screen, of 100 ms', timed('alert'), () => 100, { atMost: 1 });
  await compare('One step of a half sheet that is dragged, of a frame of 16 ms', timed('drag'), () => 16, { atMost: 1 });

  const session = await tab.context().newCDPSession(tab);
  await session.send('Performance.enable');
  const read = async (): Promise<Record<string, number>> => {
    // What one collection lets go of may hold on to more.
    for (let time = 0; time < 3; time++) await session.send('HeapProfiler.collectGarbage');
    const { metrics } = await session.send('Performance.getMetrics');
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
  };
  // Until the browser has compiled and kept what it will.
  await timed('modals', 1000)();
  const before = await read();
  await timed('modals', 200)();
  const after = await read();
  for (const [name, metric, atMost] of [
    ['elements', 'Nodes', 1.02],
    // Some thirty in all, of which a few come and go: one for each modal would make them seven times as many.
    ['listeners', 'JSEventListeners', 1.5],
    ['memory', 'JSHeapUsedSize', 1.02],
  ] as const) {
    await compare(
      `After 200 modals: ${name}, against before`,
      () => after[metric],
      () => before[metric],
      { atMost, rounds: 1 },
    );
  }
  await close();
}
