/*
 * Plays scripted answers to `followGeneration` on a fake clock, so that minutes of polling pass at
 * once. `follow` starts the polling, moves the clock by a fixed span and hands back what came out.
 * That span must outlast the polling, or awaiting the outcome would hang.
 */
import type { TargetGeneration } from '@contract/ar-targets';
import { followGeneration } from './follow-generation';

const running = (percentage: number): TargetGeneration => ({ status: 'RUNNING', payload: { progress: { percentage } } });
const done: TargetGeneration = { status: 'COMPLETED', payload: [{ target: { id: 'a' } }] };

describe('Following the service that learns products', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  /** Answers the result, the progress that was reported, and the seconds at which the service was asked. */
  async function follow(answers: (TargetGeneration | undefined)[], minutes = 12, takes = 0) {
    const start = Date.now();
    const [progress, asked]: number[][] = [[], []];
    const ask = async (): Promise<TargetGeneration> => {
      asked!.push((Date.now() - start) / 1000);
      await new Promise((resolve) => setTimeout(resolve, takes));
      // The last answer is never taken out, so a list of one `undefined` is a service that stays
      // away for good.
      const answer = answers.length > 1 ? answers.shift() : answers[0];
      if (!answer) throw new Error('lost');
      return answer;
    };
    // Caught before the clock moves, so that a failure becomes its message and not an unhandled
    // rejection.
    const following = followGeneration(ask, { emit: (value) => progress!.push(value) }).catch((error: Error) => error.message);
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
    return { outcome: await following, progress, asked };
  }

  it('goes on when two answers in a row are lost', async () => {
    const { outcome, progress } = await follow([running(0.42), undefined, undefined, done]);
    expect([outcome, progress]).toEqual([done, [42, 100]]);
  });

  it('asks again two seconds after an answer, however long that took', async () => {
    const { asked } = await follow([running(0), running(0.5), done], 1, 3000);
    // The pause of 2, the answer's 3 and the next pause of 2 make 7, then 12.
    expect(asked).toEqual([2, 7, 12]);
  });

  // The standstill needs the default twelve minutes: its answer first comes after 2 seconds and is
  // given up ten minutes later.
  it.each<[string, (TargetGeneration | undefined)[], string]>([
    ['stays away', [undefined], 'ARSERVICEAWAY'],
    ['never ends', [running(0.3)], 'ARSERVICESTUCK'],
    ['fails', [{ status: 'FAILED', payload: { error: { message: 'Too dark' } } }], 'Too dark'],
  ])('gives up with a sentence when the service %s', async (_, answers, sentence) => {
    expect((await follow(answers)).outcome).toBe(sentence);
  });
});
