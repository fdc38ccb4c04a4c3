/*
 * Fills a queue of two lanes with two crowds, then checks that a newcomer overtakes them and that
 * a caller who has left gets HasLeft.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { HasLeft, FairQueue } from './fair-queue';
import { type Usage, usageOf } from './usage';

it('Whoever comes with little waits for one work of those who want much, and nothing is done for those who have left', async () => {
  const queue = new FairQueue(2);
  const done: string[] = [];
  const ask = (who: Usage, name: string, hasLeft?: () => boolean) =>
    who.run(
      () =>
        queue.run(async () => {
          await pause(20);
          done.push(name);
        }),
      hasLeft,
    );
  const greedy = Array.from({ length: 40 }, () => ask(usageOf({ userId: 'greedy' }), 'greedy'));
  const strangers = Array.from({ length: 40 }, (_, at) => ask(usageOf({ userId: '' }, `10.9.${at}.1`), 'stranger'));
  const gone = ask(usageOf({ userId: 'gone' }), 'gone', () => true);
  await expect(gone).rejects.toThrow(HasLeft);
  // By now both crowds have used time, so the newcomer, with none, gets the next free lane.
  while (done.length < 10) await pause(5);
  const before = done.length;
  await ask(usageOf({ userId: 'new' }), 'new');
  // Two lanes at 20 ms a work finish about four while the newcomer waits and runs, his own
  // included.
  expect(done.length - before).toBeLessThan(6);
  await Promise.all([...greedy, ...strangers]);
  expect(new Set(done)).toEqual(new Set(['greedy', 'stranger', 'new']));
});
