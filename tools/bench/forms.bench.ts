/** A long form on a simple phone: how soon it is ready, how soon it reacts, and what closed forms leave in the memory. */
import type { Page } from 'playwright';
import type { Compare } from './compare';
import { openPage } from './page';

/** Milliseconds to wait before measuring: the code that watches pages open holds on to a closed form for half a second. */
const REST = 1000;

async function memoryOf(tab: Page): Promise<number> {
  await tab.waitForTimeout(REST);
  const devtools = await tab.context().newCDPSession(tab);
  await devtools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devtools.send('Runtime.getHeapUsage');
  await devtools.detach();
  return usedSize;
}

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('forms', true);
  const limit = (milliseconds: number) => () => milliseconds;
  await compare('The first of 200 questions, of 300 ms', timed('first'), limit(300), { atMost: 1, rounds: 5 });
  await compare('200 questions, of 1.5 s', timed('whole'), limit(1500), { atMost: 1, rounds: 5 });
  await compare('A key press among them, of 50 ms', timed('change'), limit(50), { atMost: 1 });
  await compare('Fields that a key press draws again', timed('drawnByKey'), limit(1), { atMost: 1, rounds: 3 });
  await compare('An answer that shows or hides 60 others, of 300 ms', timed('showsAndHides'), limit(300), { atMost: 1 });
  await compare('All of it validated, of 300 ms', timed('validate'), limit(300), { atMost: 1 });
  await timed('openAndClose', 3)();
  const few = await memoryOf(tab);
  await timed('openAndClose', 27)();
  const many = await memoryOf(tab);
  await compare(
    'Memory after 30 forms, against that after 3',
    () => many,
    () => few,
    { atMost: 1.2, rounds: 1 },
  );
  await close();
}
