/*
 * Tests how the device bridge treats failing plug-ins and the names of shared files. Every plug-in
 * is the same proxy, whose methods all run one given function, so a test sets the outcome of all
 * calls at once and sees their arguments in one place.
 */
import { type ShellPlugins, deviceBridge } from './device-bridge';

/** A bridge to plug-ins whose calls all have the same outcome. */
function bridgeTo(call: () => Promise<unknown>) {
  // addListener answers apart from the rest, as the bridge adds listeners while it is being built.
  const plugin = new Proxy(
    {},
    { get: (_, method) => (method === 'addListener' ? () => Promise.resolve({ remove() {} }) : call) },
  );
  return deviceBridge(new Proxy({}, { get: () => plugin }) as ShellPlugins, (address) => address);
}

describe('the bridge to the device', () => {
  it('takes a closed page for no choice, and any other failure for one', async () => {
    const given = bridgeTo(() => Promise.reject(new Error('User cancelled photos app')));
    const photo = { source: 'camera', kind: 'picture' } as const;
    expect(await given.camera.picture(photo)).toBeUndefined();
    expect(await given.camera.pickImages(3)).toEqual([]);
    expect(await given.scanner.scan({})).toBeUndefined();
    expect(await given.share.open({ text: 'x' })).toBe(false);
    const broken = bridgeTo(() => Promise.reject(new Error('No camera')));
    await expect(broken.camera.picture(photo)).rejects.toThrow('No camera');
    // Bluetooth turns a failed start into "disabled" instead of rejecting.
    expect(await broken.bluetooth.initialize()).toBe('disabled');
  });

  it('copies a shared file into its folder, whatever its address says', async () => {
    const call = vi.fn((_?: object) => Promise.resolve({ uri: 'shared' }));
    await bridgeTo(call).share.open({ files: ['https://files.example/..%2F..%2Fshelf%201.jpg'] });
    // Calls without a path drop out. The last path left is the download's, as the share call after
    // it has only `files`.
    const paths = call.mock.calls.flatMap(([given]) => (given as { path?: string } | undefined)?.path ?? []);
    expect(paths.at(-1)).toMatch(/\/\.\._\.\._shelf 1\.jpg$/);
  });
});
