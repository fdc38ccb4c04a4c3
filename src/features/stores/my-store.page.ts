/** The figures of the user's own store: its health score, its charts, and how many products were checked for their dates. */
import { Directive, computed, inject, signal, viewChild, viewChildren } from '@angular/core';
import { ProductBatchesService, type ProductBatchTodayActivity } from '@core/services/products/product-batches.service';
import { prepareHealthscoreData } from '@design-system/figures/healthscore-settings';
import type { HealthscoreSettings } from '@design-system/figures/healthscore-settings';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { Location } from '@models/location.model';
import { BasePage, type PageTab, type TabChange } from '@shell/pages/base.page';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom } from 'rxjs';
import { showHealthscoreDialog } from './health-score-dialog';
import { StoreInsights } from './store-insights';
import { StoreInsightsComponent } from './store-insights.component';

const LOOK = { card: { scoreFontSize: 'font-size-24', textBeforeLine: true, extraClasses: 'tile' }, isDetailed: true };

/**
 * Holds the state and loading of the page, while a subclass supplies the template and must provide
 * `StoreInsights`. The decorator is needed because Angular features such as view queries and
 * lifecycle hooks are used in a class that is no component itself.
 */
@Directive()
export abstract class ProductBatchOverviewPageBase extends BasePage {
  protected override readonly tabsKeptAs = 'mystore.selectedTabIndex';
  protected readonly insights = inject(StoreInsights);
  private readonly productBatches = inject(ProductBatchesService);
  private readonly figures = viewChild(StoreInsightsComponent);
  private readonly cards = viewChildren(AppKpiComponent);

  /**
   * Starts with what the session knows of the store, so there is something to show until
   * `readStore` puts the full record in its place.
   */
  protected readonly store = signal<Location | undefined>(this.session.user?.location as Location | undefined);
  protected readonly isInit = signal(false);
  protected readonly hasStore = Boolean(this.session.user?.locationRef);
  /**
   * Guards the tab, the loading and the check for missing data alike: the permission alone is not
   * enough without a store.
   */
  protected readonly hasProductBatchKpis = this.permissions.canViewProductBatchKpis && this.hasStore;

  /**
   * Reading `version()` makes this signal depend on the translations, so the texts prepared here
   * are made again when these change. Without a first entry in the scores there are no settings.
   */
  protected readonly score = computed((): HealthscoreSettings | undefined => {
    this.translate.version();
    const [entry] = this.insights.scores() ?? [];
    return entry && prepareHealthscoreData(entry, entry.evolution, LOOK);
  });

  // Checks of product dates

  protected readonly productbatchTabs: PageTab[] = [
    { title: 'TODAYSACTIVITY', value: 'today' },
    { title: 'OVERVIEW2', value: 'overview' },
  ];
  protected readonly productbatchSelectedTab = signal(this.productbatchTabs[0]);
  protected readonly productbatchTodayActivity = signal<Partial<ProductBatchTodayActivity> | undefined>(undefined);
  protected readonly today = computed(() => prepareProductBatchData(this.productbatchTodayActivity() ?? {}));
  /** The user chooses aisles by their names. */
  protected readonly productbatchTags = computed(() => [
    ...new Set((this.productbatchTodayActivity()?.aisles ?? []).map(({ title }) => title ?? '')),
  ]);
  /**
   * Names of aisles, not ids. An empty list means that no aisle was chosen, which counts as all
   * aisles.
   */
  protected readonly productbatchSelectedTags = signal<string[]>([]);
  protected readonly productBatchUseRatio = signal(false);
  protected readonly productbatchCharts = signal<ChartDefinition[]>([]);

  override ngOnInit(): void {
    super.ngOnInit();
    void this.initAll();
    this.whenOutdated(['productbatch', 'productbatchdailydata'], () => this.initProductBatch());
  }

  /** Loads what could not be loaded offline. */
  protected override onNetworkChange(): void {
    super.onNetworkChange();
    // A score of null counts as missing here, but undefined does not. The check of `isInit` below
    // keeps a network change from starting a second load while the first one is still running.
    const isIncomplete = this.insights.scores() === null || (this.hasProductBatchKpis && !this.productbatchTodayActivity());
    if (this.isInit() && !this.isOffline() && isIncomplete) void this.initAll();
  }

  /**
   * On the phone the present tab is enough. On the web the cards are refreshed as well, because
   * `initAll` leaves chart definitions that already exist untouched.
   */
  protected override onBack({ isOld }: Back): void {
    if (!isOld) return;
    // The web shows all parts below each other.
    if (!this.coreConfig.isWeb()) void this.onMultiplePullToRefresh();
    else
      void Promise.allSettled([
        this.initAll(),
        this.insights.initCharts(true),
        ...this.cards().map((card) => card.refresh(true)),
      ]);
  }

  /**
   * The parts load side by side, and `allSettled` lets the page open even if one of them fails.
   * The tabs come afterwards, since they depend on which figures were found. Without a store there
   * is nothing to load, and the page is ready at once.
   */
  private async initAll(): Promise<void> {
    const id = this.session.user?.locationRef;
    const loading = id
      ? [this.insights.load(this.store() ?? { _id: id }), this.readStore(id), this.initProductBatch()]
      : [Promise.resolve()];
    await Promise.allSettled(loading);
    if (this.isDestroyed) return;
    this.initTabs();
    this.isInit.set(true);
  }

  /** The user's record only contains a part of his store. */
  private async readStore(id: string): Promise<void> {
    const store = await firstValueFrom(this.broker.getById<Location>('locations', id));
    if (!store) return;
    this.store.set(store);
    // `insights.load` was started with the partial record or just the id, so the full record is
    // handed on once it is there.
    this.insights.setStore(store);
  }

  /**
   * Can run again after a reload, when figures may have appeared or gone. The selection comes
   * last, because it needs the new tabs.
   */
  private initTabs(): void {
    const { insights } = this;
    const tab = (title: string, value: string): PageTab => ({ title: this.translate.get(title), value });
    const hasFigures = insights.properties().length > 0 || insights.charts().length > 0;
    this.tabs.set([
      ...(this.hasStore && insights.canViewScore ? [tab('OVERVIEW', 'overview')] : []),
      ...(hasFigures ? [tab('PERFORMANCE', 'performance')] : []),
      ...(this.hasProductBatchKpis ? [tab('MYPRODUCTBATCHESSHORT', 'productbatch')] : []),
    ]);
    this.initSelectedTab();
  }

  protected onTab(event: TabChange): void {
    const { nextIndex } = event.detail;
    if (this.tabs()[nextIndex]?.value === 'performance') this.insights.readAhead();
    this.onTabSelected(event);
  }

  /** Shows the QR code with which customers can read what is checked in the store. */
  protected onShowCode(): void {
    const store = this.store();
    if (store) void this.utils.showHistoryCode(store, 'location');
  }

  /** Loads only the present tab again. */
  async onMultiplePullToRefresh(refresher?: { complete(): unknown }): Promise<void> {
    // The entries are functions, so nothing is loaded before one is picked. An unknown or missing
    // tab picks none, and the refresher is still completed, as it is after a load that rejects.
    const load = {
      overview: () => this.insights.initHealthScore(),
      performance: () => this.figures()?.refresh(),
      productbatch: () => Promise.all([this.initProductBatch(), ...this.cards().map((card) => card.refresh(true))]),
    }[this.selectedTab()?.value ?? ''];
    await Promise.allSettled([load?.()]);
    await refresher?.complete();
  }

  protected onShowHealthScoreEvolutionDialog(): void {
    void showHealthscoreDialog(this.insights.evolutions());
  }

  /**
   * The charts are made before the activity is awaited, so they do not wait for it, and a later
   * reload keeps the existing definitions. If reading fails, the former activity stays and the
   * promise still resolves, so callers need not handle the error.
   */
  protected async initProductBatch(): Promise<void> {
    if (!this.hasProductBatchKpis) return;
    if (!this.productbatchCharts().length) this.initProductBatchCharts();
    try {
      const isMarkdownFixed = this.store()?.disableMarkdownDragging === true;
      const { locationRef } = this.session.user ?? {};
      this.productbatchTodayActivity.set(
        await this.productBatches.getProductBatchAisleTodayActivity(isMarkdownFixed, locationRef),
      );
    } catch (error) {
      this.log.error('What is due on the shelves today cannot be read.', error);
    }
  }

  /**
   * Turns the chosen names into ids. Aisles that share a name are all included, as the user cannot
   * tell them apart. With no choice the ids are undefined, not a list of every aisle.
   */
  protected initProductBatchCharts(): void {
    const chosen = this.productbatchSelectedTags();
    const aisles = this.productbatchTodayActivity()?.aisles ?? [];
    const aisleIds = chosen.length ? aisles.filter(({ title = '' }) => chosen.includes(title)).map(({ _id }) => _id) : undefined;
    this.productbatchCharts.set(this.chartsOf(aisleIds));
  }

  protected onProductbatchTab(index: number): void {
    this.productbatchSelectedTab.set(this.productbatchTabs[index]);
  }

  /**
   * Choosing the present mode again would rebuild the charts for nothing.
   */
  protected onProductBatchToggleRatio(useRatio: boolean): void {
    if (useRatio === this.productBatchUseRatio()) return;
    this.productBatchUseRatio.set(useRatio);
    this.initProductBatchCharts();
  }

  protected onProductBatchTagSelected(tags: string[]): void {
    this.productbatchSelectedTags.set(tags);
    this.initProductBatchCharts();
  }

  protected onShowProductbatchTodayDetails(): void {
    void this.utils.showKpiDetail({ definition: this.productBatches.getProductBatchDailyKpi('all') });
  }

  /** Shows the same chart for each chosen aisle, or for all aisles if none is chosen. */
  protected onShowProductbatchOverviewDetails(index: number): void {
    const chosen = this.productbatchSelectedTags();
    const aisles = (this.productbatchTodayActivity()?.aisles ?? []).filter(
      ({ title = '' }) => !chosen.length || chosen.includes(title),
    );
    // The heading of the modal already names the chart, so each copy carries the name of its aisle
    // instead.
    const charts = aisles.map(({ _id, title }) => ({ ...this.chartsOf([_id])[index], title }));
    void this.utils.showKpisModal(charts, this.productbatchCharts()[index].title);
  }

  /**
   * The order is fixed: callers pick a chart by its index, and just the second one uses the global
   * total. Store S1 with aisles A1 and A2 and no ratio gives the first chart the id
   * `batches-0-S1-false-A1-A2`, so another choice of aisles or mode gets a different id.
   */
  private chartsOf(aisleIds?: string[]): ChartDefinition[] {
    const useRatio = this.productBatchUseRatio();
    return ['PRODUCTBATCHCOMPLETIONRATE', 'PRODUCTBATCHACTIVITYTRACKING'].map((title, at) => ({
      ...this.productBatches.getProductBatchTemporalChartDefinition({ title, aisleIds, useRatio, useGlobalTotal: at === 1 }),
      // The id under which the data are kept for offline use.
      _id: ['batches', at, this.session.user?.locationRef, useRatio, ...(aisleIds ?? [])].join('-'),
    }));
  }
}

/** How many of the products that are due today were checked, in the whole store and in each aisle. */
function prepareProductBatchData(activity: Partial<ProductBatchTodayActivity>) {
  // Before the activity is loaded, `progress` is undefined and there is no overview, whereas a
  // progress of 0 is shown. An aisle with 3 of 12 products treated gets a score of 25, the title
  // `3` and a maximum of 12.
  const { aisles = [], progress, total, treated, withdrawal, markdown, outOfStock } = activity;
  return {
    overview:
      progress === undefined
        ? undefined
        : {
            globalScore: progress,
            subScore: `${treated}/${total}`,
            subScoreTitleTK: 'SCANNED',
            flipScoreDisplay: true,
            globalScoreUnit: 'percentage',
            subTitleColor: 'text-color',
          },
    numbers: [
      { title: 'withdrawal', value: withdrawal, colorClass: 'danger' },
      { title: 'markdown', value: markdown, colorClass: 'warning' },
      { title: 'outofstock', value: outOfStock, colorClass: 'black' },
    ],
    cards: aisles.map((aisle) => ({
      // Without products that are due there is no score, instead of a bad one.
      score: aisle.total ? (100 * aisle.treated) / aisle.total : null,
      maxScore: aisle.total,
      scoreUnit: 'percentage',
      scoreTitle: String(aisle.treated),
      title: aisle.title,
      titleFontSize: 'medium',
      allowNAProgressValue: true,
      showScoreInTitle: true,
      textBeforeLine: true,
      extraClasses: 'tile',
    })),
  };
}
