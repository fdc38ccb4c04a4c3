/** What the design system does at certain points of the client's start. */
import { nativeBridge } from '@core/platform/native-bridge';

/** Called when the first screen is there: hides the splash screen. */
export function uiReadyHook(): void {
  void nativeBridge()
    .splashScreen.hide()
    .catch(() => undefined);
}

/** Called before the frame for a signed-in user is drawn. */
export function shellStartHook(_isPreview: boolean): void {}

/** Called while records are downloaded or uploaded: screen readers are told that the page is busy. */
export function setBusyMarker(isBusy = true): void {
  document.body.ariaBusy = String(isBusy);
}
