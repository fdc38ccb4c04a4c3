/** What the design system does when the client reaches a point of its start. */
import { nativeBridge } from '@core/platform/native-bridge';

/** There is something to see or to answer. */
export function uiReadyHook(): void {
  void nativeBridge()
    .splashScreen.hide()
    .catch(() => undefined);
}
