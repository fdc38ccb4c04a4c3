/** A short tone and a vibration after a scan, as people look at the product and not at the screen. */
import { nativeBridge } from '@core/platform/native-bridge';
import { isNativeShell } from '@helpers/device';

const PITCH = 1800;
const SECONDS = 0.08;

export function tellOfCode(): void {
  if (isNativeShell()) void nativeBridge().haptics.impact('medium');
  // Some browsers can't vibrate.
  else (navigator as Partial<Navigator>).vibrate?.(SECONDS * 1000);
  const context = new AudioContext();
  const tone = new OscillatorNode(context, { frequency: PITCH });
  const volume = new GainNode(context, { gain: 0.1 });
  tone.connect(volume).connect(context.destination);
  tone.onended = () => void context.close();
  tone.start();
  tone.stop(context.currentTime + SECONDS);
}
