import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/figures/zux-healthscore';
import '@design-system/figures/zux-healthscore-dialog';
import '@design-system/foundation/components/zux-ion-scroll';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/info/zux-property-card';
import '@design-system/widgets/overlays/zux-empty-state';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { ProductBatchOverviewPageBase } from './my-store.page';
import { StoreInsights } from './store-insights';

/** On the web all parts are shown at once, without tabs. */
@Component({
  selector: 'my-store-page',
  host: { class: 'page web' },
  imports: [AppKpiComponent, FullscreenButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  providers: [StoreInsights],
  templateUrl: './my-store.web.html',
  styleUrl: './my-store.css',
})
export class MyStoreWebPageComponent extends ProductBatchOverviewPageBase {}
