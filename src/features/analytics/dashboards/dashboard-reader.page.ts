/** A dashboard as its readers see it: the tabs, and the charts of one of them, which may be filtered and printed. */
import { Directive, computed, effect, inject, model, output, signal, untracked, viewChildren } from '@angular/core';
import { ActivityService } from '@core/services/activity.service';
import { Latest } from '@design-system/foundation/helpers/async';
import { type DateRangeValue, dateRangeToFilter } from '@design-system/foundation/helpers/date-filters';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { translateStoredText } from '@design-system/foundation/helpers/text';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import { ChartService } from '@kpis/chart.service';
import type { Dashboard, DashboardTab } from '@models/dashboard.model';
import type { MissionDescription } from '@models/mission-description.model';
import { BasePage } from '@shell/pages/base.page';
import { firstValueFrom } from 'rxjs';
import { type PageHeading, type Period, campaignMode } from './campaign-mode';
import { type DashboardFilter, filteredTab, unheededBy } from './filters';
import { placesOf, stacked } from './places';

@Directive()
export abstract class DashboardReaderPage extends BasePage {
  // Given by whoever opens the page; else the address names the dashboard.
  readonly selectedDashboard = signal<Dashboard | undefined>(undefined);
  readonly dashboardId = model<string>();
  /** With its form. Its own dashboard is shown, to be read only. */
  readonly selectedCampaign = model<MissionDescription>();
  /** The time that all charts of the campaign cover; without it each covers what suits it. */
  readonly currentDatesRange = model<Period | null>();
  /** It does not exist, or not for this user. */
  readonly missed = output<void>();

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly hasFailed = signal(false);
  protected readonly canEdit = signal(false);
  protected readonly areFiltersShown = signal(false);
  protected readonly isCampaign = computed(() => Boolean(this.selectedCampaign()));
  protected readonly headings = signal<readonly PageHeading[]>([]);
  /** What did not load, perhaps for want of a network. */
  private missing?: string;
  private readonly reading = new Latest();
  protected readonly cards = viewChildren(AppKpiComponent);
  protected readonly charts = inject(ChartService);
  protected readonly activities = inject(ActivityService);

  protected readonly title = computed(() => translateStoredText(this.selectedDashboard()?.title ?? ''));
  protected readonly items = computed(() => this.selectedDashboard()?.tabs?.[this.selectedTabIndex()]?.items ?? []);
  protected readonly places = computed(() => {
    const places = placesOf(this.items());
    return this.isWeb ? places : stacked(places);
  });
  protected readonly filter = computed(() => this.selectedDashboard()?.filters?.[this.selectedTabIndex()] ?? {});
  /** A filter that says what the charts are about anyway changes none of them, nor does one that none of them heeds. */
  protected readonly hasFilter = computed(() => {
    const conditions = Object.values(this.filter()).filter((value) => !isEmptyValue(value)).length;
    return this.items().some(({ unfiltered }, at) => unfiltered && this.unheeded()[at].length < conditions);
  });

  /** Of each chart, what leaves its figures as they are. The time of a campaign's page is written into all that have a form. */
  protected readonly unheeded = computed(() => {
    const [filter, period] = [this.filter(), dateRangeToFilter(this.currentDatesRange() as DateRangeValue | null)];
    return this.items().map((item) => {
      const isOfPage = period && !item.definition.kpiFormValues;
      return unheededBy(item, isOfPage ? { dates: period, ...filter } : filter);
    });
  });

  constructor() {
    super();
    effect(() => {
      const [campaign, period] = [this.selectedCampaign(), this.currentDatesRange()];
      // Charts are named in the reader's language.
      this.translate.version();
      if (campaign) untracked(() => this.initFromCampaign(campaign, period));
    });
  }

  override ngOnInit(): void {
    super.ngOnInit();
    if (this.isCampaign()) return;
    const id = this.dashboardId();
    if (this.selectedDashboard()) this.initAll();
    else if (id) void this.loadDashboardById(id);
    else
      this.addSubscription(this.route.params, ({ id: named }) => {
        if (typeof named !== 'string') return;
        if (named !== this.selectedDashboard()?._id) return void this.loadDashboardById(named);
        // Back at the one that is still there, before another one has come.
        this.reading.drop();
        this.setLoading(false);
      });
  }

  private initFromCampaign(campaign: MissionDescription, period?: Period | null): void {
    const { dashboard, headings } = campaignMode(campaign, period);
    this.selectedDashboard.set(dashboard);
    this.headings.set(headings);
    this.initAll();
  }

  protected override onNetworkChange(): void {
    super.onNetworkChange();
    if (!this.isOffline() && this.missing) void this.loadDashboardById(this.missing);
  }

  /** What comes late for another address is dropped. */
  protected async loadDashboardById(id: string): Promise<void> {
    const isLatest = this.reading.start();
    this.setLoading(true);
    this.hasFailed.set(false);
    this.missing = undefined;
    try {
      const dashboard = await firstValueFrom(this.broker.getById<Dashboard>('dashboards', id));
      if (!isLatest()) return;
      if (!dashboard) {
        this.missed.emit();
        throw new Error(`There is no dashboard ${id}`);
      }
      this.selectedDashboard.set(dashboard);
      this.initAll();
    } catch (error) {
      if (!isLatest()) return;
      this.log.error('A dashboard does not load.', error);
      // The one before would stand there under the address of this one.
      this.selectedDashboard.set(undefined);
      this.canEdit.set(false);
      this.showTabs();
      this.missing = id;
      this.hasFailed.set(true);
    }
    this.setLoading(false);
  }

  /** Another dashboard is shown from now on. */
  protected initAll(): void {
    this.showTabs();
    const { _id } = this.selectedDashboard() ?? {};
    if (!_id) return;
    const view = { actionType: 'view', entityName: 'dashboards', entityRef: _id } as const;
    firstValueFrom(this.activities.performEntityAction(view)).catch((error: unknown) => this.log.error('A view is lost.', error));
  }

  protected showTabs(index = this.selectedTabIndex()): void {
    const tabs = (this.selectedDashboard()?.tabs ?? []).map(({ title = '' }, at) => ({
      title: translateStoredText(this.translate.get(title)),
      value: `tab${at}`,
    }));
    this.tabs.set(tabs);
    this.selectTab(tabs[Math.min(index, tabs.length - 1)]);
  }

  /** Charts out of sight are read anew when they come into it. */
  protected async onRefreshAll(force = false): Promise<void> {
    const ids = this.items().flatMap(({ definition }) => definition._id ?? []);
    if (force) await Promise.all(ids.map((id) => this.charts.clearChartCache(id)));
    await Promise.all(this.cards().map((card) => card.refresh()));
  }

  protected async onDashboardPullToRefresh(refresher: { complete(): unknown }): Promise<void> {
    await this.onPullToRefresh({ refresh: () => this.onRefreshAll(true) }, refresher);
  }

  /** At the desktop they stand above the charts. */
  protected async onEditAllCharts(): Promise<void> {
    if (this.isWeb) return this.areFiltersShown.update((are) => !are);
    const chosen = await (await this.editor()).chooseFilter(this.filter(), this.draft.length > 1, this.isCampaign());
    if (chosen) this.applyFilter(chosen.filter, chosen.allTabs);
  }

  protected onChartFiltersClear(): void {
    this.applyFilter({}, false);
  }

  protected applyFilter(filter: DashboardFilter, allTabs: boolean): void {
    const isMeant = (index: number): boolean => allTabs || index === this.selectedTabIndex();
    const { filters = [] } = this.selectedDashboard() ?? {};
    this.selectedDashboard.update(
      (dashboard) =>
        dashboard && { ...dashboard, filters: this.draft.map((_, at) => (isMeant(at) ? filter : (filters[at] ?? {}))) },
    );
    this.change(this.draft.map((tab, index) => (isMeant(index) ? filteredTab(tab, filter) : tab)));
  }

  protected async onPdfExport(): Promise<void> {
    const { DashboardPdf } = await import('./dashboard-pdf');
    await this.busy(() => this.injector.get(DashboardPdf).export(this.title(), this.draft, this.selectedTabIndex()));
  }

  /** Readers may arrange what they see; nothing of it is stored. */
  protected change(tabs: DashboardTab[]): void {
    this.selectedDashboard.update((dashboard) => dashboard && { ...dashboard, tabs });
  }

  protected get draft(): DashboardTab[] {
    return this.selectedDashboard()?.tabs ?? [];
  }

  /** Its forms come when somebody needs them. */
  protected async editor() {
    const { ChartEditor } = await import('./chart-editor');
    return this.injector.get(ChartEditor);
  }
}
