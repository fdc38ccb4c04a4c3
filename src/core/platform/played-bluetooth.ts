/*
 * Plays Bluetooth without a radio: a scan reports two fixed thermometers at once, whatever the
 * service, and has then nothing to stop.
 */
import type { NativeBridge } from './native-plugins';

const THERMOMETERS = [
  { address: '00:1B:10:00:2A:11', name: 'Thermometer cold room' },
  { address: '00:1B:10:00:2A:12', name: 'Thermometer counter' },
];

export const playedBluetooth: NativeBridge['bluetooth'] = {
  initialize: () => Promise.resolve('enabled'),
  startScan(_service, found) {
    THERMOMETERS.forEach(found);
    return Promise.resolve();
  },
  stopScan: () => Promise.resolve(),
};
