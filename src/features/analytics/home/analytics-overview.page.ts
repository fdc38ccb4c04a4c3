/**
 * The home page with figures about the tenant: four series, each with its change since the period before, and below it the latest records.
 * Each series is shown as soon as it has loaded; one that fails does not affect the others.
 */
import { Directive, type Signal, computed, effect, inject, signal, untracked } from '@angular/core';
import type { HomePeriod } from '@contract/home.procedures';
import type { UsageReport } from '@contract/usage.procedures';
import type { ChartOptions } from '@design-system/charts/chart-options';
import { ChartService } from '@kpis/chart.service';
import { DashboardService } from '@kpis/dashboard.service';
import { FeatureDirectory } from '@shell/menus/feature-directory';
import { MenusService } from '@shell/menus/menus.service';
import { BasePage } from '@shell/pages/base.page';
import type { CustomApp } from '@models/custom-app.model';
import type { Filters } from '@models/filters';
import type { Tile } from '@models/tile.model';
import { type Observable, firstValueFrom } from 'rxjs';
import * as views from './home-series';

/** One series of the page, and how to load it. */
export interface HomeSeries {
  /** The name is also the key of the title. */
  name: 'ACTIVEUSERS' | 'OPERATIONALEXCELLENCE' | 'COLLABORATIVELEARNING' | 'EMPLOYEEENGAGEMENT';
  basedOnText: string;
  sort: Signal<HomePeriod>;
  /** Undefined until the figures have loaded. */
  view: Signal<views.SeriesView | undefined>;
  chart: Signal<ChartOptions | undefined>;
  hasFailed: Signal<boolean>;
  refresh(period?: HomePeriod): Promise<void>;
}

const MIXPANEL_PROJECT = '2128648';
const REPORTS = {
  OS: '11765508',
  Platform: '11765488',
  DarkTheme: '11765519',
  Version: '11764103',
  Language: '11765557',
  Tenant: '11765624',
  Country: '11765637',
  Device: '11829825',
};
const TOP_USERS = 3;
/** The choice of a period stands beside the legend. */
const PERIODS_WIDTH = 184;
/** In milliseconds: a quicker answer replaces the one before without a loader. */
const SLOW = 400;

@Directive()
export abstract class AnalyticsOverviewPageBase extends BasePage {
  protected readonly charts = inject(ChartService);
  protected readonly directory = inject(FeatureDirectory);
  private readonly dashboards = inject(DashboardService);
  private readonly menus = inject(MenusService);

  protected readonly isInit = signal(false);
  protected readonly usageCharts = signal<{ title: string; chartConfig: ChartOptions }[]>([]);
  /** Whether nobody has made anything yet that could be counted; undefined until that is known. */
  protected readonly isBeginning = signal<boolean | undefined>(undefined);
  /** The tiles of the tenant's own home, and the pages to which they may lead. */
  protected readonly tiles = signal<readonly Tile[]>([]);
  protected readonly pages = signal<readonly unknown[]>([]);
  private customTitle?: string;
  /** The page of the outside service with further charts. */
  protected readonly detailsPath = this.isAdmin ? 'ProductAnalyticsv2/Operate' : 'homepage_analytics/homepage_analytics';
  protected readonly getColorClass = views.getColorClass;
  protected readonly getIcon = views.getIcon;

  private readonly nameOf = (key: string): string => {
    const name = this.translate.get(key, { smart_count: 2 });
    return name.charAt(0).toUpperCase() + name.slice(1);
  };

  protected readonly activeUsers = this.seriesOf(
    'ACTIVEUSERS',
    (period) => this.dashboards.getHomeActiveUsersData(period),
    views.activeUsersView,
  );
  protected readonly operationalExcellence = this.seriesOf(
    'OPERATIONALEXCELLENCE',
    (period) => this.dashboards.getHomeOperationExcellenceData(period),
    views.operationalExcellenceView,
  );
  protected readonly collaborativeLearning = this.seriesOf(
    'COLLABORATIVELEARNING',
    (period) => this.dashboards.getHomeCollaborativeLearningData(period),
    views.collaborativeLearningView,
  );
  protected readonly employeeEngagement = this.seriesOf(
    'EMPLOYEEENGAGEMENT',
    (period) => this.dashboards.getHomeEmployeeEngagementData(period, TOP_USERS),
    views.employeeEngagementView,
  );
  /** The series that the user may see. */
  protected readonly series = signal<HomeSeries[]>([]);

  constructor() {
    super();
    let isFirst = true;
    effect(() => {
      // The titles of the tabs follow the language, and the tenant's own home may load later.
      this.translate.version();
      void this.session.customApps;
      if (!isFirst) untracked(() => this.initTabs());
      isFirst = false;
    });
  }

  override ngOnInit(): void {
    // When there are tiles, the tenant's own home is the first tab, and opens.
    if (this.lacksTiles) void this.restoreTiles().finally(() => this.initTabs());
    else this.initTabs();
    super.ngOnInit();
    void this.initAll();
  }

  protected override onNetworkChange(): void {
    super.onNetworkChange();
    if (!this.isOffline() && this.lacksTiles) void this.restoreTiles();
    if (!this.isOffline()) for (const series of this.series()) if (series.hasFailed()) void series.refresh();
  }

  /** After a start without a network, the session only knows that there is an app, and not its tiles. */
  private get lacksTiles(): boolean {
    return !this.session.hasWholeApps && this.session.customApps.length > 0;
  }

  private async restoreTiles(): Promise<void> {
    try {
      await this.utils.restoreCustomApps();
    } catch (error) {
      this.log.error("The tenant's own home does not come.", error);
    }
  }

  initTabs(): void {
    this.initCustomHome();
    const isMaker = this.authentication.isTenantZuvexa();
    const seesUsage = this.isAdmin && this.coreConfig.isLocalhost() && !isMaker;
    const tabs = [
      { title: this.customTitle ?? 'HOME2', value: 'customhome', isShown: this.tiles().length > 0 },
      { title: 'OVERVIEW2', value: 'overview', isShown: true },
      { title: 'DETAILS', value: 'details', isShown: !isMaker },
      { title: 'ANALYTICS', value: 'analytics', isShown: seesUsage },
    ];
    this.tabs.set(tabs.filter(({ isShown }) => isShown).map(({ title, value }) => ({ title: this.translate.get(title), value })));
    const shown = this.tabs().find(({ value }) => value === this.selectedTab()?.value);
    if (shown) this.selectTab(shown);
    else this.initSelectedTab();
  }

  /** Chooses the tiles of the tenant's own home. Those of the app that was changed last replace those of the tenant. */
  private initCustomHome(): void {
    const { tenant, customApps } = this.session;
    const [app] = (customApps as CustomApp[])
      .filter(({ isActive, pages }) => isActive && pages?.[0]?.tiles?.length)
      .sort((one, other) => Number(new Date(other._lmt ?? 0)) - Number(new Date(one._lmt ?? 0)));
    const ofTenant = (tenant?.['zuvexaPageTiles'] ?? []) as Tile[];
    // A home needs more than links: on the phone, these are below "More".
    const home = ofTenant.some(({ type }) => type !== 'url') ? ofTenant : [];
    this.tiles.set(app?.pages?.[0]?.tiles ?? home);
    this.customTitle = app?.title;
    this.pages.set(this.menus.getPages());
  }

  async initAll(): Promise<void> {
    const { authentication } = this;
    const canSeeUsers = !authentication.isTenantZuvexa();
    const shown: [HomeSeries, boolean][] = [
      [this.activeUsers, true],
      [this.operationalExcellence, authentication.hasAccessToTolvarin()],
      [this.collaborativeLearning, authentication.hasAccessToQuelm()],
      [this.employeeEngagement, authentication.hasRoles(['newsfeeduser', 'newscreator'])],
    ];
    this.series.set(shown.flatMap(([series, isShown]) => (canSeeUsers && isShown ? [series] : [])));
    void this.lookForBeginning();
    this.isInit.set(true);
    await Promise.all(this.series().map((series) => series.refresh()));
  }

  private async lookForBeginning(): Promise<void> {
    const isAsked = this.authentication.hasRoles(['admin', 'clientadmin']) && !this.authentication.isTenantZuvexa();
    const hasRecord = async (collectionName: string, filters?: Filters): Promise<boolean> => {
      const asked = { collectionName, filters, limit: 1, fields: ['_id'], include: [], noCount: true as const };
      return (await firstValueFrom(this.broker.getAll(asked))).length > 0;
    };
    const hasBegun = async () => (await hasRecord('missiondescriptions', views.ONLY_CAMPAIGNS)) || hasRecord('plans');
    if (isAsked) this.isBeginning.set(!(await hasBegun().catch(() => true)));
    else this.isBeginning.set(false);
  }

  /** Charts of how the client is used, loaded one after the other. A report that fails is left out. */
  async refreshMixpanel(): Promise<void> {
    this.setLoading(true);
    this.usageCharts.set([]);
    for (const [name, id] of Object.entries(REPORTS)) {
      try {
        const report = await firstValueFrom(this.track.getMixpanelData(MIXPANEL_PROJECT, id));
        this.usageCharts.update((charts) => [...charts, this.getMixpanelChartConfig(report, name)]);
      } catch (error) {
        this.log.error(`The report ${name} does not come.`, error);
      }
    }
    this.setLoading(false);
  }

  getMixpanelChartConfig({ series }: UsageReport, name: string): { title: string; chartConfig: ChartOptions } {
    const data = Object.entries(series['All people - Total'] ?? {}).map(([key, { value }]) => ({ name: key, y: value }));
    const chartConfig: ChartOptions = {
      chart: { type: 'pie', height: 300 },
      colors: this.charts.palette0,
      legend: { enabled: true },
      series: [{ name, data, colorByPoint: true }],
      tooltip: { formatter: ({ name: part, percentage = 0 }) => `${part}: ${percentage.toFixed(1)}%` },
    };
    return { title: this.translate.get(`MIXPANEL${name.toUpperCase()}`), chartConfig };
  }

  private seriesOf<Answer>(
    name: HomeSeries['name'],
    ask: (period: HomePeriod) => Observable<Answer>,
    toView: (answer: Answer, period: HomePeriod, nameOf: (key: string) => string) => views.SeriesView,
  ): HomeSeries {
    const sort = signal<HomePeriod>('30days');
    const hasFailed = signal(false);
    const answered = signal<{ answer: Answer; period: HomePeriod } | undefined>(undefined);
    const view = computed(() => {
      this.translate.version();
      const given = answered();
      return given && toView(given.answer, given.period, this.nameOf);
    });
    const chart = computed(() => {
      const shown = view();
      const config = shown && this.charts.getChartConfig({ ...shown.look, title: this.nameOf(name) }, shown.rows);
      return config && { ...config, legend: { ...config.legend, right: PERIODS_WIDTH } };
    });
    const refresh = async (period = sort()): Promise<void> => {
      // Hides the figures of the former period when the answer is slow: they must not stand under the name of the new one.
      const clear = (): void => void (answered()?.period !== period && sort() === period && answered.set(undefined));
      const late = setTimeout(clear, SLOW);
      sort.set(period);
      hasFailed.set(false);
      try {
        const answer = await firstValueFrom(ask(period));
        // The user may have chosen another period meanwhile.
        if (sort() === period) answered.set({ answer, period });
      } catch (error) {
        this.log.error(`The series ${name} does not come.`, error);
        clear();
        if (sort() === period) hasFailed.set(true);
      }
      clearTimeout(late);
    };
    return { name, basedOnText: `${name}BASEDON`, sort, view, chart, hasFailed, refresh };
  }
}
