/** The queue of a store for its staff: who waits, who has booked, who is being served, and who was there. */
import { Directive, type OnInit, computed, inject, signal, viewChild } from '@angular/core';
import { QUEUE_CHOICES, QUEUE_SWITCHES, type Visit } from '@contract/waitlist';
import { CustomModelsService } from '@core/services/custom-models.service';
import { LocationsService } from '@core/services/locations/locations.service';
import { isNext } from '@design-system/cards/entries/queue-entry';
import { type ButtonConfig, type EntityAction, menuEntry } from '@helpers/actions';
import { formatMoment } from '@helpers/dates';
import { changedValues, isDeepEqual } from '@helpers/objects';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import type { FormPage } from '@forms/engine/form-options';
import type { OpeningHours } from '@forms/dates/opening-hours';
import type { FormField } from '@models';
import type { Location } from '@models/location.model';
import type { WaitlistVisit } from '@models/waitlist-visit.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { openExportMenu } from '@shell/lists/export-menu';
import type { GridSettings } from '@shell/lists/grid-inputs';
import type { ChosenRecords } from '@shell/lists/list-choice';
import { BasePage, type PageTab, type TabChange } from '@shell/pages/base.page';
import type { Back } from '@shell/pages/standing-pages';
import { Subject, Subscription, debounceTime, firstValueFrom, merge } from 'rxjs';
import { QueueCopy } from './queue-copy.service';
import { type QueueNews, QueueNewsService, type QueueStore } from './queue-news';
import { VisitActions } from './visit-actions';
import { toForm } from './visit-form';
import { tabOf } from './visit.flows';
import { type QueueTabName, isConcerned, listOf, queueTabs } from './visit-tabs';
import { type OccupancyProgress, WaitlistUtilsService } from './waitlist-utils.service';

/**
 * Milliseconds between two rounds of the clock, which reads the occupancy and also brings the
 * waiting times in the rows forward.
 */
const OCCUPANCY_MS = 60_000;
/** Milliseconds to wait for further messages: one change by a colleague causes several, and the list is loaded once. */
const TOGETHER_MS = 250;
/**
 * The pages of the store's form that `onLocationEdit` keeps; the others are left out.
 */
const PAGES = ['VIRTUALQUEUING', 'VQNOTIFICATIONSETTING', 'VSNOTIFICATIONSETTING'];
/**
 * A store counts as taking calls if at least one of these is on.
 */
const CALL_SWITCHES = ['activateCallAndCollect', 'activateBookingCallAndCollect'] as const;

/**
 * Subclasses add the layout of the list. `load` fetches the state of a store and then lets its
 * news through to `onNews`, which renews the state and the tabs and, if the open tab is concerned,
 * reports the list as outdated. Those reports are gathered before `reload` runs. What belongs to
 * one store hangs on `following`, which is replaced with each load.
 */
@Directive()
export abstract class QueuePage extends BasePage implements OnInit {
  /** Inputs: the store, and the tab that is shown first. */
  readonly locationId = signal<string | undefined>(undefined);
  readonly activeTab = signal<string | undefined>(undefined);

  /**
   * Undefined until a queue is loaded. News replaces the object with a merged copy instead of
   * altering it, so that whatever depends on the signal is worked out again.
   */
  readonly selectedLocation = signal<QueueStore | undefined>(undefined);
  /** When the device last heard of this queue, if it is offline. */
  protected readonly asOf = signal<string | undefined>(undefined);
  /**
   * Turns true after the first successful load and stays so when another store is loaded.
   */
  protected readonly isInit = signal(false);
  protected readonly occupancy = signal<OccupancyProgress | undefined>(undefined);
  /**
   * Worked out once, when the page is created, so a later change of role does not reach a page
   * that is already open.
   */
  protected readonly canEditLocation =
    this.authentication.isAdmin() || ['STOREMANAGER', 'MANAGER', 'EDITOR', 'ADMIN'].includes(String(this.session.user?.['role']));
  protected readonly tab = computed(() => this.selectedTab()?.value as QueueTabName | undefined);
  protected readonly mayAdd = computed(() => this.tab() !== 'HISTORY' && this.actions.mayServe);
  protected readonly grid = viewChild(AppGridComponent);

  protected readonly waitlistUtils = inject(WaitlistUtilsService);
  protected readonly actions = inject(VisitActions);
  protected readonly locations = inject(LocationsService);
  private readonly copy = inject(QueueCopy);
  private readonly news = inject(QueueNewsService);
  private readonly forms = inject(FormThenSave);
  private readonly customModels = inject(CustomModelsService);
  protected readonly formatMoment = formatMoment;
  /**
   * Requests to load the list again. Three of them at 0, 100 and 200 ms lead to a single reload at
   * 450 ms.
   */
  private readonly outdated = new Subject<void>();
  /** Ends what follows the present store. */
  private following = new Subscription();
  /**
   * The latest load, for those who must wait until its tabs are there.
   */
  private loading?: Promise<void>;

  protected readonly list = () => this.grid();
  /** With another function a list would begin anew, and forget which visits the user has selected. */
  private readonly transforms: Record<QueueTabName, GridSettings['mapTransform']> = {
    WAITING: this.copy.withoutMoved('WAITING'),
    BOOKED: this.copy.withoutMoved('BOOKED'),
    SERVING: this.copy.withoutMoved('SERVING'),
    HISTORY: this.copy.withoutMoved('COMPLETE'),
  };

  /**
   * Without a tab or a store there is no list. Where settings overlap, `listOf` overrides the
   * common ones, and `layoutList` overrides both.
   */
  protected readonly selectedGridConfig = computed<GridSettings | undefined>(() => {
    const [tab, id] = [this.tab(), this.selectedLocation()?._id];
    // The result is not used: the call makes the settings depend on the language, so that texts
    // such as the export name are fetched again.
    this.translate.version();
    return tab && id ? { ...this.commonList(tab), ...listOf(tab, id, !!this.asOf()), ...this.layoutList(tab) } : undefined;
  });

  /**
   * The subscriptions come before the first load, as a `Subject` does not repeat what it emitted
   * before someone listened.
   */
  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.outdated.pipe(debounceTime(TOGETHER_MS)), () => void this.reload());
    this.addSubscription(this.network.connectionChange$, (isOffline) => this.onConnectionChange(isOffline));
    this.addSubscription(merge(this.utils.databaseUploaded$, this.copy.changed$), () => this.outdated.next());
    if (this.locationId()) void this.initLocation();
  }

  /** The numbers are those of one day, so they are loaded again. */
  protected override onBack(back: Back): void {
    super.onBack(back);
    if (back.isOld) void this.initLocation();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    // Also stops the clock, which was added to the same subscription.
    this.following.unsubscribe();
  }

  /** The settings of the list that differ between web and phone. */
  protected abstract layoutList(tab: QueueTabName): GridSettings;

  private commonList(tab: QueueTabName): GridSettings {
    // Past visits can be read but not edited, and have no actions.
    const isOpen = tab !== 'HISTORY';
    return {
      mainColumnHeader: 'VISITS',
      formReadonlyTitle: 'VISIT',
      exportFileName: this.translate.get('VISITS'),
      // Fields that are needless in the export of a single store.
      hiddenFields: ['callScheduleType', 'location', 'location.tags'],
      editable: true,
      disableEdit: !isOpen,
      showFormEditTabs: false,
      allowDelete: false,
      allowEditAll: false,
      showSearch: true,
      showFilters: true,
      calendarPreventMove: true,
      gridExtraOptions: { isHighlighted: (visit) => isNext(visit) },
      advancedFiltersFields: this.getCustomModelFields(),
      secondaryActions: isOpen ? (this.actions.of(this.selectedLocation, this.list) as EntityAction[]) : [],
      // The page saves the visit itself; the null it returns keeps the list from doing so too.
      beforeSaveFn: (visit: WaitlistVisit, source: WaitlistVisit) => this.beforeVisitSaveFn(visit, source),
      mapTransform: this.transforms[tab],
      beforeUpsertFn: toForm,
      beforeShowReadonlyFormFn: toForm,
      // The store is read when the form asks for its pages, so the form goes by the present state
      // and not by the one at the time the settings were built.
      slidesTransform: (pages: FormPage[], readonly?: boolean) =>
        this.waitlistUtils.getWaitlistNoInfoSlidesTransform(this.selectedLocation() ?? {}, !isOpen)(pages, readonly),
    };
  }

  /** Shows the bookings by day. */
  protected calendar(): GridSettings {
    // The slot length is the clock part of an ISO date: 1800 seconds become "00:30:00". Steps
    // under a quarter of an hour are raised to it, so 300 gives "00:15:00", as does a missing
    // step.
    const { bookingTimeSlotIncr: step = 900, openingHours, timeZone } = this.selectedLocation() ?? {};
    return {
      calendarDateField: 'date',
      calendarDurationField: 'duration',
      calendarDurationFieldUnit: 'second',
      calendarDefaultView: 'day',
      calendarExpandRows: true,
      calendarOpeningHours: openingHours ? { ...(openingHours as OpeningHours), timeZone } : undefined,
      calendarSlotDuration: new Date(Math.max(step, 900) * 1000).toISOString().slice(11, 19),
    };
  }

  /**
   * Makes the handler for selected rows. The records are awaited first, since a selection may have
   * to fetch them.
   */
  protected onRows(state: 'SERVING' | 'COMPLETE') {
    return async (chosen: ChosenRecords<WaitlistVisit>): Promise<void> =>
      this.actions.updateVisits(this.list, await chosen.records(), state);
  }

  protected readonly hasNoQueues = signal(false);

  /** The message that is shown if there is no queue. */
  protected readonly missingText = computed(() => {
    // Offline a chosen store takes precedence: its queue may well exist and merely be out of
    // reach.
    if (this.isOffline() && this.locationId()) return 'LISTNEEDSNETWORK';
    return this.hasNoQueues() ? 'NOSTOREHASQUEUE' : 'WAITLISTCHOOSESTORE';
  });

  // The store

  initLocation(): Promise<void> {
    // `load` runs up to its first wait before the promise is stored, so `loading` belongs to the
    // store that was set at the time of the call.
    const loading = this.load();
    this.loading = loading;
    return loading;
  }

  /**
   * The order matters: listen for news, fetch the state, show it, and only then apply the news
   * that came in between. Without a `locationId` nothing happens, and the former subscription goes
   * on.
   */
  private async load(): Promise<void> {
    const id = this.locationId();
    if (!id) return;
    this.following.unsubscribe();
    this.following = new Subscription();
    // This load's own mark. After a wait, a different `this.following` means that a newer load has
    // taken over.
    const { following } = this;
    this.setLoading(true);
    try {
      // Messages that arrive before the answer are kept, so that none is missed.
      const early: QueueNews[] = [];
      // The subscription below calls `hear` through an arrow function, so replacing it later
      // switches from collecting to handling without a gap.
      let hear = (news: QueueNews): unknown => early.push(news);
      following.add(this.news.of(id).subscribe((news) => hear(news)));
      const kept = this.network.isOffline() ? await this.copy.read(id) : undefined;
      const status = kept?.status ?? ((await firstValueFrom(this.locations.getWaitlist(id))) as QueueStore);
      // An overtaken load must not put its state over the newer one, nor start a clock on a page
      // that is gone.
      if (following !== this.following || this.isDestroyed) return following.unsubscribe();
      // Comes before the tabs are built, because `currentTabs` leaves out their numbers when this
      // is set.
      this.asOf.set(kept?.asOf);
      this.selectedLocation.set(status);
      this.initTabs();
      // Possible only now: `onNews` compares each message with the state that has just been set.
      hear = (news) => this.onNews(news);
      early.forEach(hear);
      this.followOccupancy(id);
      this.isInit.set(true);
    } catch (error) {
      // The failure of an overtaken load says nothing about the store now on the page.
      if (following !== this.following) return;
      this.log.error('The queue could not be read.', error);
      // Otherwise the queue of the former store would stay under the name of this one.
      if (this.selectedLocation()?._id !== id) this.selectedLocation.set(undefined);
      // Ends here already, as `finally` would wait until the user has closed the message.
      this.setLoading(false);
      // Offline the page itself says so, and loads the queue as soon as there is a network.
      if (!this.network.isOffline()) await this.waitlistUtils.tellRefusal(error);
    } finally {
      // An overtaken load leaves the indicator alone, since the newer one may still be running.
      if (following === this.following) this.setLoading(false);
    }
  }

  private async onConnectionChange(isOffline: boolean): Promise<void> {
    const id = this.locationId();
    if (!id) return;
    // Back online, the queue is loaded again if what is shown came with the time of a copy, or if
    // nothing is shown. Otherwise the state stays, and the news service supplies what was missed.
    if (!isOffline) return this.asOf() || !this.selectedLocation() ? this.initLocation() : undefined;
    const kept = await this.copy.read(id);
    // While the copy was being read, the connection may have returned or another store been
    // chosen. The time of the copy would then be wrong.
    if (!this.network.isOffline() || id !== this.locationId()) return;
    this.asOf.set(kept?.asOf);
    this.showTabs();
  }

  /**
   * The occupancy of the former store is cleared at once. A late answer is dropped if the page has
   * moved on to another store, and an empty one leaves the last value.
   */
  private followOccupancy(id: string): void {
    this.occupancy.set(undefined);
    const read = (): void => {
      this.waitlistUtils.updateRetailNextOccupancy(id).then(
        (progress) => progress && this.locationId() === id && this.occupancy.set(progress),
        (error: unknown) => this.log.error('How many are in the store is not known.', error),
      );
    };
    read();
    const clock = setInterval(() => {
      read();
      this.advanceTimes();
    }, OCCUPANCY_MS);
    this.following.add(() => clearInterval(clock));
  }

  /** The rows say how long people have waited, as of when they were drawn. */
  private advanceTimes(): void {
    // Nothing is loaded for this: the rows are handed back to the list as copies with the same
    // values. Bookings and past visits are left as they are.
    const grid = this.grid();
    if (this.tab() === 'WAITING' || this.tab() === 'SERVING')
      for (const visit of grid?.getData() ?? []) grid?.update({ ...visit });
  }

  /**
   * The tab that is open wins over the one asked for at the start: with 'SERVING' open and
   * `activeTab` at 'BOOKED', 'SERVING' stays. If the wanted tab does not exist for this store,
   * `initSelectedTab` chooses.
   */
  protected initTabs(): void {
    const former = this.tab();
    this.tabs.set(this.currentTabs());
    const wanted = this.tabs().find(({ value }) => value === (former ?? this.activeTab()));
    if (wanted) this.selectTab(wanted);
    else this.initSelectedTab();
  }

  protected onTab(event: TabChange): void {
    this.onTabSelected(event);
    // Draws the new tab at once instead of with the next round of change detection.
    this.appRef.tick();
  }

  /**
   * An alert brings no new state, so all it can do is mark the list as outdated. The cast holds
   * because `load` lets news through only after it has set the store.
   */
  private onNews(news: QueueNews): void {
    if ('status' in news) return this.updateLocation(news.status, news.isWhole);
    if (isConcerned(this.tab(), news, this.selectedLocation() as QueueStore)) this.outdated.next();
  }

  /**
   * News about a store other than the one shown is ignored, as is any that comes before a store is
   * there.
   */
  updateLocation(status: QueueStore, isWhole = false): void {
    const held = this.selectedLocation();
    if (held?._id !== status._id) return;
    // Has to be asked while `held` is still the former state, as the difference between the two
    // decides.
    if (isConcerned(this.tab(), { status, isWhole }, held)) this.outdated.next();
    const now = { ...held, ...status };
    // The merge keeps fields that the new state lacks. For this one, lacking means that it was
    // removed, so it is deleted from the merged copy.
    if (!status.waitlistUrl) delete now.waitlistUrl;
    this.selectedLocation.set(now);
    // A switch may add or remove a tab, so the choice is made anew. The double negation treats a
    // missing switch like one that is off.
    if (QUEUE_SWITCHES.some((name) => !!now[name] !== !!held[name])) return this.initTabs();
    this.showTabs();
  }

  /** Offline there are no numbers: only the backend counts, so they would soon be wrong. */
  private currentTabs(): PageTab[] {
    const tabs = queueTabs(this.selectedLocation());
    return this.asOf() ? tabs.map((tab) => ({ ...tab, notif: undefined })) : tabs;
  }

  /**
   * The open tab is selected again by its value, because `selectedTab` would otherwise keep the
   * former object with its old number. Unlike `initTabs`, this does not go back to `activeTab`.
   */
  private showTabs(): void {
    const tabs = this.currentTabs();
    const selected = tabs.find(({ value }) => value === this.tab());
    this.tabs.set(tabs);
    if (selected) this.selectTab(selected);
    else this.initSelectedTab();
  }

  /**
   * A failure is logged and not passed on, since the caller does not wait for the result. Without
   * a list there is nothing to do.
   */
  private async reload(): Promise<void> {
    await this.grid()
      ?.refresh()
      .catch((error: unknown) => this.log.error('The list is not up to date.', error));
  }

  // Visits

  protected async onAddVisitor(): Promise<void> {
    const store = this.selectedLocation();
    const tab = this.tab();
    // The open tab is normally the state of the new visit. If the store takes no bookings, or
    // serves as many as it may, the form still opens but without a preset state.
    const isImpossible =
      (tab === 'BOOKED' && !store?.activateBooking) || (tab === 'SERVING' && store?.maxServingActive && store.isServingFull);
    const state = isImpossible ? undefined : tab;
    await this.waitlistUtils.onAddWaitlistVisitor(store, { state }, store?.defaultServeDuration);
  }

  /** Returns null, so that the list itself saves nothing. */
  protected async beforeVisitSaveFn(edited: WaitlistVisit, source: WaitlistVisit): Promise<null> {
    // Without a saved visit the row stays as it was.
    const saved = await this.waitlistUtils.saveVisit(edited, source);
    if (!saved) return null;
    // If the state is unchanged, replacing the row is enough. A visit saved as 'SERVING' in the
    // list of those waiting belongs to another tab, so the list is loaded again.
    if (saved['state'] === edited.state || !edited.state) this.grid()?.update(saved);
    else this.outdated.next();
    return null;
  }

  /** Fields that datasets of the tenant add to visits. */
  private getCustomModelFields(): FormField[] {
    const fields = this.customModels
      .getByExtended('WaitlistVisitCreate')
      .flatMap(({ slides }) => slides ?? [])
      .flatMap(({ items }) => items);
    // The added columns are shown at once. Filtering by location is switched off, as the list
    // holds a single store.
    return [...fields.map((field) => ({ ...field, columnDefinition: { hide: false } })), { name: 'location', filterable: false }];
  }

  /**
   * The steps depend on each other: the store must be loaded before its tab can be chosen, and the
   * tab must be drawn before the visit can be selected in its list. For the store already shown, a
   * load that is still running is awaited.
   */
  async onOpenedByNotification(visit: Visit): Promise<void> {
    if (this.locationId() !== visit.locationRef) await this.selectStore(visit.locationRef);
    else await this.loading;
    this.setActiveTab(tabOf(visit.state));
    this.appRef.tick();
    this.grid()?.onSelect(visit);
  }

  protected async selectStore(id: string): Promise<void> {
    // Set first, because `load` takes the store from here.
    this.locationId.set(id);
    await this.initLocation();
  }

  // Settings

  protected async onLocationEdit(): Promise<void> {
    // The form starts from the record in 'locations', which later also serves to tell what was
    // changed.
    const id = this.selectedLocation()?._id;
    const stored =
      id &&
      (await firstValueFrom(this.broker.getById<Location>('locations', id)).catch((error: unknown) =>
        this.waitlistUtils.tellRefusal(error),
      ));
    if (!stored) return;
    const takesCalls = (store: Location) => CALL_SWITCHES.some((name) => store[name]);
    const data = { ...stored, ...(!takesCalls(stored) && { activateVideoCall: true, activatePhoneCall: true }) };
    // On the phone, and for store managers, the form is reduced to the fields in `QUEUE_CHOICES`.
    const isShort = !this.coreConfig.isWeb() || this.session.user?.['role'] === 'STOREMANAGER';
    const options = {
      collectionName: 'locations',
      title: 'EDITLOCATION',
      showSaveAsFooter: true,
      // Empty pages are removed last, since a page may lose all its fields in the step before.
      slidesTransform: (pages: FormPage[]) =>
        pages
          .filter(({ value }) => PAGES.includes(value ?? ''))
          .map((page) => ({
            ...page,
            items: page.items.filter(({ name }) => !isShort || (QUEUE_CHOICES as readonly string[]).includes(name ?? '')),
          }))
          .filter(({ items }) => items.length),
    };
    const saved = await this.forms.open({ data, options }, async (entered) => {
      const store = await this.locations.updateWaitlistDefaultValues({ ...stored, ...entered } as Location);
      // For a store without calls, the form shows these two switches as on. They are only stored if calls are switched on;
      // otherwise they keep their values. Switching calls off switches off both.
      const { activateVideoCall, activatePhoneCall } = stored;
      // If a store without calls had video off, the form shows it as on; when calls stay off, the
      // stored "off" is put back and no change arises. If calls were on and are now off, both
      // become false.
      const former = takesCalls(stored)
        ? { activateVideoCall: false, activatePhoneCall: false }
        : { activateVideoCall, activatePhoneCall };
      if (!takesCalls(store)) Object.assign(store, former);
      // Stores only the changes: others may have changed the rest, and the queue goes on meanwhile.
      const names = [
        ...new Set([...Object.keys(entered), 'waitlistUrl', 'activateVideoCall', 'activatePhoneCall']),
      ] as (keyof Location)[];
      // Compares the entered fields and the three named ones. Names that begin with an underscore
      // are left out; the `_id` is added again below to say which record is meant.
      const changes = changedValues<Location>(
        store,
        stored,
        names.filter((name) => !String(name).startsWith('_')),
      );
      // Nothing is sent, and as the stored record is returned, the comparison of opening hours
      // below finds no difference either.
      if (!Object.keys(changes).length) return stored;
      const saved = await firstValueFrom(this.broker.patch<QueueStore>('locations', { ...changes, _id: store._id }));
      // Shows the changes at once, without waiting for the message about them. The tabs follow if
      // a switch was among them.
      this.updateLocation({ ...this.selectedLocation(), ...changes, _id: store._id } as QueueStore);
      return saved;
    });
    // Only new opening hours can leave bookings outside them, so the former hours are passed along
    // under the id of the store.
    if (saved && !isDeepEqual(saved.openingHours, stored.openingHours))
      await this.waitlistUtils.tellOfClosedBookings(new Map([[id, stored.openingHours]]));
  }

  protected onShare(event: Event): void {
    const store = this.selectedLocation();
    // Without an active switch there is no queue to which a link could lead, so no menu opens.
    if (!store || !QUEUE_SWITCHES.some((name) => store[name])) return;
    const link = [store._id, store._tenantRef ?? '', store.waitlistUrl] as const;
    const entries: ButtonConfig[] = [
      menuEntry('WELCOMEURL', 'link', () => this.waitlistUtils.getLocationWaitlistWelcomeUrl(...link)),
      menuEntry('WELCOMEQRCODE', 'qr-code', () => this.waitlistUtils.getLocationWaitlistWelcomeQRCode(...link)),
      menuEntry('IFRAME', 'url', () => this.waitlistUtils.getLocationWaitlistWelcomeUrl(...link, true)),
    ];
    const menu = menuEntry('VIRTUALQUEUING', 'virtual-queuing', () => undefined, { subMenu: entries });
    void openActionSheet([menu], '', {}, event.currentTarget as Element, event, 'below');
  }

  /**
   * Hands over the signal itself, not its value, so the menu can look up the list when it needs
   * it.
   */
  protected onExport(event: Event): void {
    openExportMenu(this.grid, event);
  }
}
