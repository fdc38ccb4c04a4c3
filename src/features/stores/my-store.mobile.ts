/*
 * Gives the shared logic of the base class its mobile template and styles. The imports without
 * names are there for their side effect of registering custom elements, and the schema lets
 * Angular accept such tags in the template.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/figures/zux-healthscore';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/tabs/zux-segment';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@grid/toolbar/zux-entity-search-tags';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { ProductBatchOverviewPageBase } from './my-store.page';
import { StoreInsights } from './store-insights';
import { StoreInsightsComponent } from './store-insights.component';

/**
 * The base class injects `StoreInsights`, which is provided here so that its state lives and ends
 * with this page.
 */
@Component({
  selector: 'my-store-page',
  host: { class: 'page' },
  imports: [AppKpiComponent, PageHeaderComponent, StoreInsightsComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  providers: [StoreInsights],
  templateUrl: './my-store.mobile.html',
  styleUrl: './my-store.css',
})
export class MyStorePageComponent extends ProductBatchOverviewPageBase {
  /**
   * Same order as `productbatchTabs`, so an index means the same in both. The base class sets its
   * fields first, so the tabs exist here.
   */
  protected readonly segments = this.productbatchTabs.map(({ title: label }) => ({ label }));
}
