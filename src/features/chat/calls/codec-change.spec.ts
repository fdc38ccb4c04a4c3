/*
 * Runs two CodecChange instances, a calling store and a customer, against each other over one
 * in-memory channel, with no real calls or network. Each side records the rooms it enters and has
 * mocks for leaving and giving up. The tests set off errors, let the messages play out, then
 * compare what both sides did.
 */
import type { PubnubService } from '@core/services/chat/pubnub.service';
import type { VideoCodec } from '@core/ui/video-call.service';
import { Subject } from 'rxjs';
import { CodecChange } from './codec-change';

describe('Another codec', () => {
  /** A channel on which everybody, including the sender, hears everything a moment later. */
  const start = () => {
    const said = new Subject<object>();
    const messages: string[] = [];
    const pubnub = {
      join: () => said,
      publish: (_: string, message: { type: string }) => {
        messages.push(message.type);
        // Delivery waits until publish has returned, so a receiver's handler does not run inside
        // the sender's call.
        queueMicrotask(() => said.next(message));
      },
    } as unknown as PubnubService;
    const sideOf = (userId: string, isCaller: boolean) => {
      const rooms: string[] = [];
      const leave = vi.fn(() => Promise.resolve());
      const giveUp = vi.fn();
      const enter = (codec: VideoCodec, name = 'next') => {
        rooms.push(`${name} ${codec}`);
        return Promise.resolve(name);
      };
      return { change: new CodecChange('visit', pubnub, { userId, isCaller, leave, enter, giveUp }), rooms, leave, giveUp };
    };
    return { store: sideOf('store', true), customer: sideOf('customer', false), messages };
  };
  // The exchange runs on microtasks alone, so 10 ms outlasts it yet stays far below the 15 s wait
  // for an answer.
  const settle = () => new Promise((resolve) => setTimeout(resolve, 10));

  it.each([
    ['the store', ['store']],
    ['the customer', ['customer']],
    ['both at once', ['store', 'customer']],
  ] as const)('is taken once, in the same room, when %s cannot read the first', async (_, failing) => {
    const sides = start();
    // Not awaited, so that with two names both errors start before any message arrives; the
    // customer, already running, then ignores the store's restart request.
    for (const name of failing) void sides[name].change.onError();
    await settle();
    expect([sides.store.rooms, sides.customer.rooms]).toEqual([['next VP8'], ['next VP8']]);
    expect(sides.store.giveUp).not.toHaveBeenCalled();
  });

  it('is waited for no longer than a moment, and a new call begins with that of the store', async () => {
    vi.useFakeTimers();
    const { store, customer } = start();
    // The store has ended the call.
    store.change.stop();
    // Awaited because the answer timer is set only after leave() resolves; the clock must not
    // advance before that.
    await customer.change.onError();
    vi.advanceTimersByTime(60_000);
    vi.useRealTimers();
    expect([customer.giveUp.mock.calls.length, customer.change.isRunning]).toEqual([1, false]);
    customer.change.reset('VP8');
    expect(customer.change.codec).toBe('VP8');
  });

  it('is not looked for when there is none left', async () => {
    const { store, customer } = start();
    await customer.change.onError();
    await settle();
    // The first error moved both from H264 to VP8, so the store now has one codec left and gives
    // up instead of entering a second room.
    await customer.change.onError();
    await settle();
    expect([store.rooms, store.giveUp.mock.calls.length]).toEqual([['next VP8'], 1]);
  });
});
