import { CUSTOM_ELEMENTS_SCHEMA, Component, afterNextRender, computed, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { ScrollVanishDirective } from '@core/ui/scroll-vanish.directive';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/people/zux-welcome-banner';
import { AppUpdateBannerComponent } from '@shell/account/app-update-banner.component';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { HomeWidgetComponent } from './home-widget.component';
import { HomePage } from './home.page';

@Component({
  selector: 'home-page',
  imports: [
    AppUpdateBannerComponent,
    CreateButtonComponent,
    HomeWidgetComponent,
    PageHeaderComponent,
    ScrollVanishDirective,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './home.mobile.html',
  styleUrl: './home.mobile.css',
})
export class HomePageComponent extends HomePage {
  /** Pages that show this one in a dialog can hide the banner about updates. */
  disableAppUpdateBanner = false;
  /** Only the first two widgets until the first one has its rows: the user does not see more of them anyway. */
  protected readonly atHand = computed(() => (this.hasFirstRows() ? this.widgets() : this.widgets().slice(0, 2)));
  /** Whether all lists are empty. Store managers see their empty lists all the same, because they add what is missing there. */
  protected readonly hasNothing = computed(() => {
    const places = this.places();
    const isFilled = this.hasFirstRows() && places.length === this.widgets().length;
    return (
      !this.isStoreManager &&
      isFilled &&
      places.some((place) => place.isEmpty()) &&
      places.every((place) => place.isEmpty() || !place.hasList())
    );
  });
  private readonly vanishing = viewChild(ScrollVanishDirective);

  constructor() {
    super();
    afterNextRender(() => void this.vanishing()?.init());
  }
}
