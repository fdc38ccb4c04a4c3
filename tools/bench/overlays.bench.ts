/** Overlays: how soon an alert is shown, whether a sheet follows the finger, and what 200 closed modals leave in the memory. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('overlays');
  await compare('An alert from the call to the screen, of 100 ms', timed('alert'), () => 100, { atMost: 1 });
  await compare('One step of a half sheet that is dragged, of a frame of 16 ms', timed('drag'), () => 16, { atMost: 1 });

  const session = await tab.context().newCDPSession(tab);
  await session.send('Performance.enable');
  const read = async (): Promise<Record<string, number>> => {
    // One garbage collection may free objects only for the next one to collect.
    for (let time = 0; time < 3; time++) await session.send('HeapProfiler.collectGarbage');
    const { metrics } = await session.send('Performance.getMetrics');
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
  };
  // Warm up until the browser has compiled and cached everything.
  await timed('modals', 1000)();
  const before = await read();
  await timed('modals', 200)();
  const after = await read();
  for (const [name, metric, atMost] of [
    ['elements', 'Nodes', 1.02],
    // There are some thirty listeners, and a few come and go. One that stays for each modal would make them seven times as many.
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
