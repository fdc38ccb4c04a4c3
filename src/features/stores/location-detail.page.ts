/** The page of a store: its missions, contacts, notes and address. The name is shown at once, the other parts are loaded one by one. */
import { NgComponentOutlet } from '@angular/common';
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type Type,
  computed,
  effect,
  inject,
  signal,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { CustomModelsService } from '@core/services/custom-models.service';
import { orWithoutNetwork } from '@core/data/failures';
import { LocationsService } from '@core/services/locations/locations.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { titleOfChoice } from '@design-system/foundation/fields/choices';
import { formatFigure, formatNumber, unitOfChange } from '@helpers/format';
import { getAtPath, isDeepEqual, isEmptyValue } from '@helpers/objects';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/overlays/zux-location-heading';
import '@design-system/widgets/overlays/zux-location-map';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import type { FormSlide } from '@models/form-definition/definition';
import type { Location } from '@models/location.model';
import { BasePage, type PageTab } from '@shell/pages/base.page';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import type { HomeGridWidgetBase } from '@shell/pages/home-grid-widget';
import type { Back } from '@shell/pages/standing-pages';
import { FEATURES } from '@shell/utils/feature';
import '@design-system/foundation/components/zux-icon-button';
import { LiveListComponent } from '@shell/pages/live-list.component';
import { firstValueFrom } from 'rxjs';
import { aboutStore } from './about-store';
import { StoreInsights } from './store-insights';
import { StoreInsightsComponent } from './store-insights.component';
import { type StoreSection, StoreSections } from './store-sections';

interface StoreTab extends PageTab {
  notif?: boolean;
  /** Which page of a dataset the tab shows, if it shows one. */
  extra?: { index: number };
}

type Store = Location & { hasAvailableMissions?: boolean };

/** Fields that lists calculate. They are kept when the record itself is loaded. */
const OF_LISTS = ['distance', 'lastVisit', 'countVisits', 'availableMissions', 'hasAvailableMissions'] as const;

@Component({
  selector: 'location-detail-page',
  host: { class: 'page' },
  imports: [
    NgComponentOutlet,
    AppFormDynamicComponent,
    CreateButtonComponent,
    LiveListComponent,
    StoreInsightsComponent,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  providers: [StoreInsights],
  templateUrl: './location-detail.page.html',
  styleUrl: './location-detail.page.css',
})
export class LocationDetailPageComponent extends BasePage {
  // Inputs
  readonly store = signal<Store | undefined>(undefined);
  readonly activeTabs = signal<string[]>([]);

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly isInit = signal(false);
  /** The text that is shown in place of a store that is not there, or could not be read. */
  protected readonly problem = signal<string | undefined>(undefined);
  /** Administrators can restore former versions of the store. */
  protected readonly canRestore = this.authentication.isAdmin() || this.authentication.isClientAdmin();
  private readonly canCreateCommon = signal(false);
  /** If only certain tabs were asked for, the user is busy with something else, so the phone shows no button to create things. */
  protected readonly canCreate = computed(() => this.canCreateCommon() && (this.isWeb || !this.activeTabs().length));
  protected readonly lastVisitDate = signal<Date | string | null | undefined>(undefined);
  protected readonly insights = inject(StoreInsights);
  /** The present health score. Until it is loaded, the one in the record is shown. */
  protected readonly figures = computed(() => {
    const { canViewScore, properties, scores } = this.insights;
    const { value, variation } = this.store()?.kpiData?.['healthscore'] ?? {};
    const { today, change } = scores()?.[0]?.healthscore ?? { today: value, change: variation };
    const health = { title: 'HEALTHSCORE', value: today, variation: change, extraSymbol: '' };
    return [...(canViewScore && typeof today === 'number' ? [health] : []), ...properties()];
  });
  protected readonly sections = signal<StoreSection[]>([]);
  protected readonly extraModelsSlides = signal<FormSlide[][]>([]);
  protected readonly extraSlides = computed(() => {
    const index = (this.selectedTab() as StoreTab | undefined)?.extra?.index;
    return index === undefined ? undefined : this.extraModelsSlides()[index];
  });
  /** The tabs that were opened once. Their lists stay loaded while another tab is shown. */
  protected readonly openedTabs = signal<ReadonlySet<string>>(new Set());
  /** The summary of the store's queue, for users who serve its customers. */
  protected readonly queue = signal<Type<HomeGridWidgetBase> | undefined>(undefined);
  private readonly queueWidget = viewChild(NgComponentOutlet);
  private readonly features = inject(FEATURES);
  protected readonly changeOf = (title: string, change: number): string =>
    `${change > 0 ? '+' : '−'}${formatNumber(Math.abs(change))}${unitOfChange(title)}`;
  protected readonly formatFigure = formatFigure;
  protected readonly titleOf = titleOfChoice;
  /** Leaves out fields that have a tab of their own. */
  protected readonly slidesTransform: typeof aboutStore = (pages, isReadonly, data) => {
    const ofTabs = new Set(
      this.extraModelsSlides().flatMap((slides) => slides.flatMap(({ items }) => items.map(({ name }) => name))),
    );
    const others = pages.map((page) => ({ ...page, items: page.items.filter(({ name }) => !ofTabs.has(name ?? '')) }));
    return aboutStore(others, isReadonly, data);
  };

  private readonly lists = viewChildren(LiveListComponent);
  private readonly locations = inject(LocationsService);
  private readonly customModels = inject(CustomModelsService);
  private readonly storeSections = inject(StoreSections);

  constructor() {
    super();
    effect(() => {
      const value = this.selectedTab()?.value;
      if (value) untracked(() => this.openedTabs.update((opened) => new Set([...opened, value])));
    });
  }

  override ngOnInit(): void {
    super.ngOnInit();
    const { utils } = this;
    for (const event of [utils.databaseUploaded$, utils.missionBookMultiple$]) {
      this.addSubscription<unknown>(event, () => this.onMultiplePullToRefresh());
    }
    void utils
      .getCreateCommonButtons(this.store())
      .then((buttons) => this.canCreateCommon.set(buttons.some(({ isVisible }) => isVisible?.() ?? true)));
    void this.initAll();
    this.keepRead([], () => this.initQueue());
    this.whenOutdated(['missions'], () => this.initLastVisit().catch(() => undefined));
  }

  private async initQueue(): Promise<void> {
    const { canViewWaitlist, canViewVirtualShopping } = this.permissions;
    if (!canViewWaitlist && !canViewVirtualShopping) return;
    const widget = this.features.flatMap(({ homeWidgets = [] }) => homeWidgets).find(({ name }) => name === 'VIRTUALQUEUING');
    this.queue.set(await widget?.load());
  }

  /** If one part fails to load, the others are shown all the same. */
  protected async initAll(): Promise<void> {
    const given = this.store();
    if (!given?._id) return this.isInit.set(true);
    this.problem.set(await this.readStore(given));
    const store = this.store() as Store;
    if (!this.problem()) {
      this.sections.set(
        this.storeSections.get(store, {
          isWeb: this.isWeb,
          host: () => this.menuPageEl,
          showMission: (mission) => this.onMissionSelect(mission),
          clearRequestsBadge: () => this.utils.clearInAppBadge(['available', 'requests']),
        }),
      );
      this.initTabs(store);
      void this.initLastVisit().catch(() => undefined);
      // The tab with the figures is only added when there are some.
      void this.insights.load(store).then(() => !this.isDestroyed && this.store()?._id === store._id && this.initTabs(store));
    }
    this.isInit.set(true);
  }

  protected override onBack(back: Back): void {
    super.onBack(back);
    if (back.isOld || back.written.has('locations')) void this.initAll();
    if (back.isOld) void this.queueSummary?.refresh();
  }

  private get queueSummary(): HomeGridWidgetBase | null | undefined {
    return this.queueWidget()?.componentInstance as HomeGridWidgetBase | null | undefined;
  }

  async onMultiplePullToRefresh(refresher?: { complete(): unknown }): Promise<void> {
    await Promise.allSettled([this.initLastVisit(), this.queueSummary?.refresh(), ...this.lists().map((list) => list.refresh())]);
    await refresher?.complete();
  }

  protected onCreateEvent(event: Event): void {
    void this.utils.onCreateCommon(this.store(), undefined, event.currentTarget as Element, event);
  }

  protected async onShowTimeline(): Promise<void> {
    await this.utils.showEntityTimeline('locations', this.store());
    await this.initAll();
  }

  private onMissionSelect(mission: EntityBase): void {
    const place = { modalClass: this.getWebQuickviewModalClass(), host: this.menuPageEl };
    void this.utils.showMissionDetail({ mission, ...place });
  }

  /** Loads the whole store: lists only have a part of it, and links only the id. Answers why there is nothing to show. */
  private async readStore(given: Store): Promise<string | undefined> {
    const reading = firstValueFrom(this.broker.getById<Store>('locations', given._id));
    try {
      const record = await reading;
      if (!record) return 'STORENOTFOUND';
      const ofList = Object.fromEntries(OF_LISTS.filter((name) => given[name] !== undefined).map((name) => [name, given[name]]));
      this.store.set({ ...record, ...ofList });
    } catch (error) {
      this.log.error('The store could not be read again.', error);
      if (!given.title) return 'ERROR';
    }
    return undefined;
  }

  private initTabs(store: Store): void {
    const { canViewLocationDetailTabs } = this.permissions;
    const tab = (title: string, value: string): StoreTab => ({ title: this.translate.get(title), value });
    const hasWork = Boolean(store.hasAvailableMissions) || (store.availableMissions ?? 0) > 0;
    const work = [
      { ...tab('ACTIVITIES', 'activities'), notif: hasWork },
      ...(this.hasInsights() ? [tab('INSIGHTS', 'insights')] : []),
      tab('HISTORY', 'history'),
    ];
    const overview = [tab('OVERVIEW2', 'info')];
    const ofUser = canViewLocationDetailTabs ? work : [];
    const all = this.isWeb ? [...overview, ...ofUser] : [...ofUser, ...overview];
    const wanted = this.activeTabs();
    const standard = wanted.length ? all.filter(({ value }) => wanted.includes(value)) : all;
    const tabs = [...standard, ...this.getExtraTabs(store)];
    if (isDeepEqual(tabs, this.tabs())) return;
    this.tabs.set(tabs);
    const shown = this.selectedTab();
    const same = shown && tabs.find(({ value, title }) => value === shown.value && title === shown.title);
    this.selectTab(same ?? tabs[this.selectedTabIndex()] ?? tabs[0]);
  }

  /** Users who may see the figures of stores have this tab at once, others only if there are figures. */
  private hasInsights(): boolean {
    const { canViewScore, charts, properties } = this.insights;
    return canViewScore || this.locations.hasLocationKpis() || charts().length > 0 || properties().length > 0;
  }

  /** The tabs for fields that the tenant has added to stores. Pages without any value are left out. */
  private getExtraTabs(store: Store): StoreTab[] {
    const pages = this.customModels
      .getByExtended('Location')
      .filter(({ showAsExtraInformationTabs }) => showAsExtraInformationTabs)
      .flatMap(({ slides }) => slides ?? []);
    this.extraModelsSlides.set(pages.map((page) => [page]));
    return pages.flatMap(({ title, items }, index) => {
      const hasValue = items?.some(({ name }) => !isEmptyValue(getAtPath(store, name)));
      return hasValue ? { title: this.translate.get(title ?? ''), value: 'custommodel', extra: { index } } : [];
    });
  }

  private async initLastVisit(): Promise<void> {
    const store = this.store();
    if (!store) return;
    const [visit] = await firstValueFrom(this.locations.getLastVisitDate([store._id]).pipe(orWithoutNetwork([])));
    this.lastVisitDate.set(visit?.finishedDate ?? store.lastVisit ?? null);
    if (visit?.count) this.store.update((known) => known && { ...known, countVisits: visit.count });
  }
}
