/** Shows managers on the phone how their stores are doing, which of them stand out, and when each was visited last. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal, viewChildren } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { LocationsService } from '@core/services/locations/locations.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { titleOfChoice } from '@design-system/foundation/fields/choices';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import { DashboardService } from '@kpis/dashboard.service';
import { getLocationKpiChartDefinition } from '@kpis/definitions/store-charts';
import { Dashboard } from '@models/dashboard.model';
import { oneOf } from '@models/filters';
import { campaignTypesOf } from '@models/form-definition/campaign-types';
import type { Location } from '@models/location.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage, type PageTab } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { StoreRankings } from '../stores/store-rankings';

/** A list with the three best or weakest stores. The link below it opens all of them. */
const FEW: GridSettings = {
  isFramed: true,
  pageSize: 3,
  framedPageSize: 3,
  hideIfEmpty: true,
  hideTotal: true,
  preventHeadingClick: true,
  showSearch: false,
  showSeeAll: false,
  progressCss: 'black',
};

/**
 * Phone page whose tabs depend on what the user may see. The figures come from `visibleKpis`, the
 * dashboards and campaigns from computed list settings that are undefined without the right, and
 * the visits are open to everyone who gets here. `ngOnInit` turns these into tabs.
 */
@Component({
  selector: 'manager-insights-page',
  host: { class: 'page' },
  imports: [AppGridComponent, AppKpiComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './manager-insights.page.html',
  styleUrl: './manager-insights.page.css',
})
export class ManagerInsightsPageComponent extends BasePage {
  protected override readonly tabsKeptAs = 'managerinsights.selectedTabIndex';
  private readonly rankings = inject(StoreRankings);
  private readonly dashboards = inject(DashboardService);
  /**
   * Read once, when the page is created. `charts`, `kpiTabs` and the first tab build on this same
   * array, so it has to stand above them: field initialisers run from top to bottom.
   */
  private readonly kpis = inject(LocationsService).visibleKpis(true);
  private readonly cards = viewChildren(AppKpiComponent);
  private readonly lists = viewChildren(AppGridComponent);

  /**
   * One chart per figure, in the order of `kpiTabs`, so the same index means the same figure in
   * both.
   */
  protected readonly charts = this.kpis.map((kpi) => getLocationKpiChartDefinition(kpi));
  /**
   * Each figure gets two lists, the best stores first (`true`) and then the weakest (`false`).
   * `FEW` is spread after the ranking, so its page size of 3 and its hidden search win over what
   * the ranking sets. A figure without a title shows its category instead.
   */
  protected readonly kpiTabs = computed(() => {
    // The result is not used. Reading it makes this computed depend on the language, so that the
    // headings are fetched again when it changes.
    this.translate.version();
    return this.kpis.map(({ category, title }) => ({
      category,
      title: titleOfChoice(title || category, true),
      lists: [
        { ...this.rankings.rankingOf(category, true), ...FEW, heading: this.translate.get('ZUVEXAHIGH') },
        { ...this.rankings.rankingOf(category, false), ...FEW, heading: this.translate.get('ZUVEXALOW') },
      ],
    }));
  });

  /** Figures that no store has; their lists are hidden. */
  protected readonly withoutValues = signal<ReadonlySet<string>>(new Set());

  /**
   * Undefined when the user has neither the permission nor the role of an admin. `ngOnInit` relies
   * on that to decide whether there is a tab for dashboards.
   */
  protected readonly dashboardList = computed((): GridSettings | undefined => {
    const edition = this.coreConfig.getAppType();
    if (!this.permissions.canViewDashboard && !this.isAdmin) return undefined;
    return {
      ...this.framed('DASHBOARDS', 'energized'),
      collectionName: 'dashboards',
      fields: Dashboard.getSimpleFields(),
      filters: this.dashboards.getDashboardFilters(edition === 'quelm', edition === 'zuvexa'),
      sorts: [{ colId: '_lmt', sort: 'desc' }],
    };
  });

  /**
   * Here the permission alone decides; unlike with the dashboards, being an admin is not enough.
   * The list is limited to the campaign types that belong to the type of the app.
   */
  protected readonly campaignList = computed((): GridSettings | undefined => {
    if (!this.permissions.canViewCampaigns) return undefined;
    const types = campaignTypesOf(this.coreConfig.getAppType());
    return {
      ...this.framed('CAMPAIGNS', 'royal'),
      collectionName: 'missiondescriptions',
      emptyState: 'campaign',
      filters: [[oneOf('type', types)]],
      sorts: [{ colId: '_lmt', sort: 'desc' }],
    };
  });

  /**
   * A plain object and not a computed one: nothing here reads a signal directly, and the empty
   * state is given as a key instead of a translated text. It needs `rankings`, which is injected
   * further up.
   */
  protected readonly visitList: GridSettings = {
    ...this.rankings.lastVisits(),
    showSearch: true,
    hideTags: true,
    disableLoadingAnimation: true,
    emptyState: 'locations',
    emptyStateDescription: 'NOVISITS',
  };
  protected readonly hasNoVisits = signal(false);

  /**
   * The tabs are worked out once, so rights that change later do not add or remove one.
   */
  override ngOnInit(): void {
    super.ngOnInit();
    const tab = (title: string, value: string): PageTab => ({ title: this.translate.get(title), value });
    // Visits come last and without a condition, so there is at least one tab. Dashboards and
    // campaigns share the tab `kpi`: a user without figures who may see only campaigns gets `kpi`
    // and `visits`.
    this.tabs.set([
      ...(this.kpis.length ? [tab('PERFORMANCE', 'performance')] : []),
      ...(this.dashboardList() || this.campaignList() ? [tab('DASHBOARDS', 'kpi')] : []),
      tab('VISITS', 'visits'),
    ]);
    // Has to follow `tabs.set`, since a tab can only be selected among those that exist.
    this.initSelectedTab();
  }

  /** Loads only what is shown. */
  protected async onMultiplePullToRefresh(refresher: { complete(): unknown }): Promise<void> {
    // The view queries hold only the lists and cards that are rendered at this moment.
    // `allSettled` waits for all of them even if one fails; with `Promise.all`, one rejected
    // refresh would skip the next line and leave the refresher spinning.
    await Promise.allSettled([...this.lists().map((list) => list.refresh()), ...this.cards().map((card) => card.refresh(true))]);
    await refresher.complete();
  }

  /**
   * The entry belongs to the category and not to one list, so the latest report for a category
   * decides. A figure that gets values after a refresh is taken out again.
   */
  protected onEmptyRanking(category: string, isEmpty: boolean): void {
    this.withoutValues.update((former) => {
      // A copy, because a signal compares by identity: changing the former set and returning it
      // would not update the view.
      const categories = new Set(former);
      if (isEmpty) categories.add(category);
      else categories.delete(category);
      return categories;
    });
  }

  /** Opens all stores, in the same order as in the short list. */
  protected onViewAllKpi({ category, title }: { category: string; title: string }, descending: boolean): void {
    // The flag is the one given to `rankingOf`: true for the best stores first, false for the
    // weakest.
    void this.rankings.showKpiLocationLeaderboard(category, title, descending);
  }

  protected onLocationSelect(store: Location): void {
    void this.utils.showLocationDetail(store);
  }

  protected onDashboardSelect(dashboard: Dashboard): void {
    void this.utils.showDashboard({ dashboard });
  }

  /**
   * Campaigns open through the same method as dashboards; the key of the argument tells the two
   * apart.
   */
  protected onCampaignSelect(campaign: EntityBase): void {
    void this.utils.showDashboard({ campaign });
  }

  protected onVisitSelect({ _id }: EntityBase): void {
    void this.rankings.showVisitList(_id);
  }

  /**
   * The part that the lists of dashboards and campaigns have in common. Both callers spread it
   * first, so their own settings win. It reads the language version on their behalf, which is why
   * they need not do so themselves.
   */
  private framed(heading: string, progressCss: string): GridSettings {
    this.translate.version();
    return { heading: this.translate.get(heading), progressCss, isFramed: true, showSearch: true, displayType: 'card-list' };
  }
}
