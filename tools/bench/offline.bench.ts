/** What work without a network takes: lists from the local copy, writes into it, and bringing it up to date. */
import type { Compare } from './compare';
import { openPage } from './page';

const filling = { title: 'Shop', city: 'Lyon', tags: ['north', 'large'], description: 'Check the shelf. '.repeat(50) };

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('offline');
  for (const work of ['fillThousand', 'fillTenThousand', 'fillFiveMegabytes']) await timed(work)();
  await compare('A page of 1,000 local records, of 30 ms', timed('query', 1000), () => 30, { atMost: 1 });
  await compare('A page of 10,000 local records, of 150 ms', timed('query', 10_000), () => 150, { atMost: 1 });
  await compare('A write into 5 MB, of 150 ms', timed('write'), () => 150, { atMost: 1 });

  const data = Array.from({ length: 1000 }, (_, index) => ({ _id: `record ${index}`, ...filling }));
  await tab.route('**/aggregate', (route) => route.fulfill({ json: { data } }));
  const rounds = { atMost: 1, rounds: 3 };
  await compare('20 collections of 1,000 records, of 15 s', timed('sync'), () => 15_000, rounds);
  await compare('The longest pause meanwhile, of 100 ms', timed('pauseOfSync'), () => 100, rounds);
  await close();
}
