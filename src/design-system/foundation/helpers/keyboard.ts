/** The on-screen keyboard of the device. */
import { nativeBridge } from '@core/platform/native-bridge';
import { isNativeShell } from './device';
import { hostBridge } from './host-bridge';

/** Lets the keyboard make the page smaller. */
export const enableKeyboardResize = (): void => setResizeMode('native');

/** Lets the keyboard cover the page. */
export const disableKeyboardResize = (): void => setResizeMode('none');

function setResizeMode(mode: 'native' | 'none'): void {
  if (!isNativeShell()) return;
  hostBridge().setKeyboardResizeMode?.(mode);
  void nativeBridge().keyboard.setResizeMode(mode);
}
