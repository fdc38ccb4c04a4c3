/**
 * A list as a calendar: its records as entries of a day, a week or a month, or of a week with a column for each person.
 *
 * @fires dateChanged {start, end}: other days are shown
 * @fires dateSelected {date, ownerRef, isWholeDay}
 * @fires itemSelected the record
 * @fires itemMoved {item, start}
 */
import type { Calendar } from '@event-calendar/core';
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import type { CustomModel } from '@design-system/cards/entries/custom-model-entry';
import { atTimeOf } from '@helpers/clock';
import { startOfUnit } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { standardLanguageTag } from '@helpers/locales';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { momentIn } from '@helpers/time-zones';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { adoptLibrarySheet } from '@design-system/foundation/theme/library-sheet';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { isSameDay } from '@design-system/widgets/calendar/calendar-days';
import '@design-system/widgets/calendar/zux-calendar';
import type { ZuxCalendar } from '@design-system/widgets/calendar/zux-calendar';
import type { HoursElsewhere } from '@forms/dates/opening-hours';
import type { GridItem } from '../state/grid-types';
import {
  type CalendarEntry,
  type CalendarPerson,
  aboveHours,
  closedHours,
  foldDays,
  toEntries,
  toPeople,
} from './calendar-entries';
import { gridCalendarStyles } from './zux-grid-calendar.styles';

type Options = Calendar.Options;

export interface CalendarSlot {
  date: Date;
  ownerRef?: string;
  /** Somebody pointed at a day of the month, and at no time. */
  isWholeDay: boolean;
}

const VIEWS: Record<string, string> = { day: 'timeGridDay', week: 'timeGridWeek', month: 'dayGridMonth' };
const PEOPLE = 'resourceTimeGridWeek';
/** The number of entries that are drawn at first. All others follow when these are on the screen. */
const FIRST = 100;
const SOON = 200;
/** The time to which a day is scrolled at first. */
const MORNING = '07:30:00';
/** From this width on, in pixels, the month's days stand beside the calendar. The style sheet uses the same number. */
const ROOM = 960;
const DAY_HEAD: Intl.DateTimeFormatOptions = { weekday: 'short', day: 'numeric' };
/**
 * Milliseconds for which a finger must rest on an entry before it can be moved. A shorter touch scrolls the calendar or
 * opens the entry.
 */
const REST = 300;
/** The attributes that make screen readers take the calendar for a table. */
const TABLE = ['role', 'aria-colspan', 'aria-colindex'];
/** `SLOT`: the smallest height of a time slot in pixels. `HEADS`: the height of everything above the first one. */
const SLOT = 24;
const HEADS = 96;

@customElement('zux-grid-calendar')
export class ZuxGridCalendarComponent extends ZuxElement {
  static override styles = [baseStyles, gridCalendarStyles];

  @property({ attribute: false }) events: readonly GridItem[] = [];
  @property() entityType?: string;
  @property({ attribute: false }) customModel?: CustomModel | null;
  @property({ type: Boolean }) editable = false;
  @property() suffix?: string;
  @property() timeZone?: string;
  @property() dateField?: string;
  @property() dateEndField?: string;
  @property({ type: Boolean }) wholeDays = false;
  @property() durationField = 'duration';
  @property() durationFieldUnit?: string;
  @property() slotDuration = '00:30:00';
  @property({ type: Boolean }) showResourcesView = false;
  @property() calendarDefaultView?: string;
  @property({ attribute: false }) openingHours?: HoursElsewhere | null;
  @property({ type: Boolean }) expandRows = false;
  /** Whether the overview of the month is open, where it does not fit beside the calendar. */
  @state() private showMobileCalendar = false;
  /** The visible days in words. */
  @state() private heading = '';
  @query('.kit') private container!: HTMLElement;
  @query('zux-calendar') private picker?: ZuxCalendar | null;
  private calendar?: Calendar;
  private period?: { start: Date; end: Date };
  /** The day around which the calendar shows its view: today, the chosen day, or the first visible one. */
  private day = new Date();
  private today = new Date();
  /** The day that is shown, and the time to which the calendar scrolled for it. It does not scroll again as the hours pass. */
  private hour?: { day: string; time: string };
  /** The hour that the library was given last. */
  private scrollTime?: Options['scrollTime'];
  /** The present view, by the library's name for it. */
  private shownView?: string;
  /** How many entries were given to the library. */
  private drawn = FIRST;
  private isWaiting = false;
  private kit?: typeof import('@event-calendar/core');
  private readonly drawing = new MutationObserver(() => forgetTable(this.container));

  /** The time at a point of the page and, in a week with columns for people, the person there. */
  getSlotAt(x: number, y: number): CalendarSlot | undefined {
    const point = this.calendar?.dateFromPoint(x, y);
    return point ? this.slotOf(point) : undefined;
  }

  override connectedCallback(): void {
    super.connectedCallback();
    if (this.hasUpdated) this.open();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    if (this.calendar) void this.kit?.destroyCalendar(this.calendar);
    this.calendar = undefined;
  }

  protected override async componentDidLoad(): Promise<void> {
    const [kit, { eventCalendarStyles }] = await Promise.all([
      import('@event-calendar/core'),
      import('../../../.generated/library-styles/eventCalendar'),
    ]);
    adoptLibrarySheet(this.renderRoot as ShadowRoot, eventCalendarStyles);
    this.kit = kit;
    if (this.isConnected) this.open();
  }

  protected override render(): unknown {
    return html`
      <div class="frame">
        ${
          isWebHost(this) || this.showMobileCalendar
            ? html`
                <zux-calendar
                  class=${this.showMobileCalendar ? 'open' : ''}
                  isDatePicker
                  size="small"
                  displayMode="month"
                  .activeDay=${this.day}
                  @dateChanged=${stop}
                  @dayClicked=${this.onDayChosen}
                ></zux-calendar>
              `
            : nothing
        }
        <div class="kit" dir=${document.dir || 'ltr'}></div>
      </div>
    `;
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    // Moving an entry keeps the number of entries, so the others stay drawn.
    if (changed.has('events') && changed.get('events')?.length !== this.events.length) this.drawn = FIRST;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const { calendar } = this;
    if (!calendar) return;
    this.followToday(calendar);
    const options = this.options();
    const hasPlace = this.shownView !== PEOPLE || this.keepDay();
    // The view is left out, as the user may have chosen another one. The calendar scrolls whenever it is given an hour, even the same.
    const kept = ['view', ...(hasPlace && options.scrollTime === this.scrollTime ? ['scrollTime'] : [])];
    this.scrollTime = options.scrollTime;
    for (const name of Object.keys(options) as (keyof Options)[]) {
      if (!kept.includes(name)) calendar.setOption(name, options[name]);
    }
  }

  /** With other people, the days of the week get wider or narrower: the same day stays in sight. False while all people fit. */
  private keepDay(): boolean {
    const main = this.container.querySelector('.ec-main');
    if (!main || main.scrollWidth <= main.clientWidth) return false;
    const widthOfDays = (): number => main.scrollWidth - (main.querySelector('.ec-sidebar')?.clientWidth ?? 0);
    const [place, before] = [main.scrollLeft, widthOfDays()];
    requestAnimationFrame(() => {
      const now = widthOfDays();
      if (now !== before) main.scrollLeft = (place / before) * now;
    });
    return true;
  }

  /** Shows the new day after midnight, where the calendar showed today. */
  private followToday(calendar: Calendar): void {
    const [before, now] = [this.today, new Date()];
    if (isSameDay(before, now)) return;
    this.today = now;
    if (!isSameDay(this.day, before)) return;
    this.day = now;
    void this.picker?.setActiveDay(now);
    calendar.setOption('date', now);
  }

  private readonly onDayChosen = (event: CustomEvent<Date>): void => {
    event.stopPropagation();
    this.day = event.detail;
    this.showMobileCalendar = false;
    this.calendar?.setOption('date', event.detail);
  };

  private readonly onDatesSet = ({ start, end, view }: Calendar.DatesSetInfo): void => {
    this.period = { start, end };
    if (this.shownView !== view.type) this.requestUpdate();
    this.shownView = view.type;
    this.heading = String(view.title);
    const isSeen = this.day >= view.currentStart && this.day < view.currentEnd;
    if (!isSeen) {
      this.day = view.currentStart;
      void this.picker?.setActiveDay(this.day);
    }
    this.emit('dateChanged', { start: this.momentOf(start), end: this.momentOf(end) });
  };

  /** Converts from the clock of the calendar's time zone: the library only knows that of this device. */
  private momentOf(clock: Date): Date {
    return this.timeZone ? momentIn(this.timeZone, clock) : clock;
  }

  private slotOf({ date, allDay: isWholeDay, resource }: Calendar.DateClickInfo): CalendarSlot {
    return { date: this.momentOf(date), ownerRef: resource?.id, isWholeDay };
  }

  private open(): void {
    const { kit } = this;
    if (!kit || this.calendar) return;
    this.hour = undefined;
    const plugins = [kit.TimeGrid, kit.DayGrid, kit.Interaction, ...(this.showResourcesView ? [kit.ResourceTimeGrid] : [])];
    const options = this.options();
    // When a page comes back that was put aside, the calendar shows the same days as before.
    const view = this.shownView && options.views?.[this.shownView] ? this.shownView : options.view;
    this.scrollTime = options.scrollTime;
    this.calendar = kit.createCalendar(this.container, plugins, { ...options, view, date: this.day });
    this.drawing.observe(this.container, { childList: true, subtree: true, attributeFilter: TABLE });
    forgetTable(this.container);
  }

  private options(): Options {
    const { events, editable, slotDuration, showResourcesView, calendarDefaultView = 'week' } = this;
    const people = toPeople(events);
    const view = showResourcesView && calendarDefaultView === 'week' ? PEOPLE : (VIEWS[calendarDefaultView] ?? VIEWS['week']);
    const entries = toEntries(events, this);
    const isMonth = (this.shownView ?? view) === VIEWS['month'];
    const wanted = isMonth ? foldDays(entries, this.period?.start) : entries.map(aboveHours);
    const shown = wanted.slice(0, this.drawn);
    if (shown.length < wanted.length) this.drawOthers();
    const views = ['timeGridDay', 'timeGridWeek', ...(showResourcesView ? [PEOPLE] : []), 'dayGridMonth'];
    return {
      view,
      events: [...shown, ...this.closedHours()] as Options['events'],
      resources: people,
      resourceLabelContent: ({ resource }) => ({ domNodes: labelOf(resource as unknown as CalendarPerson) }),
      // As a text node, so that markup in titles has no effect.
      eventContent: ({ event }) => ({ domNodes: [document.createTextNode(String(event.title))] }),
      // Must be set, as it is on by default, and the library's option "editable" does not change it.
      eventStartEditable: editable,
      eventDurationEditable: false,
      slotDuration,
      scrollTime: this.firstHour(calendarDefaultView),
      firstDay: 1,
      nowIndicator: !this.timeZone,
      allDaySlot: this.wholeDays || wanted.some(({ allDay }) => allDay),
      allDayContent: translateKey('ALLDAY'),
      height: '100%',
      datesAboveResources: true,
      locale: standardLanguageTag(currentLanguageCode()),
      views: {
        timeGridWeek: { dayHeaderFormat: DAY_HEAD },
        // With many people, the calendar scrolls sideways.
        [PEOPLE]: { columnWidth: 'minmax(6rem, 1fr)', dayHeaderFormat: DAY_HEAD },
      },
      headerToolbar: isWebHost(this)
        ? { start: 'prev,next today', center: this.clientWidth < ROOM ? 'days' : 'title', end: views.join(',') }
        : { start: 'prev,next', center: 'days', end: `today ${views.join(',')}` },
      customButtons: {
        days: {
          text: this.heading,
          active: this.showMobileCalendar,
          click: () => (this.showMobileCalendar = !this.showMobileCalendar),
        },
      },
      eventLongPressDelay: REST,
      slotHeight: this.expandRows ? this.fittingSlot() : SLOT,
      buttonText: {
        today: translateKey('TODAY'),
        timeGridDay: translateKey('DAY'),
        timeGridWeek: translateKey('WEEK'),
        dayGridMonth: translateKey('MONTH'),
        [PEOPLE]: translateKey('WEEKBYPEOPLE'),
        prev: translateKey('PREVIOUS'),
        next: translateKey('ZUVEXANEXT'),
      },
      datesSet: this.onDatesSet,
      dateClick: (point) => this.emit('dateSelected', this.slotOf(point)),
      eventClick: ({ event: { extendedProps } }) => {
        const { record, day } = extendedProps as CalendarEntry['extendedProps'];
        if (day) this.calendar?.setOption('view', VIEWS['day']).setOption('date', day);
        else this.emit('itemSelected', record);
      },
      eventDrop: ({ event, delta }) => {
        const { record: item, time } = event.extendedProps as CalendarEntry['extendedProps'];
        // On another day it keeps its time, even if the entry stood at another hour.
        const clock = time && delta.seconds % 86_400 === 0 ? atTimeOf(event.start, time) : event.start;
        // A day without a time may be dropped on an hour.
        const start = this.wholeDays ? (startOfUnit(event.start, 'day') as Date) : this.momentOf(clock);
        this.emit('itemMoved', { item, start });
      },
    };
  }

  /** The day view starts shortly before the present time, as people want to see what comes next. */
  private firstHour(defaultView: string): string {
    if (defaultView !== 'day' || this.timeZone) return MORNING;
    const [day, now] = [this.day.toDateString(), new Date()];
    const isToday = day === now.toDateString();
    if (this.hour?.day !== day) this.hour = { day, time: isToday ? `${Math.max(0, now.getHours() - 1)}:00:00` : MORNING };
    return this.hour.time;
  }

  /** The height of a time slot: all slots together fill the calendar, unless they get too low. */
  private fittingSlot(): number {
    const [hours, minutes] = this.slotDuration.split(':').map(Number);
    const slots = (24 * 60) / (hours * 60 + minutes || 30);
    return Math.max(SLOT, Math.floor((this.container.clientHeight - HEADS) / slots));
  }

  private drawOthers(): void {
    if (this.isWaiting) return;
    this.isWaiting = true;
    const draw = (): void => {
      this.isWaiting = false;
      this.drawn = Infinity;
      if (this.calendar) this.requestUpdate();
    };
    // Drawn only when the first entries are on the screen.
    requestAnimationFrame(() => setTimeout(draw, SOON));
  }

  private closedHours(): object[] {
    const { start, end } = this.period ?? {};
    if (!start || !end) return [];
    return closedHours(this.openingHours, start, end).map((gap, index) => ({
      ...gap,
      id: `closed${index}`,
      display: 'background',
    }));
  }
}

const stop = (event: Event): void => event.stopPropagation();

/** The library marks its calendar as a table, but the cells are empty, since the entries stand beside them. */
function forgetTable(calendar: Element): void {
  for (const part of calendar.querySelectorAll('[role]:not([role=button]), [aria-colspan], [aria-colindex]')) {
    for (const name of TABLE) part.removeAttribute(name);
  }
}

function labelOf({ title, extendedProps }: CalendarPerson): Node[] {
  const store = Object.assign(document.createElement('small'), { className: 'store', textContent: extendedProps.store });
  return [document.createTextNode(title), store];
}
