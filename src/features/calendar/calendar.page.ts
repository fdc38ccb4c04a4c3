/**
 * The user's calendar. A day is shown in six short lists, below the month or the week; the schedule shows what comes next. Some users can
 * also see the days of colleagues.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ElementRef,
  computed,
  effect,
  inject,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { CalendarsService, type Period } from '@core/services/calendars.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { menuEntry } from '@helpers/actions';
import { addToDate, endOfUnit, formatDay, startOfUnit } from '@helpers/dates';
import { isSameDay } from '@design-system/widgets/calendar/calendar-days';
import type { DateChange } from '@design-system/widgets/calendar/calendar-base';
import '@design-system/widgets/calendar/zux-calendar';
import type { ZuxCalendar } from '@design-system/widgets/calendar/zux-calendar';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/menus/zux-side-menu-tree';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import type { ZuxIonSlides } from '@design-system/widgets/slides/zux-ion-slides';
import '@design-system/widgets/tabs/zux-swipe-container';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/people/zux-user-picker';
import type { ZuxUserPicker } from '@design-system/widgets/people/zux-user-picker';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { BasePage } from '@shell/pages/base.page';
import type { Back } from '@shell/pages/standing-pages';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { LiveListComponent } from '@shell/pages/live-list.component';
import { type DayList, DayLists } from './day-lists';

/** The lists that the schedule can show, with the date by which each is sorted. */
const SCHEDULED: Partial<Record<DayList['key'], string>> = {
  calendarEvents: 'startDate',
  visits: 'finishedDate',
  memos: 'duedate',
  feeds: 'startDate',
};
/** The text of an empty schedule, where it does not show events. */
const NONE_LEFT: Partial<Record<DayList['key'], string>> = {
  visits: 'NOVISITSCOMING',
  memos: 'NOTASKSCOMING',
  feeds: 'NOPOSTSCOMING',
};
/** These records are not kept on the device. */
const ONLINE: DayList['key'][] = ['calendarEvents', 'feeds'];
const FAR_AWAY = '2100-01-01T00:00:00.000Z';

@Component({
  selector: 'calendar-page',
  host: { class: 'page' },
  imports: [CreateButtonComponent, FullscreenButtonComponent, LiveListComponent, NgTemplateOutlet, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './calendar.page.html',
  styleUrl: './calendar.page.css',
})
export class CalendarPageComponent extends BasePage {
  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly day = signal(startOfUnit(new Date(), 'day') as Date);
  protected readonly shownUser = signal<EntityBase>(this.currentUser as EntityBase);
  protected readonly usersList = signal<EntityBase[]>([]);
  protected readonly markers = signal<Date[]>([]);
  /** On the phone, the week folds to leave room for the day. */
  protected readonly isFolded = signal(false);
  /** The number of rows in each list of the day; undefined while a list is loading, or when its number is unknown. */
  private readonly counts = signal<Partial<Record<DayList['key'], number>>>({});

  protected readonly dayLists = computed<DayList[]>(() => {
    const day = this.day();
    const edge = (date?: Date) => (date as Date).toISOString();
    return this.listsOf([edge(startOfUnit(day, 'day')), edge(endOfUnit(day, 'day'))]);
  });
  /** Without a network, the page shows only what is on the device. */
  protected readonly isFromDevice = signal(this.network.isOffline());
  protected readonly shownDayLists = computed(() =>
    this.dayLists().filter(({ key }) => !this.isFromDevice() || !ONLINE.includes(key)),
  );
  protected readonly isEmptyDay = computed(() => this.shownDayLists().every(({ key }) => this.counts()[key] === 0));

  /** Which of the lists the schedule shows, from the chosen day on. */
  protected readonly kind = signal<DayList['key']>('calendarEvents');
  protected readonly isDayView = computed(() => this.selectedTab()?.value !== 'schedule');
  /** Posts are for everybody, so there is no person to choose. */
  protected readonly canViewPicker = computed(() => this.permissions.canViewOthersCalendar && this.kind() !== 'feeds');
  private readonly coming = computed(() => {
    const from = (startOfUnit(this.day(), 'day') as Date).toISOString();
    return this.listsOf([from, FAR_AWAY]).filter(({ key }) => SCHEDULED[key]);
  });
  protected readonly kinds = computed(() =>
    this.coming().map(({ key, settings }) => ({ _id: key, text: settings.heading ?? '' })),
  );
  protected readonly kindIndex = computed(() => this.kinds().findIndex(({ _id }) => _id === this.schedule()?.key));
  protected readonly schedule = computed<DayList | undefined>(() => {
    const coming = this.coming();
    const list = coming.find(({ key }) => key === this.kind()) ?? coming[0];
    const dateField = list && SCHEDULED[list.key];
    if (!list || !dateField) return undefined;
    const { collectionName, entityType, filters } = list.settings;
    return {
      ...list,
      settings: {
        collectionName,
        entityType,
        filters,
        sorts: [{ colId: dateField, sort: 'asc' }],
        showSearch: true,
        showFilters: true,
        headerFn: this.calendars.getCalendarHeaderFn(dateField),
        gridExtraOptions: { dayOf: (row: EntityBase) => row[dateField] as string },
        ...(list.key === 'calendarEvents' && { advancedFiltersFields: this.calendars.getEventAdvancedFilters() }),
        emptyState: 'calendar',
        emptyStateDescription: NONE_LEFT[list.key] ?? 'CALENDAREMPTY',
      },
    };
  });

  private readonly calendars = inject(CalendarsService);
  private readonly lists = inject(DayLists);
  private readonly calendar = viewChild<ElementRef<ZuxCalendar>>('calendar');
  private readonly slides = viewChild<ElementRef<ZuxIonSlides>>('slides');
  private readonly picker = viewChild<ElementRef<ZuxUserPicker>>('picker');
  private readonly shownLists = viewChildren(LiveListComponent);
  private timescale?: DateChange;
  private markersOf = '';
  private today = new Date();
  private markersTurn = 0;

  constructor() {
    super();
    // Each tab has a picker of its own, which would begin with the signed-in user.
    effect(async () => {
      const [picker, user] = [this.picker()?.nativeElement, this.shownUser()];
      await picker?.updateComplete;
      picker?.updateSelectedUser(user);
    });
  }

  override ngOnInit(): void {
    super.ngOnInit();
    const { utils } = this;
    this.eventTracking.trackEvent('generalCalendar');
    this.tabs.set([
      { title: this.translate.get('ZUVEXADAY'), value: 'calendar' },
      { title: this.translate.get('ZUVEXACALENDARSCHEDULE'), value: 'schedule' },
    ]);
    this.initSelectedTab();
    this.whenOutdated(['calendarEvents', 'missions', 'memos', 'feeds'], () => this.loadMarkers());
    this.addSubscription(this.network.connectionChange$, (isOffline) => {
      if (isOffline) return;
      this.isFromDevice.set(false);
      void this.reload();
    });
    this.addSubscription(utils.eventActionUpdated$, (event) => {
      for (const list of this.shownLists()) {
        if (list.list().settings.collectionName !== 'calendarEvents') continue;
        // The event of a post comes without its guests.
        const known = list.grid().getById(event._id) as object | undefined;
        if (known) list.grid().update({ ...known, ...event });
      }
    });
  }

  /** Marks on days are loaded for the whole period that is shown, and again only when another period is shown. */
  protected onDateChanged({ detail }: CustomEvent<DateChange>): void {
    this.timescale = detail;
    this.show(detail.date);
    void this.loadMarkers(false);
  }

  protected readonly slideDays = [-1, 0, 1];
  /** Until the slides are ready, the styles show the one in the middle. */
  protected readonly areSlidesReady = signal(false);

  protected titleOf(offset: number): string {
    this.translate.version();
    return formatDay(addToDate(this.day(), 'day', offset));
  }

  /** The user has swiped to the day before or after. That day becomes the middle slide. */
  protected async onSlideDidChange(): Promise<void> {
    const slides = this.slides()?.nativeElement;
    const index = await slides?.getActiveIndex();
    if (!slides || index === undefined || index === 1) return;
    this.step(index > 1 ? 1 : -1);
    await slides.slideTo(1, 0);
  }

  protected readonly onKind = (index: number): void => this.kind.set(this.coming()[index].key);

  protected step(days: 1 | -1): void {
    void this.calendar()?.nativeElement.setActiveDay(addToDate(this.day(), 'day', days));
  }

  protected onUserSelected({ detail }: Pick<CustomEvent<EntityBase | null>, 'detail'>): void {
    this.shownUser.set(detail ?? (this.currentUser as EntityBase));
    // Posts are for everybody, so their list stays the same for another person.
    this.counts.update(({ feeds }) => ({ feeds }));
    void this.loadMarkers();
  }

  protected async onUserFilterClicked(): Promise<void> {
    const picked = await this.utils.showUsersSelection({
      initialSelection: this.usersList(),
      saveText: 'CONTINUE',
      required: false,
    });
    if (picked?.data === undefined) return;
    const people = [picked.data ?? []].flat() as EntityBase[];
    this.usersList.set(people);
    // A colleague who is no longer chosen is not shown any more.
    const isShown = [this.currentUser, ...people].some((user) => user?._id === this.shownUser()._id);
    if (!isShown) this.onUserSelected({ detail: null });
  }

  protected onRows({ key }: DayList, rows: unknown[], { grid }: LiveListComponent): void {
    this.counts.update((counts) => ({ ...counts, [key]: grid().loader.failure ? undefined : rows.length }));
  }

  /** On a new day, a user who was looking at today sees the new today. */
  protected override onBack(back: Back): void {
    const isLeft = back.isOtherDay && isSameDay(this.today, this.day());
    if (back.isOtherDay) this.today = new Date();
    if (isLeft) void this.calendar()?.nativeElement.setActiveDay(this.today);
    else super.onBack(back);
  }

  protected async reload(refresher?: { complete(): unknown }): Promise<void> {
    await Promise.allSettled([this.loadMarkers(), ...this.shownLists().map((list) => list.refresh())]);
    await refresher?.complete();
  }

  /** Makes an event. Users who visit stores first choose between a visit and an event. */
  protected async onCreateCalendar(event: Event): Promise<void> {
    const now = new Date();
    const moment = new Date(this.day());
    moment.setHours(now.getHours(), now.getMinutes());
    const createEvent = () => this.utils.onShowEventUpsert(null, null, moment);
    if (!this.permissions.canCreateVisit) return void (await createEvent());
    const entry = (text: string, description: string, icon: string, handler: () => unknown) =>
      menuEntry(text, icon, handler, { description: this.translate.get(description), iconColor: 'app-color' });
    const buttons = [
      entry('ZUVEXAEVENT', 'ZUVEXAEVENTDESCRIPTION', 'calendar-date', createEvent),
      entry('VISIT', 'VISITCREATEDESCRIPTION', 'visit', () => this.utils.showVisitUpsert(null, null, moment)),
      entry('MISSION', 'MISSIONPLANDESCRIPTION', 'mission', async () => {
        if (await this.utils.showMissionPlan(moment)) await this.reload();
      }),
    ];
    await this.dialog.actionsheet({ heading: 'CREATE', buttons }, event.currentTarget as Element, event);
  }

  private listsOf(dates: Period): DayList[] {
    const modalClass = this.getWebQuickviewModalClass();
    return this.lists.get({ dates, userId: this.shownUser()._id, modalClass });
  }

  private show(date: Date): void {
    if (isSameDay(date, this.day())) return;
    this.counts.set({});
    this.isFromDevice.set(this.network.isOffline());
    this.day.set(startOfUnit(date, 'day') as Date);
  }

  private async loadMarkers(isForced = true): Promise<void> {
    if (!this.timescale) return;
    const { mode, startDate, endDate, monthStartDay, monthEndDay } = this.timescale;
    const period: Period = mode === 'week' ? [startDate, endDate] : [monthStartDay, monthEndDay];
    const userId = this.shownUser()._id;
    const wanted = `${userId}/${String(period)}`;
    if (!isForced && wanted === this.markersOf) return;
    this.markersOf = wanted;
    const turn = ++this.markersTurn;
    try {
      const markers = await this.calendars.getCalendarMarkers(
        period.map((date) => (date as Date).toISOString()) as [string, string],
        userId,
      );
      // The user may have gone to other days meanwhile, or changed something on these.
      if (turn === this.markersTurn) this.markers.set(markers);
    } catch (error) {
      this.log.error('The days have no marks.', error);
      if (turn === this.markersTurn) this.markersOf = '';
    }
  }
}
