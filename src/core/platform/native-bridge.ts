/**
 * The only access to the device: through its plug-ins inside the native shell, elsewhere through the browser, which can also
 * play a phone.
 */
import { browserBridge } from './browser-bridge';
import type { ShellPlugins } from './device-bridge';
import type { NativeBridge } from './native-plugins';

export type * from './native-plugins';

interface Shell {
  isNativePlatform(): boolean;
  convertFileSrc(address: string): string;
  Plugins: ShellPlugins;
}

let bridge: NativeBridge | undefined;

export const nativeBridge = (): NativeBridge => (bridge ??= browserBridge());

/** Connects the plug-ins of the native shell. The client starts after this. */
export async function connectDevice(): Promise<void> {
  const shell = (globalThis as { Capacitor?: Shell }).Capacitor;
  if (!shell?.isNativePlatform()) return;
  const { deviceBridge } = await import('./device-bridge');
  bridge = deviceBridge(shell.Plugins, shell.convertFileSrc);
}
