/*
 * Shows a header whose title follows the address, above an empty state and two fixed texts. The
 * route hands over its URL segments as a signal, the menus service turns the joined path into a
 * title, and the template reads the result as `heading()`.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { MenusService } from '../menus/menus.service';
import { BasePage } from '../pages/base.page';

/** Stands in the place of a page that is still to come, during the development. */
@Component({
  selector: 'app-coming-page',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar class="main" [centerTitle]="false">{{ heading() }}</zux-navbar>
    </zux-header>
    <zux-ion-content class="page-body">
      <zux-empty-state type="page"></zux-empty-state>
      <h2>{{ 'NOTYETTITLE' | translate }}</h2>
      <p>{{ 'NOTYETTEXT' | translate }}</p>
    </zux-ion-content>
  `,
  styles: `
    zux-ion-content {
      text-align: center;
    }
    zux-empty-state {
      margin-block: var(--spacing-48) var(--spacing-16);
    }
    h2 {
      margin: 0 0 var(--spacing-08);
      font-size: var(--font-size-18);
      font-weight: var(--font-weight-900);
    }
    p {
      max-width: 28rem;
      margin: auto;
      color: var(--ink-soft);
      text-wrap: balance;
    }
  `,
})
export class ComingPageComponent extends BasePage {
  private readonly menus = inject(MenusService);
  /**
   * The empty list gives the signal a value before the route has emitted, so `join` below can run
   * at once.
   */
  private readonly segments = toSignal(this.route.url, { initialValue: [] });
  /**
   * The answer of `version()` is dropped: the call is there so that the title is worked out again
   * when it changes. The segments "questions" and "wiki" are looked up as "questions/wiki",
   * without a leading slash.
   */
  protected readonly heading = computed(() => {
    this.translate.version();
    return this.menus.getPageTitle(this.segments().join('/'));
  });
}
