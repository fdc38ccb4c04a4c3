import { nativeBridge } from '@core/platform/native-bridge';
import { isDarkTheme } from '@helpers/colors';
import { isIOSDevice } from '@helpers/device';

/** Chooses the colour of the signs in the status bar. They stand on the login itself, or on the darker layer below a dialog. */
export function setIosStatusBarColor(isOnLogin: boolean): void {
  if (!isIOSDevice()) return;
  void nativeBridge()
    .statusBar.setStyle(isOnLogin && !isDarkTheme() ? 'light' : 'dark')
    .catch(() => undefined);
}
