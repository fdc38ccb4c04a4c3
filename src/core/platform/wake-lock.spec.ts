/*
 * Checks, with fake locks that stay in `held` until released, that two wishes share one.
 */
import { keepAppAwake } from './wake-lock';

it('The screen stays on until the last one who needs it has ended', async () => {
  const held = new Set<object>();
  const request = () => {
    const lock = { released: false, release: () => Promise.resolve((lock.released = held.delete(lock))) };
    held.add(lock);
    return Promise.resolve(lock as unknown as WakeLockSentinel);
  };
  vi.spyOn(navigator.wakeLock, 'request').mockImplementation(request);
  const [endCall, endRecording] = [keepAppAwake(), keepAppAwake()];
  // Both calls ask before either is answered, so two locks exist briefly and the second is given
  // back.
  await vi.waitFor(() => expect(held.size).toBe(1));
  endRecording();
  endRecording();
  expect(held.size).toBe(1);
  endCall();
  expect(held.size).toBe(0);
});
