/*
 * Sets the heap's fill level by hand and watches who is refused. Requests to a test backend show
 * which reads and writes get 429 at each level. Then refuseLongRead is called directly, to show
 * how much may still be read after a write.
 */
import v8 from 'node:v8';
import { acl, startTestBackend } from '../testing/test-backend';
import { refuseLongRead } from './heap';
import { usageOf } from './usage';
import { noteWritten, tellWritten } from './written';

it('While the memory is nearly full, long reads and requests come again, and short ones go on', async () => {
  const memory = { used: 0 };
  const statistics = vi.spyOn(v8, 'getHeapStatistics');
  // With a limit of 100, `used` is a percentage, and collecting garbage does not lower it.
  statistics.mockImplementation(() => ({ used_heap_size: memory.used, heap_size_limit: 100 }) as v8.HeapInfo);
  const backend = await startTestBackend();
  const memos = Array.from({ length: 1200 }, (_, at) => ({ _id: `memo${at}`, _tenantRef: 'garden', _acl: acl(['all']) }));
  await backend.fill({ memos });
  const statusOf = async (method: string, path: string, body?: object) =>
    (await backend.call('seller', method, `/api/memos${path}`, body)).status;
  const all = () =>
    Promise.all([
      statusOf('POST', '/query', { where: {} }),
      statusOf('POST', '/query', { where: {}, limit: 20 }),
      statusOf('GET', '/memo1'),
      statusOf('PATCH', '/memo1', { title: 'Milk' }),
    ]);
  // 80 exceeds 0.75 of the limit, which stops the query without a limit; 95 exceeds 0.9 and stops
  // the one for 20 too.
  for (const [used, expected] of [
    [70, [200, 200, 200, 200]],
    [80, [429, 200, 200, 200]],
    [95, [429, 429, 200, 200]],
    [70, [200, 200, 200, 200]],
  ] as const) {
    memory.used = used;
    expect(await all()).toEqual(expected);
  }
  const long = { text: 'a'.repeat(2_000_000) };
  expect(await statusOf('PATCH', '/memo2', long)).toBe(200);
  memory.used = 95;
  expect(await statusOf('PATCH', '/memo2', long)).toBe(429);

  // The heap still stands at 95: the check after every 16 MB passes only because a write came
  // before.
  const readAfterWrite = (megabytes: number) =>
    tellWritten(
      () => {
        noteWritten('memos');
        const haveRead = refuseLongRead();
        return usageOf({ userId: 'seller' }).run(() => {
          for (let count = 0; count < megabytes; count++) haveRead(1024 ** 2);
        });
      },
      () => undefined,
      () => undefined,
    );
  await readAfterWrite(99);
  await expect(readAfterWrite(120)).rejects.toThrow('too much at once');
  statistics.mockRestore();
  await backend.stop();
});
