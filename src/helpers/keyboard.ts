/** The on-screen keyboard of the device. */
import { nativeBridge } from '@core/platform/native-bridge';
import { createDebounced } from './async';
import { isNativeShell } from './device';
import { closestElement } from './dom';
import { hostBridge } from './host-bridge';

/** Forms decide for all their fields how the page makes room for the keyboard. */
export const isInForm = (field: Element): boolean => closestElement(field, 'zux-form-dynamic') !== null;

/** The page becomes smaller when the keyboard opens. */
export const enableKeyboardResize = (): void => setResizeMode('native');

/** The keyboard covers the page when it opens. */
export const disableKeyboardResize = (): void => setResizeMode('none');

function setResizeMode(mode: 'native' | 'none'): void {
  if (!isNativeShell()) return;
  hostBridge().setKeyboardResizeMode?.(mode);
  void nativeBridge().keyboard.setResizeMode(mode);
}

/** Calls `changed` with the height of the keyboard over the page, and with 0 when it has closed. The returned function ends that. */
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
