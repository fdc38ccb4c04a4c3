/** Finds the thermometers around the device. */
import { Injectable, inject } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { CoreConfigService } from './core-config.service';
import { PromiseService } from './promise.service';

export interface BluetoothDevice {
  /**
   * In a browser this is an id that the browser made up, not the hardware address.
   */
  address: string;
  name: string;
}

/** The Bluetooth service by which thermometers are recognised. */
const THERMOMETER_SERVICE = '45544942-4c55-4554-4845-524db87ad700';
const SCAN_TIME = 10_000;

interface WebBluetooth {
  getAvailability(): Promise<boolean>;
  requestDevice(options: { filters: { services: string[] }[] }): Promise<{ id: string; name?: string }>;
}

@Injectable({ providedIn: 'root' })
export class BluetoothService {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly promise = inject(PromiseService);
  private readonly web = (navigator as { bluetooth?: WebBluetooth }).bluetooth;

  /**
   * On a phone this is true without asking the device; whether Bluetooth is enabled shows only in
   * `scan`.
   */
  async isAvailable(): Promise<boolean> {
    return this.coreConfig.isNativeMobile() || ((await this.web?.getAvailability()) ?? false);
  }

  /** A phone lists all that answer within ten seconds; a browser lets the user choose one. */
  async getDevices(): Promise<BluetoothDevice[]> {
    return this.coreConfig.isNativeMobile() ? this.scan() : this.choose();
  }

  private async scan(): Promise<BluetoothDevice[]> {
    const { bluetooth } = nativeBridge();
    if ((await bluetooth.initialize()) !== 'enabled') return [];
    const devices: BluetoothDevice[] = [];
    // The callback goes on filling `devices` during the wait below, so the list is complete only
    // after the scan has stopped.
    await bluetooth.startScan(THERMOMETER_SERVICE, (device) => devices.push(device));
    await this.promise.wait(SCAN_TIME);
    await bluetooth.stopScan();
    return devices;
  }

  private async choose(): Promise<BluetoothDevice[]> {
    try {
      // Browsers open their chooser only after a user gesture such as a click, so don't put slow
      // work before this call.
      const device = await this.web?.requestDevice({ filters: [{ services: [THERMOMETER_SERVICE] }] });
      return device ? [{ name: device.name ?? '', address: device.id }] : [];
    } catch {
      // Closing the chooser without a choice rejects too, so it counts as no device found.
      return [];
    }
  }
}
