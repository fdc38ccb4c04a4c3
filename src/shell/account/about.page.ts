/*
 * Shows an about page in a modal, with a header whose button closes it. The abstract base collects
 * the data and the concrete class adds the template, so another about page can reuse the base with
 * its own layout. Version and name are read once, at construction, while the logo arrives later
 * through a signal.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, Directive, inject, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { VersionService } from '@core/services/version.service';
import '@design-system/widgets/people/zux-about';
import '@design-system/widgets/zux-ion-content';
import { BasePage } from '../pages/base.page';
import { PageHeaderComponent } from '../pages/page-header.component';

@Directive()
export abstract class BaseAboutPage extends BasePage {
  protected readonly versionName = inject(VersionService).get(true);
  protected readonly appName = this.coreConfig.getAppDisplayName();
  /**
   * Empty until the logo has been fetched; setting the signal then updates the template.
   */
  protected readonly logo = signal('');

  override ngOnInit(): void {
    super.ngOnInit();
    // Not awaited, so the page appears without waiting for the logo.
    void this.utils.getAppLogo().then((logo) => this.logo.set(logo));
  }
}

/** Shows the client's name and version, and the device and server that it uses. */
@Component({
  selector: 'app-about-page',
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon()" (closed)="closeModal()">{{ 'ABOUT' | translate }}</app-page-header>
    <zux-ion-content class="page-body">
      <zux-about [logo]="logo()" [app]="appName" [version]="versionName"></zux-about>
    </zux-ion-content>
  `,
  styles: ':host { display: flex; flex-direction: column; height: 100% }',
})
export class AppAboutPageComponent extends BaseAboutPage {}
