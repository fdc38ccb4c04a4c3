/** Devices have no augmented-reality view until somebody supplies a plug-in for it. */
import type { NativeBridge } from './native-plugins';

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
