/** Devices have no augmented-reality view until somebody supplies a plug-in for it. */
import type { NativeBridge } from './native-plugins';
import type { PlayedPhone } from './played-phone';

const refuse = (): Promise<never> => Promise.reject(new Error('ARNOTSUPPORTED'));

export const noArView: NativeBridge['arView'] = {
  isAvailable: false,
  check: refuse,
  load: refuse,
  call: () => undefined,
  onMessage: () => undefined,
  hide: () => undefined,
  show: () => undefined,
  close: () => undefined,
};

/** The played phone's view loads when the client checks whether the device supports it, which it always does first. */
export function lateArView(phone: PlayedPhone): NativeBridge['arView'] {
  const view = {
    ...noArView,
    isAvailable: true,
    async check(features: readonly string[]): Promise<void> {
      const { playedArView } = await import('./played-ar-view');
      return Object.assign(view, playedArView(phone)).check(features);
    },
  };
  return view;
}
