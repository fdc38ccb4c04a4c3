/*
 * Checks with real, very short delays that steps run in order, and that repeated and timed calls
 * end with a result or an error.
 */
import { PromiseService } from './promise.service';

describe('PromiseService', () => {
  const promise = new PromiseService();

  it('runs steps in order and starts nothing after a failure', async () => {
    const steps = [() => promise.wait(5).then(() => 1), (last?: number) => (last ?? 0) + 1, Promise.resolve(5)];
    expect(await promise.sequential(steps)).toEqual([1, 2, 5]);
    const never = vi.fn();
    await expect(promise.sequential([() => Promise.reject(new Error('no')), never])).rejects.toThrow('no');
    expect(never).not.toHaveBeenCalled();
  });

  it('tries again and gives up in time', async () => {
    // The count includes the running call: the first two fail, the third answers.
    const action = vi.fn((name: string) => (action.mock.calls.length < 3 ? Promise.reject(new Error('busy')) : `hi ${name}`));
    expect(await promise.retryOnFailure(action, 3, 1)('Ann')).toBe('hi Ann');
    // Counting starts at zero again, so two tries end before the call that would succeed.
    action.mockClear();
    await expect(promise.retryOnFailure(action, 2, 1)('Ann')).rejects.toThrow('busy');
    await expect(promise.promiseTimeout(5, promise.wait(1000))).rejects.toThrow('Timed out in 5ms.');
  });
});
