/** What the device tells the client while it runs: the back button, and its coming to the front and leaving it. */
import { Injectable, Injector, inject } from '@angular/core';
import { NavigationEnd, NavigationSkipped, Router } from '@angular/router';
import { nativeBridge } from '@core/platform/native-bridge';
import { CoreConfigService } from '@core/services/core-config.service';
import type { UsageEventName } from '@core/services/event-tracking.service';
import { PlatformService } from '@core/services/platform.service';
import { lazyDialog } from '@core/ui/lazy-dialog';
import { filter } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

@Injectable({ providedIn: 'root' })
export class DeviceEvents {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly platform = inject(PlatformService);
  private readonly dialog = lazyDialog();
  private readonly utils = inject(UtilsService);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);

  start(): void {
    document.addEventListener('backbutton', (event) => void this.onBackButton(event));
    document.addEventListener('resume', () => {
      this.utils.resume$.emit(true);
      this.platform.onReadyOrResume();
      void this.report('generalOpenApp');
    });
    document.addEventListener('pause', () => {
      this.utils.pause$.emit(true);
      void this.report('generalLeaveApp');
    });
    this.platform.onReadyOrResume();
    this.disableBackButton();
    // The client has a setting of its own for large texts.
    if (this.coreConfig.isNativeMobile()) void nativeBridge().textZoom.usePreferred(false);
  }

  /**
   * Gives every page a second entry in the browser's history, so that the way back stays on the page; pages go back by
   * `goBack` of `BasePage`.
   */
  disableBackButton(): void {
    const addEntry = (): void => {
      if (!(history.state as { isSecond?: boolean } | null)?.isSecond)
        history.pushState({ ...history.state, isSecond: true }, '');
    };
    // The router tells of a way back that stays as one that it skipped.
    this.router.events
      .pipe(filter((event) => event instanceof NavigationEnd || event instanceof NavigationSkipped))
      .subscribe(addEntry);
  }

  /** Closes what was opened last. Pages hear of it before. */
  private async onBackButton(event: Event): Promise<void> {
    event.stopImmediatePropagation();
    event.preventDefault();
    this.utils.backButton$.emit(event);
    const dialog = await this.dialog();
    if ((await dialog.actionsheetGetOpened()).size) return dialog.actionsheetDismissLatest();
    if ((await dialog.modalGetOpened()).size) return dialog.modalDismissLatest();
    if (this.coreConfig.isAndroid()) await nativeBridge().app.minimise();
  }
  private async report(event: UsageEventName): Promise<void> {
    const { EventTrackingService } = await import('@core/services/event-tracking.service');
    this.injector.get(EventTrackingService).trackEvent(event);
  }
}
