/*
 * Shows an invitation with a button that closes it and one that starts the download. When
 * forceTransition is set, the close button is invisible, the later button is missing, and
 * closeModal does nothing. The close button is hidden rather than removed, so it still fills the
 * first grid row and the section stays in the second. The download button goes through closeModal
 * before it calls transitionFunction, which comes from the opener.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/widgets/slides/zux-lottie';
import { BasePage } from '../pages/base.page';

/** Invites people to change to the new app. A tenant may make the change compulsory. */
@Component({
  selector: 'app-transition-page',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  host: { class: 'transparent' },
  template: `
    <button
      class="close"
      [style.visibility]="forceTransition ? 'hidden' : null"
      [attr.aria-label]="'CLOSE' | translate"
      (click)="closeModal()"
    >
      <zux-icon name="close" color="light" size="large"></zux-icon>
    </button>
    <section>
      <zux-lottie type="transition" [autoplay]="true"></zux-lottie>
      <h2>{{ (forceTransition ? 'APPTRANSITIONTITLE2' : 'APPTRANSITIONTITLE1') | translate }}</h2>
      <p>{{ (forceTransition ? 'APPTRANSITIONMESSAGE2' : 'APPTRANSITIONMESSAGE1') | translate }}</p>
      <p>
        {{ 'THANKYOU' | translate }}
        <br />
        {{ 'THEZUVEXATEAM' | translate }}
      </p>
      <footer>
        @if (!forceTransition) {
          <zux-button size="large" color="light" fill="solid" (click)="closeModal()">{{ 'ZUVEXALATER' | translate }}</zux-button>
        }
        <zux-button size="large" color="app-color" (click)="doAppTransition()">{{ 'DOWNLOAD' | translate }}</zux-button>
      </footer>
    </section>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-rows: auto 1fr;
      height: 100%;
      padding: env(safe-area-inset-top) var(--spacing-16) env(safe-area-inset-bottom);
    }
    .close {
      all: unset;
      justify-self: start;
      padding: var(--spacing-16) 0;
      cursor: pointer;
    }
    section {
      place-self: center;
      max-width: 25rem;
      padding: var(--spacing-24);
      border-radius: var(--border-radius-16);
      background: var(--surface);
      color: var(--ink);
      text-align: center;
    }
    zux-lottie {
      display: block;
      height: 10rem;
    }
    footer {
      display: flex;
      justify-content: center;
      gap: var(--spacing-16);
      padding-top: var(--spacing-16);
      border-top: var(--border-width-01) solid var(--line);
    }
  `,
})
export class AppTransitionPageComponent extends BasePage {
  // Set by the code that opens the page.
  forceTransition = false;
  /**
   * Also set by the opener; AppTransitionService passes a function that opens the new app's link.
   * Without it the download button only tries to close the page.
   */
  transitionFunction?: () => unknown;

  override async closeModal(): Promise<void> {
    // A compulsory invitation stays open, yet the promise still resolves, so doAppTransition can
    // go on after it.
    if (!this.forceTransition) await super.closeModal();
  }

  protected async doAppTransition(): Promise<void> {
    // An optional invitation is gone before the link opens. A compulsory one remains, so the user
    // finds it again on return.
    await this.closeModal();
    this.transitionFunction?.();
  }
}
