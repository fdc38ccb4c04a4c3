/** A list of 10,000 rows on a phone: how long showing, sorting and scrolling it takes. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('lists', true);
  const devtools = await tab.context().newCDPSession(tab);
  const memory = async (): Promise<number> => {
    await devtools.send('HeapProfiler.collectGarbage');
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6;
  };
  const data = await memory();
  await compare('First rows of 10,000, of 300 ms', timed('first'), () => 300, { atMost: 1 });
  await compare('10,000 rows sorted, of 300 ms', timed('sort'), () => 300, { atMost: 1 });
  // 20 ms for a frame are 50 frames a second.
  await compare('A frame while 10,000 rows are scrolled, of 20 ms', timed('frame'), () => 20, { atMost: 1 });
  await compare('Rows in the document, of 40', timed('rows'), () => 40, { atMost: 1, rounds: 1 });
  await compare(
    'Memory above the data, of 50 MB',
    async () => (await memory()) - data,
    () => 50,
    { atMost: 1, rounds: 1 },
  );
  await close();
}
