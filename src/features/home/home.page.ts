/**
 * The first page of the day: short lists of what the user has to do, in an order that he can choose. On the web users who are no store
 * managers get a tab for each list instead. The lists come from the features.
 */
import { Directive, computed, inject, signal, viewChildren } from '@angular/core';
import { GeolocationService } from '@core/services/geolocation.service';
import type { SessionUser } from '@core/session/session-state';
import { afterDrawing } from '@helpers/load-ahead';
import { isDeepEqual } from '@helpers/objects';
import { BasePage } from '@shell/pages/base.page';
import type { AroundMe } from '@shell/pages/home-grid-widget';
import type { Back } from '@shell/pages/standing-pages';
import { FEATURES, type HomeWidgetDefinition } from '@shell/utils/feature';
import { firstValueFrom } from 'rxjs';
import { HomeWidgetComponent } from './home-widget.component';
import {
  type HomeWidgetEntry,
  type HomeWidgetOrders,
  HomeWidgetsHelper,
  type KeptWidgets,
  arrangedWidgets,
} from './home-widgets-helper';

interface ShownWidget {
  definition: HomeWidgetDefinition;
  inputs: Record<string, unknown>;
}

/** Milliseconds that lists wait for the user's position, by which they sort what is near first. */
const PATIENCE = 700;
/** In milliseconds: the longest time that the other widgets wait for the rows of the first one, so that these come sooner. */
const HEAD_START = 2000;
const NOWHERE: AroundMe = { filters: [[]], position: null };

@Directive()
export abstract class HomePage extends BasePage {
  protected readonly isStoreManager = this.authentication.isStoreManager();
  /** On the phone sellers, too, have the lists of their store that they may work with. */
  protected readonly hasStore = (this.isStoreManager || !this.coreConfig.isWeb()) && Boolean(this.session.user?.locationRef);
  protected readonly canCreateCommon = signal(false);
  protected readonly isInit = signal(false);
  protected readonly hasFirstRows = signal(false);
  protected readonly aroundMe = signal<AroundMe | undefined>(undefined);

  protected readonly definitions = inject(FEATURES)
    .flatMap(({ homeWidgets = [] }) => homeWidgets)
    .sort((one, other) => one.position - other.position);
  private readonly widgetUtils = inject(HomeWidgetsHelper);
  private readonly geolocation = inject(GeolocationService);
  private readonly orders = signal<Required<HomeWidgetOrders>>(this.initWidgets());

  protected readonly widgets = computed<ShownWidget[]>(() => {
    const place = { hasStore: this.hasStore, isOffline: this.isOffline() };
    return this.allowed(this.orders().widgetActiveOrder).flatMap(({ name }) => {
      const definition = this.definitions.find((candidate) => candidate.name === name);
      return definition && definition.isPossible?.(place) !== false ? [this.withInputs(definition)] : [];
    });
  });

  protected readonly places = viewChildren(HomeWidgetComponent);
  private refreshing?: Promise<unknown>;
  private next?: Promise<unknown>;

  override ngOnInit(): void {
    super.ngOnInit();
    const { utils } = this;
    for (const event of [utils.databaseUploaded$, utils.missionBookMultiple$]) {
      this.addSubscription<unknown>(event, () => this.onMultiplePullToRefresh());
    }
    // The user may have changed the order of the widgets on another device.
    this.addSubscription(this.authentication.profileUpdated$, () => this.orders.set(this.initWidgets()));
    this.addSubscription(this.geolocation.foundLate$, () => this.initAroundMe());
    this.isInit.set(true);
    setTimeout(() => this.followFirstRows(), HEAD_START);
    void this.initAroundMe();
  }

  /** Short lists are loaded again. A list that fills the page stays where the user has scrolled to. */
  protected override onBack(back: Back): void {
    if (this.tabs().length) super.onBack(back);
    else if (back.isOld) void this.onMultiplePullToRefresh();
  }

  protected onFilled(): void {
    if (!this.hasFirstRows()) afterDrawing(() => this.followFirstRows());
  }

  private followFirstRows(): void {
    if (this.hasFirstRows()) return;
    this.hasFirstRows.set(true);
    void this.utils
      .getCreateCommonButtons()
      .then((buttons) => this.canCreateCommon.set(buttons.some(({ isVisible }) => isVisible?.() ?? true)));
  }

  /** If the page is being refreshed already, it is refreshed once more afterwards. */
  async onMultiplePullToRefresh(refresher?: { complete(): unknown }): Promise<void> {
    if (this.refreshing) {
      this.next ??= this.refreshing.then(() => this.refreshAll(Boolean(refresher)));
      await this.next;
    } else await this.refreshAll(Boolean(refresher));
    await refresher?.complete();
  }

  protected async initAroundMe(isForced = false): Promise<void> {
    const waited = this.geolocation.waitingTime;
    const finding = this.findAroundMe(isForced);
    const patience = setTimeout(() => this.aroundMe.update((known) => known ?? NOWHERE), PATIENCE - waited);
    const found = await finding.catch(() => NOWHERE);
    // The same place stays the same object, so that the lists are not loaded again.
    this.aroundMe.update((known) => (isDeepEqual(known, found) ? known : found));
    clearTimeout(patience);
  }

  protected withInputs(definition: HomeWidgetDefinition): ShownWidget {
    const common = { isWidget: true, hasStore: this.hasStore, aroundMe: this.aroundMe() };
    return { definition, inputs: { ...common, ...definition.inputs?.(this.permissions) } };
  }

  protected onCreateCommon(event: Event): void {
    void this.utils.onCreateCommon(null, undefined, event.currentTarget as Element, event);
  }

  /** Offers all widgets that the user may see, also those that were added since he has chosen an order. */
  protected async onArrange(): Promise<void> {
    const { widgetActiveOrder, widgetDefaultActiveOrder, widgetDefaultInactiveOrder } = this.orders();
    const canMove = ({ locked }: HomeWidgetEntry): boolean => !locked;
    const shown = this.allowed(widgetActiveOrder).filter(canMove);
    const all = [...widgetDefaultActiveOrder, ...widgetDefaultInactiveOrder].filter(canMove);
    const hidden = all.filter(({ name }) => !shown.some((entry) => entry.name === name));
    const { HomeOrderPageComponent } = await import('./home-order.page');
    const isWeb = this.coreConfig.isWeb();
    const answer = await this.dialog.modal<Required<KeptWidgets>>({
      component: HomeOrderPageComponent,
      data: { shown, hidden, closeIcon: isWeb ? 'close' : 'left' },
    });
    if (answer?.data) await this.keepOrder(answer.data);
  }

  /** Shows the new order at once, and the former one again if the new one cannot be stored. */
  private async keepOrder({ active, inactive }: Required<KeptWidgets>): Promise<void> {
    const { user } = this.session;
    if (!user) return;
    const before = this.orders().widgetActiveOrder.map(({ name }) => name);
    const homeWidgets = arrangedWidgets(keptOf(user), before, active, inactive);
    this.session.user = { ...user, homeWidgets };
    this.orders.set(this.initWidgets());
    try {
      await firstValueFrom(this.authentication.updateProfile({ _id: user._id, homeWidgets }, true, ['_id', 'homeWidgets']));
    } catch (error) {
      this.log.error('The order of the widgets is not kept.', error);
      this.session.user = user;
      this.orders.set(this.initWidgets());
      await this.utils.showGenericError(error);
    }
  }

  private initWidgets(): Required<HomeWidgetOrders> {
    const { active, inactive } = keptOf(this.session.user);
    const entriesOf = (names?: string[]): HomeWidgetEntry[] | undefined =>
      names?.map((name) => this.definitions.find((definition) => definition.name === name) ?? { name, icon: '' });
    const orders = {
      widgetDefaultActiveOrder: [],
      widgetDefaultInactiveOrder: [],
      widgetActiveOrder: entriesOf(active),
      widgetInactiveOrder: entriesOf(inactive),
    };
    const isWeb = this.coreConfig.isWeb();
    this.widgetUtils.initWidgets(orders, this.definitions, this.permissions, isWeb, this.isStoreManager);
    return orders as Required<HomeWidgetOrders>;
  }

  /** A stored order may contain widgets of the other layout or of other roles: they are left out. */
  private allowed(entries: HomeWidgetEntry[]): HomeWidgetEntry[] {
    const { widgetDefaultActiveOrder, widgetDefaultInactiveOrder } = this.orders();
    const names = [...widgetDefaultActiveOrder, ...widgetDefaultInactiveOrder].map(({ name }) => name);
    return entries.filter(({ name }) => names.includes(name));
  }

  private async refreshAll(isPulled: boolean): Promise<void> {
    this.next = undefined;
    const [near, others] = [true, false].map((isNear) => this.places().filter((place) => place.usesPosition === isNear));
    const refresh = (places: readonly HomeWidgetComponent[]) =>
      Promise.allSettled(places.map((place) => place.refresh(isPulled)));
    const before = this.aroundMe();
    const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE));
    // Indoors there may be no position, so this does not wait for long. If the place has changed, the lists load by themselves.
    const placed = Promise.race([this.initAroundMe(true), patience]).then(() => refresh(this.aroundMe() === before ? near : []));
    this.refreshing = Promise.all([refresh(others), placed]);
    await this.refreshing;
    this.refreshing = undefined;
  }

  private async findAroundMe(isForced: boolean): Promise<AroundMe> {
    const { LocationsService } = await import('@core/services/locations/locations.service');
    const { filters, position } = await this.injector.get(LocationsService).getAroundMeFilter(true, false, isForced);
    // Without the functions, which are new each time, the same place is known again.
    return { filters, position };
  }
}

const keptOf = (user: SessionUser | null): KeptWidgets => (user?.['homeWidgets'] as KeptWidgets | undefined) ?? {};
