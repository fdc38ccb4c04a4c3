/** A dashboard for its readers: the tabs, and the charts of one of them, which can be filtered and printed. */
import { Directive, computed, effect, inject, model, output, signal, untracked, viewChildren } from '@angular/core';
import { isFailedRequest } from '@core/data/failures';
import { ActivityService } from '@core/services/activity.service';
import { Latest } from '@helpers/async';
import { type DateRangeValue, dateRangeToFilter } from '@helpers/date-filters';
import { newObjectId } from '@helpers/ids';
import { isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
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
  // Inputs. Without these two, the address names the dashboard.
  readonly selectedDashboard = signal<Dashboard | undefined>(undefined);
  readonly dashboardId = model<string>();
  /** A campaign with its form. Its own dashboard is shown, which can only be read. */
  readonly selectedCampaign = model<MissionDescription>();
  /** The period that all charts of the campaign cover; without it, each chart has its own. */
  readonly currentDatesRange = model<Period | null>();
  /** The dashboard does not exist, or this user may not see it. */
  readonly missed = output<void>();

  protected readonly isWeb = this.coreConfig.isWeb();
  /** The text that is shown in place of a dashboard that is not there, or could not be read. */
  protected readonly problem = signal<string | undefined>(undefined);
  protected readonly canEdit = signal(false);
  protected readonly areFiltersShown = signal(false);
  protected readonly isCampaign = computed(() => Boolean(this.selectedCampaign()));
  protected readonly headings = signal<readonly PageHeading[]>([]);
  /** The id of a dashboard that could not be loaded, for instance without a network. */
  protected missing = '';
  /** The campaign whose charts are shown. */
  private charted?: string;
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
  /** Whether the filter changes anything: it may say what the charts are about anyway, or have conditions that none of them can follow. */
  protected readonly hasFilter = computed(() => {
    const conditions = Object.values(this.filter()).filter((value) => !isEmptyValue(value)).length;
    return this.items().some(({ unfiltered }, at) => unfiltered && this.unheeded()[at].length < conditions);
  });

  /**
   * For each chart, the conditions of the filter that do not change its figures. A campaign's period holds for all charts that have a form.
   */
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
      // The names of the charts follow the reader's language.
      this.translate.language();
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
        // The user has come back to the dashboard that is still shown, before another one has loaded.
        this.reading.drop();
        this.setLoading(false);
      });
  }

  private initFromCampaign(campaign: MissionDescription, period?: Period | null): void {
    const { dashboard, headings } = campaignMode(campaign, period);
    // The campaign is read again now and then, and its reader keeps his filter.
    const filter = campaign._id === this.charted ? this.filter() : {};
    this.charted = campaign._id;
    this.selectedDashboard.set(dashboard);
    this.headings.set(headings);
    this.initAll();
    if (!isEmptyValue(filter)) this.applyFilter(filter, true);
  }

  protected override onNetworkChange(): void {
    super.onNetworkChange();
    if (!this.isOffline() && this.missing) void this.loadDashboardById(this.missing);
  }

  /** Loads a dashboard. When the user has gone to another one meanwhile, the answer is dropped. */
  protected async loadDashboardById(id: string): Promise<void> {
    const isLatest = this.reading.start();
    this.setLoading(true);
    this.problem.set(undefined);
    this.missing = '';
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
      // Otherwise the former dashboard would be shown under the address of this one.
      this.selectedDashboard.set(undefined);
      this.canEdit.set(false);
      this.showTabs();
      this.missing = id;
      this.problem.set(isFailedRequest(error) ? 'ERROR' : 'DASHBOARDNOTFOUND');
    }
    this.setLoading(false);
  }

  /** Shows the dashboard that was set. */
  protected initAll(): void {
    this.showTabs();
    const { _id } = this.selectedDashboard() ?? {};
    if (!_id) return;
    const view = { actionType: 'view', entityName: 'dashboards', entityRef: _id } as const;
    firstValueFrom(this.activities.performEntityAction(view)).catch((error: unknown) => this.log.error('A view is lost.', error));
  }

  protected showTabs(index = this.selectedTabIndex()): void {
    // Charts of older dashboards may lack the ids by which they are placed and deleted.
    for (const { definition } of this.selectedDashboard()?.tabs?.flatMap(({ items }) => items ?? []) ?? [])
      definition._id ??= newObjectId();
    const tabs = (this.selectedDashboard()?.tabs ?? []).map(({ title = '' }, at) => ({
      title: translateStoredText(this.translate.get(title)),
      value: `tab${at}`,
    }));
    this.tabs.set(tabs);
    this.selectTab(tabs[Math.min(index, tabs.length - 1)]);
  }

  /** Reads the charts again. Those out of sight are read when they come into view. */
  protected async onRefreshAll(force = false): Promise<void> {
    if (force) for (const { definition } of this.items()) this.charts.expire(definition._id ?? '');
    await Promise.all(this.cards().map((card) => card.refresh()));
  }

  protected async onDashboardPullToRefresh(refresher: { complete(): unknown }): Promise<void> {
    await this.onPullToRefresh({ refresh: () => this.onRefreshAll(true) }, refresher);
  }

  /** Opens the filter. At the desktop it is shown above the charts. */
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
    this.change(this.draft.map((tab, index) => (isMeant(index) ? filteredTab(tab, filter, filters[index]) : tab)));
  }

  protected async onPdfExport(): Promise<void> {
    const { DashboardPdf } = await import('./dashboard-pdf');
    await this.busy(() => this.injector.get(DashboardPdf).export(this.title(), this.draft, this.selectedTabIndex()));
  }

  /** Readers may arrange the charts for themselves; nothing of that is stored. */
  protected change(tabs: DashboardTab[]): void {
    this.selectedDashboard.update((dashboard) => dashboard && { ...dashboard, tabs });
  }

  protected get draft(): DashboardTab[] {
    return this.selectedDashboard()?.tabs ?? [];
  }

  /** The forms of the editor are loaded only when somebody needs them. */
  protected async editor() {
    const { ChartEditor } = await import('./chart-editor');
    return this.injector.get(ChartEditor);
  }
}
