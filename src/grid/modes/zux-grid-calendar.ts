/**
 * A list as a calendar: its records as entries of a day, a week or a month, or of a week with a column for each person.
 *
 * @fires periodChanged {start, end}
 * @fires dateSelected {date, ownerRef}
 * @fires itemSelected the record
 * @fires itemMoved {item, start, end}
 */
import type { Calendar } from '@event-calendar/core';
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { isWebHost } from '@design-system/foundation/helpers/device';
import { standardLanguageTag } from '@design-system/foundation/helpers/locales';
import { currentLanguageCode, translateKey } from '@design-system/foundation/helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { adoptLibrarySheet } from '@design-system/foundation/theme/library-sheet';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/calendar/zux-calendar';
import type { OpeningHours } from '@forms/dates/opening-hours';
import type { GridItem } from '../state/grid-types';
import { type CalendarEntry, type CalendarPerson, closedHours, foldDays, toEntries, toPeople } from './calendar-entries';

type Options = Calendar.Options;

export interface CalendarSlot {
  date: Date;
  ownerRef?: string;
}

const VIEWS: Record<string, string> = { day: 'timeGridDay', week: 'timeGridWeek', month: 'dayGridMonth' };
const PEOPLE = 'resourceTimeGridWeek';
/** So many entries stand at once; the others follow once they are seen. */
const FIRST = 100;
const SOON = 200;
/** Where the day begins to be seen. */
const MORNING = '07:30:00';

@customElement('zux-grid-calendar')
export class ZuxGridCalendarComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        height: max(24rem, calc(100dvh - 12rem));
        container-type: inline-size;
      }
      .frame {
        display: grid;
        grid-template: minmax(0, 1fr) / minmax(0, 1fr);
        gap: var(--spacing-16);
        height: 100%;
      }
      .kit {
        min-width: 0;
        min-height: 0;
      }
      .kit .ec {
        height: 100%;
        color-scheme: inherit;
        font-size: var(--font-size-14);
        --ec-color-400: var(--ink-soft);
        --ec-color-300: var(--line);
        --ec-color-200: var(--line);
        --ec-color-100: var(--page);
        --ec-color-50: var(--page);
        --ec-bg-color: var(--surface);
        --ec-text-color: var(--ink);
        --ec-border-color: var(--line);
        --ec-today-bg-color: color-mix(in srgb, var(--app-color) 8%, var(--surface));
        --ec-button-active-bg-color: var(--page);
        --ec-button-active-border-color: var(--app-color);
        --ec-event-bg-color: var(--app-color);
      }
      .kit .ec-title {
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-900);
      }
      .kit button {
        font: inherit;
      }
      .kit .ec-event {
        cursor: pointer;
      }
      .kit .ec-day-grid .ec-event-body {
        display: block;
        overflow: hidden;
        white-space: nowrap;
        text-overflow: ellipsis;
      }
      .store {
        display: block;
        color: var(--ink-soft);
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-400);
      }
      /* Beside the calendar only where that keeps its room. */
      zux-calendar {
        display: none;
      }
      @container (min-width: 75rem) {
        .frame {
          grid-template-columns: 18rem minmax(0, 1fr);
        }
        zux-calendar {
          display: block;
        }
      }
    `,
  ];

  @property({ attribute: false }) events: readonly GridItem[] = [];
  @property() entityType?: string;
  @property({ type: Boolean }) editable = false;
  @property() suffix?: string;
  @property() timeZone?: string;
  @property() dateField?: string;
  @property() dateEndField?: string;
  @property() durationField = 'duration';
  @property() durationFieldUnit?: string;
  @property() slotDuration = '00:30:00';
  @property({ type: Boolean }) showResourcesView = false;
  @property() calendarDefaultView?: string;
  @property({ attribute: false }) openingHours?: OpeningHours | null;
  @property({ type: Boolean }) expandRows = false;
  @query('.kit') private container!: HTMLElement;
  private calendar?: Calendar;
  private period?: { start: Date; end: Date };
  /** The view that stands, as the kit names it. */
  private shownView?: string;
  /** How many entries the kit has. */
  private drawn = FIRST;
  private isWaiting = false;
  private kit?: typeof import('@event-calendar/core');

  /** Which moment, and in a week by people whose column, lies under a point of the page. */
  getSlotAt(x: number, y: number): CalendarSlot | undefined {
    const slot = this.calendar?.dateFromPoint(x, y);
    return slot ? { date: slot.date, ownerRef: slot.resource?.id } : undefined;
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
          isWebHost(this)
            ? html`
                <zux-calendar isDatePicker size="small" displayMode="month" @dateChanged=${this.onDayChosen}></zux-calendar>
              `
            : nothing
        }
        <div class="kit"></div>
      </div>
    `;
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    // An entry that moves leaves the others where they are.
    if (changed.has('events') && changed.get('events')?.length !== this.events.length) this.drawn = FIRST;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const { calendar } = this;
    if (!calendar) return;
    const options = this.options();
    for (const name of Object.keys(options) as (keyof Options)[]) {
      // The view and the day are the user's own by now.
      if (name !== 'view') calendar.setOption(name, options[name] as never);
    }
  }

  private readonly onDayChosen = (event: CustomEvent<{ date: Date }>): void => {
    event.stopPropagation();
    this.calendar?.gotoDate(event.detail.date);
  };

  private open(): void {
    const { kit } = this;
    if (!kit || this.calendar) return;
    const plugins = [kit.TimeGrid, kit.DayGrid, kit.Interaction, ...(this.showResourcesView ? [kit.ResourceTimeGrid] : [])];
    this.calendar = kit.createCalendar(this.container, plugins, this.options());
  }

  private options(): Options {
    const { events, editable, slotDuration, showResourcesView, calendarDefaultView = 'week' } = this;
    const people = toPeople(events);
    const view = showResourcesView && calendarDefaultView === 'week' ? PEOPLE : (VIEWS[calendarDefaultView] ?? VIEWS['week']);
    const entries = toEntries(events, this);
    const wanted = (this.shownView ?? view) === VIEWS['month'] ? foldDays(entries) : entries;
    const shown = wanted.slice(0, this.drawn);
    if (shown.length < wanted.length) this.drawOthers();
    const views = ['timeGridDay', 'timeGridWeek', ...(showResourcesView ? [PEOPLE] : []), 'dayGridMonth'];
    return {
      view,
      events: [...shown, ...this.closedHours()] as Options['events'],
      resources: people,
      resourceLabelContent: ({ resource }) => ({ domNodes: labelOf(resource as unknown as CalendarPerson) }),
      // Text, never markup.
      eventContent: ({ event }) => ({ domNodes: [document.createTextNode(String(event.title))] }),
      ...{ editable, eventDurationEditable: false, slotDuration, scrollTime: MORNING, firstDay: 1, nowIndicator: true },
      ...{ allDaySlot: false, height: '100%', datesAboveResources: true },
      ...(this.timeZone && { timeZone: this.timeZone }),
      locale: standardLanguageTag(currentLanguageCode()),
      // Many people scroll sideways.
      views: { [PEOPLE]: { columnWidth: 'minmax(6rem, 1fr)' } },
      headerToolbar: { start: 'prev,next today', center: 'title', end: views.join(',') },
      buttonText: {
        ...{ today: translateKey('TODAY'), timeGridDay: translateKey('DAY'), timeGridWeek: translateKey('WEEK') },
        ...{ dayGridMonth: translateKey('MONTH'), [PEOPLE]: translateKey('WEEKBYPEOPLE') },
        ...{ prev: translateKey('PREVIOUS'), next: translateKey('ZUVEXANEXT') },
      },
      datesSet: ({ start, end, view: { type } }) => {
        this.period = { start, end };
        if (this.shownView !== type) this.requestUpdate();
        this.shownView = type;
        this.emit('periodChanged', this.period);
      },
      dateClick: ({ date, resource }) => this.emit('dateSelected', { date, ownerRef: resource?.id }),
      eventClick: ({ event: { extendedProps } }) => {
        const { record, day } = extendedProps as CalendarEntry['extendedProps'];
        if (day) this.calendar?.setOption('view', VIEWS['day']).setOption('date', day);
        else this.emit('itemSelected', record);
      },
      eventDrop: ({ event }) => {
        const { start, end, extendedProps } = event;
        this.emit('itemMoved', { item: extendedProps['record'] as GridItem, start, end });
      },
    };
  }

  private drawOthers(): void {
    if (this.isWaiting) return;
    this.isWaiting = true;
    const draw = (): void => {
      this.isWaiting = false;
      this.drawn = Infinity;
      if (this.calendar) this.requestUpdate();
    };
    // Only once the first ones are on the screen.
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

function labelOf({ title, extendedProps }: CalendarPerson): Node[] {
  const store = Object.assign(document.createElement('small'), { className: 'store', textContent: extendedProps.store });
  return [document.createTextNode(title), store];
}
