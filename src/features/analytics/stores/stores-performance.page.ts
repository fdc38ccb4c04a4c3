/** At the desktop: all stores with their figures, and the company's average for each figure. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, signal } from '@angular/core';
import { LocationsService } from '@core/services/locations/locations.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import { getLocationKpiChartDefinition } from '@kpis/definitions/store-charts';
import type { Location } from '@models/location.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';

/**
 * The selected tab decides which branch exists: the charts for 'performances', the grid for
 * anything else, also while no tab is selected. Switching therefore destroys one and builds the
 * other anew. The tab bar appears only with two or more tabs, and is disabled while the grid
 * reports that it is loading.
 */
@Component({
  selector: 'stores-performance-page',
  host: { class: 'page', style: '--page-edge: var(--spacing-24)' },
  imports: [AppGridComponent, AppKpiComponent, FullscreenButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="false">
      <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
      {{ 'LOCATIONS' | translate }}
      @if (tabs().length > 1) {
        <zux-tabs
          [tabs]="tabs()"
          [initialIndex]="selectedTabIndex()"
          [disabled]="isListLoading()"
          (tabSelected)="onTabSelected($event)"
        />
      }
    </app-page-header>
    <zux-ion-content class="page-body">
      @if (selectedTab()?.value === 'performances') {
        <div class="charts">
          @for (chart of charts; track chart._id) {
            <app-kpi [definition]="chart" [isFullHeight]="true" />
          } @empty {
            <p>{{ 'NOTHINGMEASURED' | translate }}</p>
          }
        </div>
      } @else {
        <app-grid [settings]="list" (selected)="onLocationSelect($event)" (loadingChanged)="isListLoading.set($event)" />
      }
    </zux-ion-content>
  `,
  styles: `
    .charts {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(26rem, 100%), 1fr));
      gap: var(--spacing-16);
    }
    app-kpi {
      height: 25rem;
    }
    p {
      color: var(--ink-soft);
    }
  `,
})
export class StoresPerformancePageComponent extends BasePage {
  protected override readonly tabsKeptAs = 'locations.selectedTabIndex';
  private readonly locations = inject(LocationsService);
  /**
   * Read once, when the page is created. The charts and the first columns of the list both come
   * from this array, so they show the same figures in the same order. Field initialisers run from
   * top to bottom, so this must stay below locations and above charts and list.
   */
  private readonly kpis = this.locations.visibleKpis(true);
  /**
   * One chart for each visible figure; without any, the template shows its text for an empty list.
   */
  protected readonly charts = this.kpis.map((kpi) => getLocationKpiChartDefinition(kpi));

  protected readonly isListLoading = signal(false);

  /**
   * Built once for each page instance, so the grid receives the same object on every change
   * detection. Values such as editable are fixed at that moment and do not follow a later change
   * of role. In firstFields a category 'a' becomes 'kpiData.a.value', placed between the title and
   * the last visit.
   */
  protected readonly list: GridSettings = {
    collectionName: 'locations',
    displayType: 'card-grid',
    displayTypes: ['card-grid', 'card-list', 'card-map'],
    gridStateId: 'webInsightsLocationsGrid',
    customViewsId: 'locations-grid',
    sorts: this.sorts,
    showSearch: true,
    showFilters: true,
    showGlobalActions: true,
    multiple: true,
    keepSelection: true,
    forceSelect: true,
    editable: this.isTaggable,
    taggable: this.isTaggable,
    disableEdit: true,
    allowDelete: false,
    isCollapsible: true,
    advancedFiltersFields: [
      ...this.locations.getLocationAdvancedFiltersFields(),
      { name: 'title', columnDefinition: { cellRenderer: 'storeRenderer', minWidth: 220 } },
      { name: 'type', columnDefinition: { hide: true } },
    ],
    // The figures come first in this list.
    firstFields: ['title', ...this.kpis.map(({ category }) => `kpiData.${category}.value`), 'lastVisit'],
    aggregateOptions: this.locations.getLocationAggregateOptions(),
    secondaryActions: [
      {
        actionType: 'visit',
        icon: 'visit',
        text: () => this.translate.get('CREATEVISIT'),
        // A function, unlike editable above, so the permission is read when the grid asks and not
        // when the page is created.
        isVisible: () => this.permissions.canCreateVisit,
        handler: ({ _id }: Location) => this.utils.showVisitUpsert(_id),
      },
    ],
  };

  /**
   * The list uses this in its initialiser although it stands further down. That works because a
   * getter lives on the prototype; a field declared here would still be undefined then.
   */
  private get isTaggable(): boolean {
    return this.authentication.isRoleEditor() || this.authentication.isRoleAdmin() || this.isAdmin;
  }

  override ngOnInit(): void {
    super.ngOnInit();
    const { canViewInsight, canViewHealthscore } = this.permissions;
    // Only the title is translated. The value stays fixed, because the template compares it with
    // 'performances'.
    const tab = (title: string, value: string) => ({ title: this.translate.get(title), value });
    // The list of stores is there for everyone; the charts need one of the two rights or an
    // administrator. Without them a single tab remains, and the template hides the bar.
    this.tabs.set([
      tab('LOCATIONPLURAL', 'locations'),
      ...(canViewInsight || canViewHealthscore || this.isAdmin ? [tab('PERFORMANCES', 'performances')] : []),
    ]);
    // Comes after the tabs are set, so that the selection starts from the finished set.
    this.initSelectedTab();
  }

  /** Opens a store. When several are chosen, they are to be tagged. */
  protected onLocationSelect(store: Location | Location[] | null): void {
    // Nothing opens for null or for an array, even one with a single store.
    if (store && !Array.isArray(store)) void this.utils.showLocationDetail(store, this.menuPageEl);
  }
}
