/** The on-screen keyboard of the device. */
import { nativeBridge } from '@core/platform/native-bridge';
import { isNativeShell } from './device';
import { closestElement } from './dom';
import { hostBridge } from './host-bridge';

/** Forms choose for all their fields how the keyboard makes room. */
export const isInForm = (field: Element): boolean => closestElement(field, 'zux-form-dynamic') !== null;

/** Lets the keyboard make the page smaller. */
export const enableKeyboardResize = (): void => setResizeMode('native');

/** Lets the keyboard cover the page. */
export const disableKeyboardResize = (): void => setResizeMode('none');

function setResizeMode(mode: 'native' | 'none'): void {
  if (!isNativeShell()) return;
  hostBridge().setKeyboardResizeMode?.(mode);
  void nativeBridge().keyboard.setResizeMode(mode);
}
