/*
 * Checks two moments at the end of a live broadcast through what the mounted view draws in its
 * shadow root. One test drives the countdown with a fake clock and counts its two callbacks; the
 * other clicks the picture and then swaps the parameters. Both wait for `updateComplete` before
 * they read the page.
 */
import { html } from 'lit';
import { mount, unmountAll } from '@design-system/testing/mount';
import { type BroadcastParams, BroadcastType } from './broadcast-params';
import './zux-broadcast-chat';
import type { ZuxBroadcastChat } from './zux-broadcast-chat';

afterEach(() => {
  vi.useRealTimers();
  unmountAll();
});

it('A live video warns ten minutes before it ends by itself', async () => {
  const params: BroadcastParams = {
    broadcastType: BroadcastType.broadcaster,
    isLive: true,
    statusActions: [{ actionType: 'badge', text: 'Live' }],
  };
  const view = await mount<ZuxBroadcastChat>(html`
    <zux-broadcast-chat .broadcastParams=${params}></zux-broadcast-chat>
  `);
  // Only these three are faked, and before `startCountDown`, since an interval set earlier would
  // run on real time.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const [warned, ended] = [vi.fn(), vi.fn()];
  view.startCountDown(2700, 600, warned, ended);
  const after = async (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    await view.updateComplete;
    const left = view.shadowRoot!.querySelector('[role=timer]')?.textContent?.trim();
    return [left, warned.mock.calls.length, ended.mock.calls.length];
  };
  // The warning is due at 2700 - 600 = 2100 seconds, so 2099 show no timer yet.
  expect(await after(2099)).toEqual([undefined, 0, 0]);
  expect(await after(1)).toEqual(['10:00', 1, 0]);
  // At 2701 seconds the zero is still on view; the end comes with the next second, and once only.
  expect(await after(601)).toEqual(['00:00', 1, 0]);
  expect(await after(1)).toEqual([undefined, 1, 1]);
  expect(await after(60)).toEqual([undefined, 1, 1]);
});

it('Whoever has hidden the controls can share the live video at its end all the same', async () => {
  const params: BroadcastParams = { broadcastType: BroadcastType.broadcaster, isLive: true };
  const view = await mount<ZuxBroadcastChat>(html`
    <zux-broadcast-chat .broadcastParams=${params}></zux-broadcast-chat>
  `);
  const isSeen = async () => {
    await view.updateComplete;
    // Without this option, an element under `visibility: hidden` would count as visible.
    return view.shadowRoot!.querySelector('.bottom')!.checkVisibility({ visibilityProperty: true });
  };
  view.shadowRoot!.querySelector<HTMLElement>('.stage')!.click();
  expect(await isSeen()).toBe(false);
  const shareOptions = { text: 'For a day', shareButtons: [{ text: 'Share' }] };
  view.broadcastParams = { ...params, isLive: false, finished: true, shareOptions };
  expect(await isSeen()).toBe(true);
});
