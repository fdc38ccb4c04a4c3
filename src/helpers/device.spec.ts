/*
 * Builds small pages and sets the shared runtime state to check how layout and device model are
 * found. Layout comes from the nearest frame, then the root host, then the global configuration.
 * Model and emulation live in the tested module and outlast a test, while afterEach resets only
 * the page, the runtime and the global.
 */
import { runtime } from '@core/platform/runtime';
import {
  deviceClasses,
  emulateDevice,
  isIpadProModel,
  isMobileHost,
  isNotchIphone,
  isSmallIphone,
  isWebHost,
  setDeviceModel,
} from './device';

function draw(markup: string): HTMLElement {
  document.body.insertAdjacentHTML('beforeend', `<section>${markup}</section>`);
  return document.body.querySelector('section:last-child span') as HTMLElement;
}

describe('device tests', () => {
  afterEach(() => {
    for (const section of document.querySelectorAll('section')) section.remove();
    Object.assign(runtime, { os: 'web', native: false });
    document.dir = '';
    delete (globalThis as { ZUVEXA?: unknown }).ZUVEXA;
  });

  it('lay a framed phone out as a phone within a desktop page', () => {
    const text = draw('<zux-app class="web"><zux-device class="mobile iphone"><i></i><span></span></zux-device></zux-app>');
    // From here the way up must leave the shadow root through its host, the span, to reach the
    // frame.
    const inside = text.attachShadow({ mode: 'open' }).appendChild(document.createElement('em'));
    expect([isMobileHost(inside), isWebHost(inside)]).toEqual([true, false]);
    expect([isMobileHost(), isWebHost()]).toEqual([false, true]);
    document.dir = 'rtl';
    expect(deviceClasses(inside)).toEqual({ mobile: true, iphone: true, rtl: true });
  });

  it('fall back to the configuration of the build', () => {
    expect([isMobileHost(), isWebHost()]).toEqual([false, false]);
    Object.assign(globalThis, { ZUVEXA: { config: { _isMobile: true } } });
    expect([isMobileHost(), isWebHost()]).toEqual([true, false]);
    expect(deviceClasses(draw('<span></span>'))).toEqual({ mobile: true });
  });

  // Expected are notch, iPad Pro and small phone, in this order. Models match by prefix: iPad8,11
  // begins with the listed iPad8,1, but iPhone12,8 with no listed entry.
  it.each([
    ['iPad8,11', [false, true, false]],
    ['iPhone13,4', [true, false, false]],
    ['iPhone12,8', [false, false, false]],
    ['iPhone5,2', [false, false, true]],
    ['iPhone5,3', [false, false, false]],
  ])('know the model %s', (model, expected) => {
    setDeviceModel(model);
    const tests = () => [isNotchIphone(), isIpadProModel(), isSmallIphone()];
    runtime.os = 'ios';
    expect(tests()).toEqual(expected);
    runtime.os = 'android';
    expect(tests()).toEqual([false, false, false]);
    emulateDevice({ notch: true });
    expect(isNotchIphone()).toBe(true);
    // Left on, the emulated notch would make the row for iPhone12,8 fail.
    emulateDevice({ notch: false });
  });
});
