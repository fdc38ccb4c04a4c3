/*
 * Fills a tile of the home page with a list of dashboards and opens the one that is chosen. The
 * base class brings the template, the `list` signal and the loading state; `init` sets what the
 * list shows, and a selected record arrives in `onSelected`.
 */
import { Component, inject } from '@angular/core';
import { DashboardService } from '@kpis/dashboard.service';
import { Dashboard } from '@models/dashboard.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { HomeGridWidgetBase, WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';

/** A tile with the dashboards that belong to the user or are shared with him. */
@Component({ selector: 'app-dashboards-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class DashboardsGridComponent extends HomeGridWidgetBase {
  private readonly dashboards = inject(DashboardService);

  override async init(): Promise<void> {
    // At most one of the two flags made from this is true; for any other edition both are false.
    const edition = this.coreConfig.getAppType();
    this.list.set({
      heading: 'DASHBOARDS',
      collectionName: 'dashboards',
      fields: Dashboard.getSimpleFields(),
      sorts: this.sorts,
      filters: this.dashboards.getDashboardFilters(edition === 'quelm', edition === 'zuvexa'),
      progressCss: 'energized',
    });
  }

  protected override async onSelected(dashboard: Dashboard): Promise<void> {
    this.setLoading(true);
    try {
      await this.utils.showDashboard({ dashboard, isDevice: this.isDevice });
    } finally {
      // The loading state also ends when opening fails; the error still reaches the caller.
      this.setLoading(false);
    }
  }
}
