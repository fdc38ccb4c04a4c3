/*
 * Turns three inputs from the parent and the state of the session into a stack of banners. Being
 * offline wins over waiting work, while the other banners appear independently. Some banners have
 * a twin of the class `above-modals`, hidden until a modal covers the screen, which takes its text
 * from `data-text`. The styles have no encapsulation, because their selectors start at `zux-app`,
 * outside this template.
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ElementRef,
  ViewEncapsulation,
  effect,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { goesOn } from '@core/data/offline/unsent-changes';
import { RealtimeService } from '@core/services/realtime.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { userDisplayName } from '@helpers/text';
import '@design-system/widgets/zux-banner';
import { OutdatedBannerComponent } from '../account/outdated-banner.component';
import { UtilsService } from '../utils/utils.service';

/**
 * Banners about present limits of the client, such as a missing network, about work that is not yet sent, about a page that is too old
 * for the server, and about somebody who acts as the user.
 */
@Component({
  selector: 'app-frame-banners',
  imports: [OutdatedBannerComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (waitingCount() && !isOffline() && goesOn()) {
      <div class="above-modals" [attr.data-text]="goesOn()"></div>
    }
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
    <app-outdated-banner />
    @if (isOutdated()) {
      @let text = ('WEBOUTOFDATE' | translate) + ': ' + ('WEBRELOAD' | translate);
      <button
        #reload
        class="above-modals"
        [attr.aria-label]="text"
        [attr.data-text]="text"
        (click)="authentication.renewClient()"
      ></button>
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
        [text]="('WAITINGONLINE' | translate: waiting) + ' ' + goesOn()"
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
    .above-modals {
      display: none;
    }
    /* Modals over the whole screen cover the banners, so a line above them says the most important. */
    zux-app:has(> .above-page > zux-ion-modal:is(.fullscreen, :not(.web))) .above-modals {
      position: fixed;
      inset: 0 0 auto;
      z-index: 1000;
      display: block;
      inline-size: 100%;
      padding-inline: var(--spacing-16);
      overflow: hidden;
      border: 0;
      color: var(--ink);
      background: color-mix(in srgb, var(--energized) 20%, var(--surface));
      font-size: var(--font-size-12);
      line-height: 1.75rem;
      text-align: center;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    .above-modals::before {
      content: attr(data-text);
    }
    zux-app:has(.above-modals) > .above-page > zux-ion-modal:is(.fullscreen, :not(.web)) {
      inset-block-start: 1.75rem;
    }
  `,
})
export class FrameBannersComponent {
  /**
   * Decides which of two banners speaks of waiting work. With 3 records waiting, offline gives
   * WAITINGOFFLINE without a button, online gives WAITINGONLINE with SENDNOW. With 0 records,
   * offline gives KEPTOFFLINE and online gives none. It also empties the button text that would
   * end the impersonation.
   */
  readonly isOffline = input(false);
  readonly isLowPowerMode = input(false);
  /** Records that are not yet sent. */
  readonly waitingCount = input(0);

  /**
   * A template reaches only members of its class, so the imported function is repeated here. An
   * empty answer hides the line above modals, but not the banner for waiting work.
   */
  protected readonly goesOn = goesOn;
  protected readonly utils = inject(UtilsService);
  /**
   * Has to stay above `people`, whose initializer already reads the token and the user from it.
   */
  private readonly session = inject(SessionService);
  protected readonly authentication = inject(AuthenticationService);
  /**
   * Called once, during construction: the banner neither appears nor goes while this component
   * lives. `people` is fixed in the same way.
   */
  protected readonly isImpersonating = this.authentication.isImpersonating();
  /**
   * Kept uncalled, so that the template calls it and follows later changes.
   */
  protected readonly isOutdated = inject(RealtimeService).isOutdated;
  /** Who acts as whom. */
  protected readonly people = {
    person: this.session.decodeToken(this.session.token).impersonatorName ?? '',
    user: userDisplayName(this.session.user),
  };

  private readonly reload = viewChild<ElementRef<HTMLElement>>('reload');

  constructor() {
    // Nothing in the frame can be pressed while a modal is open.
    effect(() => {
      const button = this.reload()?.nativeElement;
      // `append` moves the existing element, so its click handler and bindings keep working. It
      // must stay within `zux-app`, or the style that shows it above a modal would no longer
      // match. Without a `zux-app` it remains where it is.
      if (button) document.querySelector('zux-app')?.append(button);
    });
  }

  protected send(): void {
    // The result is not awaited. The banner goes when the parent passes a `waitingCount` of 0, not
    // when this call ends.
    void this.utils.uploadDatabase();
  }
}
