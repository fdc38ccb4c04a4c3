/*
 * Shows walkthrough entries, in a modal on the web and as a full page elsewhere. The abstract base
 * class holds the state in signals and loads the logo, and the concrete page adds the template
 * that reads them. Skipping and finishing both end in close(), which hands over to closeModal() of
 * BasePage.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, Directive, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/overlays/zux-modal';
import '@design-system/widgets/slides/zux-walkthrough';
import type { WalkthroughEntry } from '@design-system/widgets/slides/zux-walkthrough';
import '@design-system/widgets/zux-ion-content';
import { BasePage } from '../pages/base.page';

/**
 * Angular needs a decorator on a base class with lifecycle hooks; this one has no template, so
 * subclasses bring their own.
 */
@Directive()
export abstract class BaseWalkthroughPage extends BasePage {
  readonly entries = signal<WalkthroughEntry[]>([]);
  /** The key of the title. */
  readonly title = signal('');
  /**
   * Bound in the full-page layout alone; the modal does not pass it on.
   */
  readonly activeEntry = signal(0);
  protected readonly logo = signal('');

  override ngOnInit(): void {
    super.ngOnInit();
    // Not awaited, so the page shows at once with an empty logo and the signal updates it later.
    void this.setLogo();
    this.utils.applyCustomUI();
  }

  protected async setLogo(): Promise<void> {
    this.logo.set(await this.utils.getAppLogoCollapsed());
  }

  protected close(): void {
    void this.closeModal();
  }
}

/** Explains the client to new users. */
@Component({
  selector: 'app-walkthrough',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (coreConfig.isWeb()) {
      <zux-modal [heading]="title() | translate" (closed)="closeModal()">
        <zux-walkthrough [entries]="entries()" [logo]="logo()" (skip)="close()" (finish)="close()"></zux-walkthrough>
      </zux-modal>
    } @else {
      <zux-ion-content class="bg-light-to-dark" [scrollEnabled]="false">
        <zux-walkthrough
          [activeEntry]="activeEntry()"
          [entries]="entries()"
          [logo]="logo()"
          (skip)="close()"
          (finish)="close()"
        ></zux-walkthrough>
      </zux-ion-content>
    }
  `,
  styles: `
    :host {
      display: block;
      width: 100%;
      height: 100%;
    }
    zux-ion-content {
      padding-top: var(--safe-area-inset-top);
    }
  `,
})
export class AppWalkthroughPageComponent extends BaseWalkthroughPage {}
