/** A field for a free appointment: first a day, then one of its free times. The application knows which times are free. */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { inputGroup } from '@design-system/foundation/fields/input-group';
import { formatTimeValue, is24HourClock } from '@helpers/clock';
import { type DateInput, endOfUnit, formatDay, isDateBefore, parseDate, startOfUnit } from '@helpers/dates';
import { sendHostRequest } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import { clockIn, momentIn } from '@helpers/time-zones';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/widgets/calendar/zux-calendar';
import { type OpeningHours, closedWeekdays } from './opening-hours';

/** The store whose appointments are offered, and what is known before the field asks for free times. */
export interface WaitlistOptions {
  locationId?: string;
  /** The time zone whose clock the customer goes by: that of the store to which he comes. Without one, that of this device. */
  timeZone?: string;
  /**
   * Without this, the clock setting of the device decides how times are written.
   */
  use24HourTime?: boolean;
  /**
   * Used when the field has no opening hours of its own.
   */
  openingHours?: OpeningHours | null;
  /**
   * Decides which day is open at first when there is no value yet.
   */
  firstAvailableSlot?: DateInput | null;
  /** The free times of the day on which the first one is. */
  slots?: DateInput[] | null;
}

/**
 * Two kinds of dates meet here and must not be mixed. The slots and the value are real moments,
 * while day is what the store's clock shows. The method shown turns a moment into such a clock
 * date, and load turns the edges of the day back into moments for the request. Clicking a day
 * leads through open and load to new slots, and clicking a slot stores its moment as an ISO
 * string.
 */
@customElement('zux-form-timeslots')
export class ZuxFormTimeslots extends ZuxCompositeField<string> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .input-container {
        display: grid;
        gap: var(--spacing-16);
        padding: var(--spacing-16);
      }
      h3 {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        margin: 0;
        font-size: var(--font-size-14);
      }
      .slots {
        display: grid;
        grid-template-columns: repeat(2, 1fr);
        gap: var(--spacing-08);
        --button-width-container: 100%;
      }
      :host(.web) .slots {
        grid-template-columns: repeat(3, 1fr);
      }
      p {
        color: var(--ink-soft);
      }
    `,
  ];

  @property({ attribute: false }) waitlistOptions?: WaitlistOptions | null;
  @property({ attribute: false }) openingHours?: OpeningHours | null;
  @property({ attribute: false }) minDate?: DateInput | null;
  @property({ attribute: false }) maxDate?: DateInput | null;
  /** What the clock shows there, as a date of this device. */
  @state() private day = new Date();
  /** The free times of the day. Undefined while they load, null when loading has failed. */
  @state() private slots?: Date[] | null;

  protected override async componentWillLoad(): Promise<void> {
    const { firstAvailableSlot, slots } = this.waitlistOptions ?? {};
    // The chosen time goes first, then the first free one, then the present moment.
    this.day = this.shown(parseDate((this.value as DateInput | null) ?? firstAvailableSlot) ?? new Date());
    await super.componentWillLoad();
    // The slots given in advance belong to the day of the first free time, so they are not used
    // when a value may have opened another day. Loading is not awaited: the field appears at once
    // with its loader.
    if (slots && !this.value) this.slots = slots.map((slot) => parseDate(slot));
    else if (!this.isFixed) void this.load();
  }

  protected override renderReadonly() {
    return html`
      <p>${this.value ? `${formatDay(this.shown(parseDate(this.value)))} ${this.timeOf(parseDate(this.value))}` : ''}</p>
    `;
  }

  /**
   * The field's own opening hours go before those in the options. Without a minDate the calendar
   * begins at today by the store's clock, which may be another date than on this device.
   */
  protected override renderEditable() {
    const hours = this.openingHours ?? this.waitlistOptions?.openingHours;
    return inputGroup(
      this,
      html`
        <h3>
          <zux-icon name="calendar" size="small"></zux-icon>
          ${translateKey('CHOOSEATIME')}
        </h3>
        <zux-calendar
          isDatePicker
          size="small"
          .activeDay=${this.day}
          .minDate=${this.minDate ?? this.shown(new Date())}
          .maxDate=${this.maxDate}
          .closingDays=${closedWeekdays(hours)}
          @dayClicked=${({ detail }: CustomEvent<Date>) => this.open(detail)}
        ></zux-calendar>
        <h3>${formatDay(this.day)}</h3>
        ${this.renderSlots()}
      `,
    );
  }

  /**
   * Keeps three cases apart: undefined shows the loader, null says that the list could not be
   * loaded, and an empty list says that no time is free.
   */
  private renderSlots() {
    const { slots } = this;
    if (slots === undefined) {
      return html`
        <zux-loader></zux-loader>
      `;
    }
    if (!slots?.length) {
      return html`
        <p role="status">${translateKey(slots ? 'NOFREESLOTS' : 'LISTNOTLOADED')}</p>
      `;
    }
    // Compared as numbers, because two Date objects for the same moment are never equal by
    // themselves.
    const chosen = parseDate((this.localValue as DateInput | null) ?? null)?.getTime();
    return html`
      <div class="slots">
        ${slots.map((slot) => {
          const isChosen = slot.getTime() === chosen;
          return html`
            <zux-button
              fill=${isChosen ? 'solid' : 'outline'}
              color=${isChosen ? 'app-color' : 'ink'}
              aria-pressed=${isChosen}
              ?disabled=${this.disabled}
              @click=${() => this.setValue(slot.toISOString())}
            >
              ${this.timeOf(slot)}
            </zux-button>
          `;
        })}
      </div>
    `;
  }

  /**
   * With the device on UTC and a store in Asia/Tokyo, 20:00 on 2 March becomes 05:00 on 3 March.
   * The result is meant for display and for choosing the day, not for storing.
   */
  private shown(moment: Date): Date {
    const { timeZone } = this.waitlistOptions ?? {};
    return timeZone ? clockIn(timeZone, moment) : moment;
  }

  /**
   * Takes a real moment and converts it itself. A date that has already been through shown would
   * be shifted twice.
   */
  private timeOf(date: Date): string {
    return formatTimeValue(this.shown(date), this.waitlistOptions?.use24HourTime ?? is24HourClock());
  }

  private open(day: Date): void {
    this.day = day;
    void this.load();
  }

  /**
   * Asks the host application for the free times of the open day. The day is remembered at the
   * start, as the user can open another one while the request runs.
   */
  private async load(): Promise<void> {
    const { day, waitlistOptions } = this;
    // Removes the times of the previous day at once, so they can't be chosen under the new
    // heading.
    this.slots = undefined;
    const { locationId, timeZone } = waitlistOptions ?? {};
    // The day begins at midnight in the store: for Asia/Tokyo, 3 March starts at 15:00 UTC on 2
    // March. Without a time zone the edges are already moments of this device.
    const momentOf = (clock?: Date): Date | undefined => (clock && timeZone ? momentIn(timeZone, clock) : clock);
    const params = {
      locationId,
      startDate: momentOf(startOfUnit(day, 'day')),
      endDate: momentOf(endOfUnit(day, 'day')),
    };
    const request = sendHostRequest<{ data?: string[] }>({ type: 'waitlist-slots', params });
    // A failed request becomes undefined, which ends as null in slots, so the loader gives way to
    // a message.
    const answer = await request.catch(() => undefined);
    // The user may have chosen another day meanwhile.
    if (day !== this.day) return;
    // Times that have already passed are dropped, which matters when the open day is today. If
    // that removes them all, the list is empty and not null, so the message says that nothing is
    // free.
    this.slots = answer?.data?.map((slot) => parseDate(slot)).filter((slot) => !isDateBefore(slot, new Date())) ?? null;
  }
}
