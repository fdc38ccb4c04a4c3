/** The one way to the device: its own plug-ins inside the native shell, elsewhere the browser, which also plays the phone. */
import { browserBridge } from './browser-bridge';
import { type ShellPlugins, deviceBridge } from './device-bridge';
import type { NativeBridge } from './native-plugins';

export type * from './native-plugins';

interface Shell {
  isNativePlatform(): boolean;
  convertFileSrc(address: string): string;
  Plugins: ShellPlugins;
}

let bridge: NativeBridge | undefined;

export function nativeBridge(): NativeBridge {
  const shell = (globalThis as { Capacitor?: Shell }).Capacitor;
  return (bridge ??= shell?.isNativePlatform() ? deviceBridge(shell.Plugins, shell.convertFileSrc) : browserBridge());
}
