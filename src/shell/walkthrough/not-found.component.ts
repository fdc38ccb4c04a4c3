/*
 * Renders the page for an address that has no content: a header with the translated title above an
 * empty state and a short text. The way out depends on how the page is open. In a modal the header
 * is closable and its closed event calls closeModal(); otherwise a button calls goTo('') instead.
 * That state and both actions come from BasePage, so the class itself adds just its path.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import { RoutePath } from '@helpers/route-paths';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-truncate';
import { BasePage } from '../pages/base.page';
import { PageHeaderComponent } from '../pages/page-header.component';

/** Tells that there is nothing at an address, and leads back. */
@Component({
  selector: 'app-notfound',
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="isModal()" [closeIcon]="closeIcon()" (closed)="closeModal()">
      <zux-truncate>{{ 'NOTFOUND' | translate }}</zux-truncate>
    </app-page-header>
    <zux-ion-content class="page-body">
      <zux-empty-state type="goto"></zux-empty-state>
      <p>{{ 'NOTFOUNDTEXT' | translate }}</p>
      @if (!isModal()) {
        <zux-button color="app-color" (click)="goTo('')">{{ 'TOSTARTPAGE' | translate }}</zux-button>
      }
    </zux-ion-content>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    zux-ion-content {
      text-align: center;
    }
    zux-empty-state {
      margin-block: var(--spacing-48) var(--spacing-16);
    }
    p {
      margin: 0 auto var(--spacing-24);
      color: var(--ink-soft);
    }
  `,
})
export class AppNotFoundPageComponent extends BasePage {
  /**
   * The route in not-found.feature.ts uses the same constant, so both follow a change of the
   * address.
   */
  static readonly path = RoutePath.notfound;
}
