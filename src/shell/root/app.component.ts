/*
 * Renders the root element of the client and, in its constructor, prepares the renderer and the
 * component runtime before the template that needs them is drawn.
 */
import { Component, RendererFactory2, inject } from '@angular/core';
import { outliveTranslation } from '@core/platform/translated-page';
import { CoreConfigService } from '@core/services/core-config.service';
import { AppRootComponent } from './app-root.component';

/** The outermost component: tells the design system where it runs before anything is drawn. */
@Component({
  selector: 'app',
  imports: [AppRootComponent],
  template: '<app-root loadingScreenClass="app-color" [attr.tabindex]="tabIndex" />',
})
export class AppComponent {
  protected readonly tabIndex: number;

  constructor() {
    outliveTranslation(inject(RendererFactory2));
    const coreConfig = inject(CoreConfigService);
    coreConfig.registerComponentRuntime();
    // Gives 1 on iOS inside the native app and -1 everywhere else, so iOS in a browser gets -1
    // too.
    this.tabIndex = coreConfig.isNativeMobile() && coreConfig.isIOS() ? 1 : -1;
  }
}
