/** Shows a custom app on a real phone while head office builds it. */
import { Injectable, inject } from '@angular/core';
import { LiveMirror } from '@core/services/live-mirror';
import { LogService } from '@core/services/log.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { LIVE_APP } from '@helpers/own-apps';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { CustomApp } from '@models/custom-app.model';
import { firstValueFrom, share } from 'rxjs';
import type { AppTilesPreviewComponent } from './app-preview.component';

/** The parts of the app that are sent to the phone. */
export type LiveApp = Pick<CustomApp, 'title' | 'pages' | 'topPages' | 'modalPages'>;

@Injectable({ providedIn: 'root' })
export class LiveAppFlows {
  private readonly mirror = inject(LiveMirror);
  private readonly session = inject(SessionService);
  private readonly dialog = inject(DialogService);
  private readonly log = inject(LogService);

  async onShowAppCreatorLive(id: string): Promise<void> {
    const states = this.mirror.watch<LiveApp>(LIVE_APP, id).pipe(share());
    let modal: ZuxIonModal | null = null;
    const show = ({ pages = [], topPages = [], title }: LiveApp): void =>
      (modal?.componentInstance as AppTilesPreviewComponent | undefined)?.setPages(pages, topPages, title);
    const following = states.subscribe({
      next: (app) => {
        if (!app) return;
        // Steps that are tried on the phone find their pages there.
        this.session.customAppInCreator = app;
        show(app);
      },
      error: (error: unknown) => this.log.error('The app of the other device is not seen here.', error),
    });
    try {
      const app = await firstValueFrom(states);
      // The user may have scanned the photo of an old code.
      if (!app) return void (await this.dialog.alert('ERROR', 'APPPREVIEWCLOSED', 'rejected', 'danger'));
      const { AppTilesPreviewComponent: component } = await import('./app-preview.component');
      await this.dialog.whenFree();
      const data = {
        hideDevice: true,
        hideHeader: true,
        pages: app.pages ?? [],
        topPages: app.topPages ?? [],
        appTitle: app.title,
      };
      modal = await this.dialog.modalRaw({ component, data, cssClass: 'fullscreen' });
      await modal?.onDidPresent();
      // The app may have changed while the preview opened.
      show(this.session.customAppInCreator as LiveApp);
      await modal?.onDidDismiss();
    } finally {
      following.unsubscribe();
      this.session.customAppInCreator = null;
    }
  }
}
