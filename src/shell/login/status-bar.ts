import { nativeBridge } from '@core/platform/native-bridge';
import { isDarkTheme } from '@design-system/foundation/helpers/colors';
import { isIOSDevice } from '@design-system/foundation/helpers/device';

/** The signs in the status bar stand on the login itself, or on a dialog's darker veil over it. */
export function setIosStatusBarColor(isOnLogin: boolean): void {
  if (!isIOSDevice()) return;
  void nativeBridge()
    .statusBar.setStyle(isOnLogin && !isDarkTheme() ? 'light' : 'dark')
    .catch(() => undefined);
}
