/** The panel with which a date, a time or a range of days is chosen. `pickDate` opens it. */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import { atTimeOf, holdBetween } from '@helpers/clock';
import { type DateInput, addToDate, isDateValue, parseDate } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/calendar/zux-calendar';
import type { ZuxCalendar } from '@design-system/widgets/calendar/zux-calendar';
import './zux-form-time';
import type { ZuxFormTime } from './zux-form-time';

export type DateType = 'date' | 'datetime-local' | 'time';
/** What was picked: a date, the first day of a range, both days of a range, or a time as text. */
export type PickedDate = Date | string | [Date, Date];

/**
 * @fires datePicked
 * @fires closePicker
 */
@customElement('zux-date-panel')
export class ZuxDatePanel extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        align-content: start;
        gap: var(--spacing-16);
        padding: var(--spacing-08);
        overflow: auto;
        color: var(--ink);
        background: var(--surface);
      }
      :host(.web) {
        border-radius: var(--border-radius-08);
        box-shadow: var(--toast-shadow);
      }
      :host(.mobile) {
        padding: 0 var(--spacing-16) calc(var(--spacing-16) + var(--safe-area-inset-bottom));
      }
      zux-form-time {
        padding-inline: var(--spacing-08);
      }
      .done {
        --button-width-container: 100%;
      }
      :host(.mobile) .done {
        --button-height: var(--spacing-48);
      }
    `,
  ];

  @property() type: DateType = 'date';
  @property({ attribute: false }) value?: DateInput | DateInput[] | null;
  /** The date at which the panel opens when there is no value. */
  @property({ attribute: false }) start?: Date;
  @property({ type: Boolean }) isRange = false;
  /** The panel offers days from yesterday on, and always asks for a time. */
  @property({ type: Boolean }) isSchedule = false;
  @property({ attribute: false }) minDate?: DateInput | null;
  @property({ attribute: false }) maxDate?: DateInput | null;
  @property({ type: Number }) step?: number;

  /** The date that the panel shows, whether or not it has been chosen. */
  @state() private date = new Date();
  @query('zux-calendar') private calendar?: ZuxCalendar;
  /** Whether there is a date, or the first day of a range. */
  private isChosen = false;

  /** Focuses the shown day, or the hours when only a time is asked for. */
  async setFocus(): Promise<void> {
    await this.updateComplete;
    if (this.calendar) await this.calendar.focusDay();
    else await this.renderRoot.querySelector<ZuxFormTime>('zux-form-time')?.setFocus();
  }

  protected override componentWillLoad(): void {
    const { value, start } = this;
    const first = Array.isArray(value) ? value[0] : value;
    this.date = isDateValue(first) ? parseDate(first) : holdBetween(start ?? new Date(), this.earliest, this.maxDate);
    this.isChosen = this.isRange ? this.rangeValue.length > 0 : isDateValue(first);
  }

  private get hasTime(): boolean {
    return !this.isRange && (this.type !== 'date' || this.isSchedule);
  }

  private get earliest(): DateInput | null | undefined {
    return this.isSchedule ? addToDate(new Date(), 'day', -1) : this.minDate;
  }

  private get rangeValue(): DateInput[] {
    return Array.isArray(this.value) && this.value.length === 2 ? this.value : [];
  }

  protected override render() {
    return html`
      ${
        this.type === 'time'
          ? nothing
          : html`
              <zux-calendar
                isDatePicker
                size="small"
                .isRange=${this.isRange}
                .activeDay=${this.hasTime ? this.date : (this.value ?? this.start)}
                .dateRange=${this.rangeValue}
                .minDate=${this.earliest}
                .maxDate=${this.maxDate}
                @dayClicked=${this.onDayClicked}
                @dateRangeChanged=${this.onRangeChanged}
              ></zux-calendar>
            `
      }
      ${
        this.hasTime
          ? html`
              <zux-form-time
                type=${this.type === 'time' ? 'time' : 'datetime'}
                .value=${this.date}
                .step=${this.step}
                .minDate=${this.earliest}
                .maxDate=${this.maxDate}
                .isSchedule=${this.isSchedule}
                @inputChanged=${this.onTimeChanged}
              ></zux-form-time>
            `
          : nothing
      }
      ${
        this.isRange || (this.hasTime && this.type !== 'time')
          ? html`
              <zux-button class="done" color="app-color" @click=${this.onDone}>${translateKey('ZUVEXADONE')}</zux-button>
            `
          : nothing
      }
    `;
  }

  /** A day is only chosen by a tap, not by going to another month. */
  private onDayClicked({ detail: day }: CustomEvent<Date>): void {
    if (this.isRange) {
      // For a range the calendar only reports the second tap, so the first one is reported here.
      if (!this.isChosen) this.emit<PickedDate>('datePicked', day);
      this.isChosen = true;
      return;
    }
    this.take(this.hasTime ? this.atTime(day, this.date) : day);
    if (!this.hasTime) this.emit('closePicker', true);
  }

  private onRangeChanged({ detail: [first, second] }: CustomEvent<{ date: Date }[]>): void {
    this.emit<PickedDate>('datePicked', second.date ? [first.date, second.date] : first.date);
  }

  private onTimeChanged(event: CustomEvent<string>): void {
    event.stopPropagation();
    if (this.type === 'time') {
      this.emit<PickedDate>('datePicked', event.detail);
      return;
    }
    this.take(this.atTime(this.date, event.detail));
  }

  /** If the right day and time are already shown, the user only presses "Done". */
  private onDone(): void {
    if (!this.isChosen && !this.isRange) this.take(this.date);
    this.emit('closePicker', true);
  }

  private take(date: Date): void {
    this.date = date;
    this.isChosen = true;
    this.emit<PickedDate>('datePicked', date);
  }

  private atTime(day: Date, time: DateInput): Date {
    return holdBetween(atTimeOf(day, time), this.earliest, this.maxDate);
  }
}
