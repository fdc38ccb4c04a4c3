/** What the design system does when the client reaches a point of its start. */
import { nativeBridge } from '@core/platform/native-bridge';

/** There is something to see or to answer. */
export function uiReadyHook(): void {
  void nativeBridge()
    .splashScreen.hide()
    .catch(() => undefined);
}

/** The frame of a signed-in user begins. */
export function shellStartHook(_isPreview: boolean): void {}

/** A download or an upload of the local copy runs; assistive programs hear that the page is at work. */
export function setBusyMarker(isBusy = true): void {
  document.body.ariaBusy = String(isBusy);
}
