/** The on-screen keyboard of the device. */
import { nativeBridge } from '@core/platform/native-bridge';
import { createDebounced } from './async';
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

/** Tells how high the keyboard stands over the page, and 0 when it has gone, until the answer is called. */
export function followKeyboard(changed: (height: number) => unknown): () => void {
  const onShow = createDebounced((event: Event & { keyboardHeight?: number }) => changed(event.keyboardHeight ?? 0));
  const onHide = createDebounced(() => changed(0));
  addEventListener('keyboardWillShow', onShow);
  addEventListener('keyboardWillHide', onHide);
  return () => {
    removeEventListener('keyboardWillShow', onShow);
    removeEventListener('keyboardWillHide', onHide);
  };
}
