/*
 * Tests the browser's bridge while it plays an Android phone. Before each test a new bridge is
 * built, which puts its phone on window; the tests then work the phone's switches or call the
 * plug-ins and look at the result on the other side. Runtime, settings and the stored state are
 * shared with other tests, so the clean-up puts them back after each one.
 */
import { browserBridge } from './browser-bridge';
import type { NativeBridge } from './native-plugins';
import type { PlayedPhone } from './played-phone';
import { runtime } from './runtime';
import { settings } from './settings';

describe('the played phone', () => {
  let bridge: NativeBridge;
  let phone: PlayedPhone;

  beforeEach(() => {
    // This comes before browserBridge(), which puts the phone on window and records calls only
    // when the runtime is native by then.
    Object.assign(runtime, { native: true, os: 'android' });
    settings.mode = 'prod';
    bridge = browserBridge();
    phone = (window as unknown as { playedPhone: PlayedPhone }).playedPhone;
  });
  afterEach(() => {
    Object.assign(runtime, { native: false, os: 'web' });
    settings.mode = 'dev';
    sessionStorage.removeItem('played-phone');
  });

  it('works by its switches, which outlast a reload, and notes what it is asked', async () => {
    const changed = vi.fn();
    bridge.network.onChange(changed);
    phone.set({ network: 'none', position: { latitude: 48, longitude: 2 } });
    expect(changed).toHaveBeenCalledOnce();
    expect(browserBridge().network.type).toBe('none');
    expect(await bridge.position.read({})).toEqual({ latitude: 48, longitude: 2 });
    // Null means that the phone finds no position. Undefined would hand the question to the
    // browser's own geolocation instead.
    phone.set({ position: null });
    await expect(bridge.position.read({})).rejects.toThrow();
    await bridge.badge.set(5);
    expect(phone.calls.at(-1)).toEqual({ plugin: 'badge', method: 'set', args: [5] });
  });

  it('saves what the browser does not show under its own name', async () => {
    const saved: string[] = [];
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
      saved.push(this.download);
    });
    // open() throws when window.open gives nothing, and sets `opener` on what it gets, so an empty
    // object is enough.
    vi.spyOn(window, 'open').mockReturnValue({} as Window);
    const folder = await bridge.files.folder('caches');
    for (const [name, type] of [
      ['event.ics', 'text/calendar'],
      ['plan.pdf', 'application/pdf'],
    ] as const)
      await bridge.files.open(await bridge.files.write(folder + name, new Blob(['x'])), type);
    // The PDF is of a type that the browser shows, so it goes to window.open and no link is
    // clicked for it.
    expect(saved).toEqual(['event.ics']);
  });

  it('has the model of the device that it plays, unless another was chosen', async () => {
    const model = async (): Promise<string> => (await browserBridge().device.facts()).model;
    phone.set({ network: '4g' });
    runtime.os = 'ios';
    expect(await model()).toBe('iPhone13,2');
    phone.set({ model: 'iPad8,1' });
    expect(await model()).toBe('iPad8,1');
  });

  it('keeps files for the next start and shows them', async () => {
    const address = `${await bridge.files.folder('images')}shelf.txt`;
    await bridge.files.write(address, new Blob(['full']));
    const copy = await bridge.files.copy(address, `${address}-2`);
    const restarted = browserBridge();
    expect(await (await restarted.files.read(copy)).text()).toBe('full');
    // The new bridge collects its display addresses in the background. Until it has reached this
    // file, displayUrl gives back the plain address.
    await vi.waitFor(() => expect(restarted.files.displayUrl(copy)).toMatch(/^blob:/));
    await bridge.files.remove(address);
    await expect(bridge.files.read(address)).rejects.toThrow('NOT_FOUND_ERR');
  });

  it('shows a code to the camera when that waits for one, else to the built-in scanner', async () => {
    const scanned = vi.fn();
    bridge.scanner.onScan(scanned);
    // Not awaited yet, as the promise settles only with the phone's scan below.
    const code = bridge.scanner.scan({});
    phone.scan('4006381333931');
    expect(await code).toEqual({ text: '4006381333931' });
    expect(scanned).not.toHaveBeenCalled();
    phone.scan('4006381333931');
    expect(scanned).toHaveBeenCalledWith('4006381333931');
  });
});
