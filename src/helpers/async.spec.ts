/*
 * Checks the timing helpers by what a caller can observe. Debouncing runs on fake timers, so its
 * clock moves only when told; the other cases need no clock.
 */
import { Latest, createDebounced, once, runPromiseSequence } from './async';

describe('timing', () => {
  it('debounces', () => {
    vi.useFakeTimers();
    const calls: string[] = [];
    const last = createDebounced((text: string) => calls.push(`last ${text}`), 500);
    const first = createDebounced((text: string) => calls.push(`first ${text}`), 500, true);
    for (const text of ['a', 'b', 'c']) {
      last(text);
      first(text);
      vi.advanceTimersByTime(100);
    }
    // The last call came at 200 ms and the clock stands at 300, so the 500 ms pause ends at 700;
    // this stops at 699.
    vi.advanceTimersByTime(399);
    expect(calls).toEqual(['first a']);
    vi.advanceTimersByTime(1);
    expect(calls).toEqual(['first a', 'last c']);
    vi.useRealTimers();
  });

  it('tells the latest run from earlier ones', () => {
    const runs = new Latest();
    const [first, second, ofAnother] = [runs.start(), runs.start(), runs.start({})];
    expect([first(), second(), ofAnother()]).toEqual([false, true, true]);
    // Forgets only the run kept under the instance itself, so the one for the other subject stays
    // the latest.
    runs.drop();
    expect([second(), ofAnother()]).toEqual([false, true]);
  });

  it('loads once, and again only after a failure', async () => {
    const answers = [Promise.reject(new Error('no network')), Promise.resolve('loaded')];
    const load = vi.fn(() => answers.shift()!);
    const read = once(load);
    // Both reads start before the first load settles, so they share its rejection and use up one
    // answer.
    const first = [read(), read()];
    expect((await Promise.allSettled(first)).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
    expect([await read(), await read()]).toEqual(['loaded', 'loaded']);
    expect(load).toHaveBeenCalledTimes(2);
  });

  it('runs steps one after another and stops at false', async () => {
    const addOne = (before: number) => Promise.resolve(before + 1);
    // The last function returns addOne, which is then called with 5 and gives 6.
    expect(await runPromiseSequence([addOne, 5, () => addOne])).toEqual([1, 5, 6]);
    expect(await runPromiseSequence([false, addOne], false)).toEqual([false, 1]);
    const rest = [() => false, addOne];
    // The false step has left the list before the rejection; the step after it stays, uncalled.
    await expect(runPromiseSequence(rest)).rejects.toBeUndefined();
    expect(rest).toEqual([addOne]);
  });
});
