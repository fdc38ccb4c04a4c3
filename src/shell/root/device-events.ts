/** Events of the device: the back button, and opening and leaving the app. */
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
    // The client has its own setting for large texts, so the system's is not used.
    if (this.coreConfig.isNativeMobile()) void nativeBridge().textZoom.usePreferred(false);
  }

  /**
   * Gives every page a second entry in the browser's history, so that the browser's way back stays on the page. Pages go
   * back with `goBack` of `BasePage`.
   */
  disableBackButton(): void {
    const addEntry = (): void => {
      if (!(history.state as { isSecond?: boolean } | null)?.isSecond)
        history.pushState({ ...history.state, isSecond: true }, '');
    };
    // Going back to the same page is reported as a skipped navigation.
    this.router.events
      .pipe(filter((event) => event instanceof NavigationEnd || event instanceof NavigationSkipped))
      .subscribe(addEntry);
  }

  /** Closes what was opened last. Pages are told before. */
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
