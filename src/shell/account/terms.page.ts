/*
 * Works out the terms as HTML and closes the page on request. The abstract base holds that logic,
 * while the component adds only the selector, template and styles.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, Directive, computed } from '@angular/core';
import { SafeHtmlPipe } from '@core/ui/safe-html.pipe';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/overlays/zux-mention-tag';
import '@design-system/widgets/zux-ion-content';
import { linkifyUrls } from '@helpers/markup';
import { BasePage } from '../pages/base.page';
import { PageHeaderComponent } from '../pages/page-header.component';

@Directive()
export abstract class BaseTermsPage extends BasePage {
  /** The tenant's own terms, else the usual ones. */
  protected readonly contentHTML = computed(() => {
    // The result is dropped on purpose: the read makes this computed depend on the version, so the
    // text is worked out again when that changes.
    this.translate.version();
    // An empty string counts as no terms of the tenant's own, so the translated text is used then
    // too.
    const terms = this.session.tenant?.['termsOfAcceptance'] || this.translate.get('TERMSANDCONDITIONCONTENT');
    return linkifyUrls(String(terms), true);
  });

  protected onClose(): void {
    void this.closeModal();
  }
}

/** Shows the terms that the user has accepted. */
@Component({
  selector: 'app-termsandconditions-page',
  imports: [PageHeaderComponent, SafeHtmlPipe, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './terms.page.html',
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    .fr-view {
      max-width: 42rem;
      margin: auto;
      line-height: 1.6;
      overflow-wrap: anywhere;
    }
  `,
})
export class AppTermsAndConditionsPageComponent extends BaseTermsPage {}
