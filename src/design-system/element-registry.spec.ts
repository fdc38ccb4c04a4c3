/*
 * Checks that loadElement shares one fetch between callers, forgets a fetch that failed, and
 * answers an unknown tag with false and a reported error.
 */
import { loadElement, registerElements } from './element-registry';

describe('loadElement', () => {
  it('fetches an element once, and again only after a failure', async () => {
    const reported = vi.spyOn(globalThis, 'reportError').mockImplementation(() => undefined);
    const fetchCode = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue({});
    registerElements({ 'test-late': fetchCode });

    expect(await loadElement('test-late')).toBe(false);
    // Neither call waits for the other, so both get the one pending promise; with the failed try
    // before, that makes two fetches.
    expect(await Promise.all([loadElement('test-late'), loadElement('test-late')])).toEqual([true, true]);
    expect(fetchCode).toHaveBeenCalledTimes(2);

    expect(await loadElement('test-unknown')).toBe(false);
    expect(reported.mock.calls.map(([error]) => (error as Error).message)).toEqual([
      'offline',
      'There is no element "test-unknown"',
    ]);
  });
});
