/** Shows the pages that explain the client to new users. */
import { Injectable, inject } from '@angular/core';
import { Persist } from '@core/platform/persist';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';

/** The pictures of the walkthrough for each edition; some clients have animations instead. */
const SLIDES = {
  quelm: ['learning', 'learning-skills', 'learning-questions'],
  tolvarin: ['todo', 'feed', 'chat', 'geolocation', 'notification'],
  zuvexa: ['todo', 'chat', 'feed', 'learning', 'notification'],
};

@Injectable({ providedIn: 'root' })
export class WalkthroughFlows {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly session = inject(SessionService);
  private readonly dialog = inject(DialogService);
  /** The ids of users who have seen it on this device. */
  @Persist('walkthrough.seen', false, undefined, true) private seenBy!: string[] | null;

  async showWalkthrough(): Promise<DismissDetail | null> {
    const edition = this.coreConfig.getAppType();
    const { AppWalkthroughPageComponent: component } = await import('../walkthrough/walkthrough.component');
    const entries = (SLIDES[edition] ?? []).map((picture, at) => ({
      [edition === 'zuvexa' ? 'lottie' : 'image']: picture,
      title: this.translate.get(`${edition.toUpperCase()}_WK_TITLE_${at + 1}`),
      subtitle: this.translate.get(`${edition.toUpperCase()}_WK_SUBTITLE_${at + 1}`),
    }));
    return this.dialog.modal({
      component,
      data: { entries, title: 'WALKTHROUGH1', closeIcon: this.coreConfig.isWeb() ? 'close' : 'left' },
      cssClass: 'fullscreen',
      ...modalAnimations('X', true),
    });
  }

  /** Shows the walkthrough once for each user. */
  async showFirstWalkthrough(): Promise<void> {
    const { userId, token } = this.session;
    // An administrator who acts as the user is not new.
    if (!userId || this.session.decodeToken(token).impersonator || this.seenBy?.includes(userId)) return;
    if (await this.showWalkthrough()) this.seenBy = [...(this.seenBy ?? []), userId];
  }
}
