import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { Persist } from '@core/platform/persist';
import { CoreConfigService } from '@core/services/core-config.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { LocalStorageService } from '@core/services/local-storage.service';
import { NetworkService } from '@core/services/network.service';
import { VersionService } from '@core/services/version.service';
import { isDarkTheme, setDarkTheme } from '@helpers/colors';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

/** "dev" is a version newer than the one in the store. */
export type UpdateState = 'uptodate' | 'notuptodate' | 'dev';

/** The answers of a store that knows no version of this app. */
const UNKNOWN = ['Platform not supported', 'notfound', 'localhost'];
const SAVING_BRIGHTNESS = 0.5;

/** Settings for this device, such as the theme and the brightness, and whether the client is up to date. */
@Injectable({ providedIn: 'root' })
export class DeviceFlows {
  private readonly utils = inject(UtilsService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly version = inject(VersionService);
  private readonly eventTracking = inject(EventTrackingService);
  private readonly localStorage = inject(LocalStorageService);
  /** The brightness before the screen was dimmed, from 0 to 1. */
  @Persist('screenBrightness', false, undefined, true) private screenBrightness!: number | null;

  toggleDarkTheme(): void {
    setDarkTheme(!isDarkTheme());
    this.utils.applyCustomUI();
    const isDark = isDarkTheme();
    this.eventTracking.trackEvent(isDark ? 'enableDarkTheme' : 'disableDarkTheme', { is_dark_theme: isDark });
    this.localStorage.setObject('dark-theme', isDark);
    this.utils.toggleDarkMode$.emit(isDark);
  }

  async toggleLowPowerMode(): Promise<void> {
    const isOn = !this.coreConfig.isLowPowerMode();
    this.eventTracking.trackEvent(isOn ? 'activateLowPowerMode' : 'desactivateLowPowerMode');
    this.coreConfig.setLowPowerMode(isOn);
    if (this.coreConfig.isNativeMobile()) await this.dimScreen(isOn).catch(() => undefined);
    await this.coreConfig.reload();
  }

  /** Compares the client with the newest version. Fails when that can't be read. */
  async isUserUpdated(): Promise<UpdateState> {
    if (this.network.isOffline()) return 'uptodate';
    const answer = (await firstValueFrom(this.version.getLatestVersion())) as { data?: string } | null;
    if (answer instanceof Error || answer instanceof HttpErrorResponse) throw answer;
    const published = answer?.data?.replace(/[\r\n]/g, '') || 'notfound';
    if (published === this.coreConfig.getAppVersion() || UNKNOWN.includes(published)) return 'uptodate';
    const isNumber = /^\d+(\.\d+)*$/.test(published);
    const isNewer = this.coreConfig.isNativeMobile() && isNumber && this.version.isCurrentVersionHigherThan(published);
    return isNewer ? 'dev' : 'notuptodate';
  }

  private async dimScreen(isSaving: boolean): Promise<void> {
    const { brightness } = nativeBridge();
    if (isSaving) this.screenBrightness = await brightness.read();
    const saved = this.screenBrightness ?? 0;
    await brightness.set(isSaving ? SAVING_BRIGHTNESS : saved > 0 && saved <= 1 ? saved : 1);
  }
}
