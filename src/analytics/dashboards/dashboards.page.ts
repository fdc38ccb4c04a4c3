/** All dashboards that the user may see. One opens on a page of its own. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, viewChild } from '@angular/core';
import type { AnyRecord } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { DashboardService } from '@kpis/dashboard.service';
import { Dashboard } from '@models/dashboard.model';
import { AppGridComponent } from '@shell/grid/app-grid.component';
import type { GridSettings } from '@shell/grid/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { IconButtonComponent } from '@shell/pages/icon-button.component';

@Component({
  selector: 'app-dashboards-page',
  imports: [AppGridComponent, FullscreenButtonComponent, IconButtonComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar [class.main]="isWeb" [centerTitle]="false">
        @if (isWeb) {
          <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
        } @else {
          <app-icon-button slot="start" icon="left" text="CLOSE" (click)="goBack()" />
        }
        {{ 'MYDASHBOARDS' | translate }}
        @if (canCreate) {
          <zux-button slot="end" color="app-color" [disabled]="isLoading()" (click)="onCreate()">
            <zux-icon slot="start" name="plus" size="small" />
            {{ 'NEWDASHBOARD' | translate }}
          </zux-button>
        }
      </zux-navbar>
    </zux-header>
    <zux-ion-content class="page-body" [forceOverscroll]="false">
      <app-grid [settings]="list()" (selected)="open($event)" />
      @if (isLoading()) {
        <zux-loader size="large" class="absolute" />
      }
    </zux-ion-content>
  `,
  styles: ':host { display: flex; flex-direction: column; height: 100%; background: var(--page) }',
})
export class DashboardsPageComponent extends BasePage {
  protected readonly isWeb = this.coreConfig.isWeb();
  /** Charts are added on the web only. */
  protected readonly canCreate = this.isWeb && this.permissions.canCreateDashboard;
  private readonly grid = viewChild(AppGridComponent);
  private readonly dashboards = inject(DashboardService);

  protected readonly list = computed((): GridSettings => {
    const edition = this.coreConfig.getAppType();
    return {
      ...{ collectionName: 'dashboards', entityType: 'dashboards', mainColumnHeader: 'DASHBOARDTITLE', showSearch: true },
      ...{ fields: Dashboard.getSimpleFields(), sorts: this.sorts, displayType: 'card-list' },
      filters: this.dashboards.getDashboardFilters(edition === 'quelm', edition === 'zuvexa'),
    };
  });

  override ngOnInit(): void {
    super.ngOnInit();
    // This page stays while another one shows a dashboard.
    this.addSubscription(this.utils.dashboardUpsert$, () => this.grid()?.refresh());
    this.addSubscription(this.utils.dashboardDeleted$, () => this.grid()?.refresh());
  }

  protected open({ _id }: AnyRecord): void {
    this.goTo(`dashboard/${_id}`);
  }

  protected async onCreate(): Promise<void> {
    const { DashboardActions } = await import('./dashboard-actions');
    this.setLoading(true);
    try {
      const created = await this.injector.get(DashboardActions).create(this.coreConfig.getAppType() === 'quelm');
      if (created) this.open(created);
    } catch (error) {
      void this.utils.showGenericError(error);
    }
    this.setLoading(false);
  }
}
