/*
 * Checks that the work of one login keeps moving beside the work of 300 strangers.
 */
import { usageOf } from './usage';
import { rest } from './turns';

it('Strangers from hundreds of networks take every other turn together, and not one each', async () => {
  let done = 0;
  const work = async (steps: number, count: () => unknown) => {
    for (let step = 0; step < steps; step++) {
      await rest();
      for (const start = performance.now(); performance.now() - start < 0.3;);
      count();
    }
  };
  const strangers = Array.from({ length: 300 }, (_, at) =>
    usageOf({ userId: '' }, `10.8.${at}.1`).run(() => work(5, () => done++)),
  );
  await usageOf({ userId: 'seller' }).run(() => work(10, () => undefined));
  // The two queues alternate, so the seller's ten steps let through about ten of the strangers'
  // 1500.
  expect(done).toBeLessThan(300);
  await Promise.all(strangers);
});
