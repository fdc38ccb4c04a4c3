import { CUSTOM_ELEMENTS_SCHEMA, Component, ViewEncapsulation, inject, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import '@design-system/widgets/zux-banner';
import { UtilsService } from '../utils/utils.service';

/**
 * Banners about present limits of the client, such as a missing network, about work that is not yet sent, and about somebody who
 * acts as the user.
 */
@Component({
  selector: 'app-frame-banners',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (isImpersonating) {
      <zux-banner
        class="energized"
        icon="group"
        [text]="'ACTINGAS' | translate: people"
        [footerBtnText]="isOffline() ? '' : 'ENDIMPERSONATE'"
        footerBtnFill="solid"
        (bannerButtonClicked)="utils.impersonateEnd()"
      ></zux-banner>
      <div class="above-modals" [attr.data-text]="'ACTINGAS' | translate: people"></div>
    }
    @let waiting = { smart_count: waitingCount() };
    @if (isOffline()) {
      <zux-banner
        class="danger"
        icon="offline"
        heading="OFFLINEBANNER"
        [text]="(waitingCount() ? 'WAITINGOFFLINE' : 'KEPTOFFLINE') | translate: waiting"
      ></zux-banner>
    } @else if (waitingCount()) {
      <zux-banner
        class="light-orange"
        icon="upload"
        [text]="'WAITINGONLINE' | translate: waiting"
        footerBtnText="SENDNOW"
        footerBtnFill="solid"
        (bannerButtonClicked)="send()"
      ></zux-banner>
    }
    @if (isLowPowerMode()) {
      <zux-banner class="energized" icon="low-power" text="LOWPOWERBANNER"></zux-banner>
    }
  `,
  encapsulation: ViewEncapsulation.None,
  styles: `
    app-frame-banners {
      display: block;
    }
    app-frame-banners > .above-modals {
      display: none;
    }
    /* Modals over the whole screen cover the banners, so a line above them says who acts as whom. */
    zux-app:has(> .above-page > zux-ion-modal:is(.fullscreen, :not(.web))) app-frame-banners > .above-modals {
      position: fixed;
      inset: 0 0 auto;
      z-index: 1000;
      display: block;
      padding-inline: var(--spacing-16);
      overflow: hidden;
      color: var(--ink);
      background: color-mix(in srgb, var(--energized) 20%, var(--surface));
      font-size: var(--font-size-12);
      line-height: 1.75rem;
      text-align: center;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    app-frame-banners > .above-modals::before {
      content: attr(data-text);
    }
    menu-page:has(> * > app-frame-banners > .above-modals) ~ .above-page > zux-ion-modal:is(.fullscreen, :not(.web)) {
      inset-block-start: 1.75rem;
    }
  `,
})
export class FrameBannersComponent {
  readonly isOffline = input(false);
  readonly isLowPowerMode = input(false);
  /** Records that are not yet sent. */
  readonly waitingCount = input(0);

  protected readonly utils = inject(UtilsService);
  private readonly session = inject(SessionService);
  protected readonly isImpersonating = inject(AuthenticationService).isImpersonating();
  /** Who acts as whom. */
  protected readonly people = {
    person: this.session.decodeToken(this.session.token).impersonatorName ?? '',
    user: userDisplayName(this.session.user),
  };

  protected send(): void {
    void this.utils.uploadDatabase();
  }
}
