/** A field for hours and minutes, which are changed with arrows. It is used alone, or together with a calendar. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { formatTimeValue, holdBetween, is24HourClock, roundToMinuteStep } from '@helpers/clock';
import { type DateInput, addToDate, formatDate, isDateValue, parseDate } from '@helpers/dates';
import { twoDigits } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { askDevice, hasDevicePicker } from './device-picker';
import { timeStyles } from './zux-form-time.styles';

/**
 * The part of the time that a step changes; "ampm" stands for half a day.
 */
type TimeUnit = 'h' | 'min' | 'ampm';

/**
 * The step in minutes when none is set. The device's picker also gets its starting time rounded to
 * this, whatever the step.
 */
const MINUTES_INCREMENT_SIZE = 5;
/**
 * Values are stored as local time to the minute, without seconds or a time zone, such as
 * 2026-03-02T09:30.
 */
const STORED = 'YYYY-MM-DDTHH:mm';

/**
 * @fires amPmToggled
 * @fires closePicker
 */
@customElement('zux-form-time')
export class ZuxFormTime extends ZuxField<DateInput> {
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, timeStyles];

  /** "time" shows a button to confirm the time. Together with a calendar each change counts at once. */
  @property() type = 'time';
  /** The step in minutes. With a step of 60 the minutes stay at 0. */
  @property({ type: Number }) step?: number;
  @property({ attribute: false }) minDate?: DateInput | null;
  @property({ attribute: false }) maxDate?: DateInput | null;
  @property({ type: Boolean }) isSchedule = false;
  @property({ attribute: false }) clearable = true;
  @property({ reflect: true }) size = 'large';

  /** The time that is shown while there is no value. */
  private readonly opened = new Date();

  /**
   * The first input is the box for the hours. Before the first rendering there is none, and the
   * result is null.
   */
  override get inputElement(): HTMLElement | null {
    return this.renderRoot?.querySelector<HTMLElement>('input') ?? null;
  }

  /** Makes the time later by one step of hours or minutes, or by half a day. */
  incrementValue(date: DateInput = new Date(), unit: TimeUnit = 'h'): void {
    this.move(date, unit, 1);
  }

  /**
   * With "ampm" this does the same as incrementValue, as half a day is toggled and has no
   * direction.
   */
  decrementValue(date: DateInput = new Date(), unit: TimeUnit = 'h'): void {
    this.move(date, unit, -1);
  }

  /** The same time in the other half of the day, on devices with a 12-hour clock. */
  toggleAmPm(date: DateInput): Date {
    // Works on a copy, so the caller's date stays as it was. With a 24-hour clock that copy is
    // returned unchanged and no event is sent.
    const other = new Date(parseDate(date));
    if (is24HourClock()) return other;
    // The remainder keeps the result on the same calendar day: 9 becomes 21, and 21 becomes 33 %
    // 24 = 9.
    other.setHours((other.getHours() + 12) % 24);
    this.emit('amPmToggled', periodOf(other));
    return other;
  }

  /** Takes the shown time as today's, and closes the picker. */
  setCurrentTime(): void {
    const { shown } = this;
    const today = new Date();
    // The date part of an earlier value is dropped: 2026-03-02T09:30 is stored as 09:30 of the
    // present day. The closePicker event follows at once, without waiting for setValue to finish.
    today.setHours(shown.getHours(), shown.getMinutes(), 0, 0);
    void this.setValue(formatDate(today, STORED));
    this.emit('closePicker', true);
  }

  /**
   * A step of 0 counts as no step, so it gives 5 as well.
   */
  private get minuteInterval(): number {
    return this.step || MINUTES_INCREMENT_SIZE;
  }

  /**
   * Returns a new Date on each call, so callers may change it freely. Without a usable value it
   * falls back to the moment at which the field was created, and the display does not run on with
   * the clock.
   */
  private get shown(): Date {
    const value = this.localValue;
    const date = new Date(isDateValue(value) ? parseDate(value) : this.opened);
    if (this.minuteInterval === 60) date.setMinutes(0, 0, 0);
    return date;
  }

  /**
   * The arrow buttons, the arrow keys, the period buttons and the two public methods all end here.
   * The time is rounded to the step, moved, passed through holdBetween with the two limits, and
   * then stored. A disabled field stops here too, even when the call comes from outside.
   */
  private move(from: DateInput, unit: TimeUnit, direction: 1 | -1): void {
    if (this.disabled) return;
    const amount = direction * (unit === 'min' ? this.minuteInterval : 1);
    // Rounding comes before the move, so a time between two steps first lands on one. If 11:58
    // becomes 12:00, it has slipped from AM to PM. With a step of 5, setMinutes(-5) then takes it
    // back to 11:55, which toggles to 23:55 and not to 00:00.
    const start = roundToMinuteStep(from, this.minuteInterval);
    // Rounding must not move the time into the other half of the day.
    if (unit === 'ampm' && periodOf(start) !== periodOf(parseDate(from))) start.setMinutes(-this.minuteInterval);
    // Half a day goes through toggleAmPm, so the amPmToggled event is sent for the period buttons
    // too.
    const moved = unit === 'ampm' ? this.toggleAmPm(start) : addToDate(start, unit === 'min' ? 'mm' : 'h', amount);
    void this.setValue(formatDate(holdBetween(moved, this.minDate, this.maxDate), STORED));
  }

  protected override renderReadonly() {
    return html`
      <p>${formatTimeValue(this.value)}</p>
    `;
  }

  protected override renderEditable() {
    const is24Hour = is24HourClock();
    const { shown } = this;
    // On a 12-hour clock, 13 becomes 1, while 0 and 12 both leave a remainder of 0 and are shown
    // as 12.
    const hours = is24Hour ? shown.getHours() : shown.getHours() % 12 || 12;
    return html`
      <div class="heading">
        <span>${translateKey('ZUVEXATIME')}</span>
        ${hasDevicePicker() ? this.renderRow() : nothing}
      </div>
      <div class="panel" @focusin=${this.onFocusIn} @focusout=${this.onFocusOut}>
        <div class="input-container">
          ${this.renderBox('hours', 'HOURS', 'h', hours, is24Hour ? 23 : 12)}
          <span>:</span>
          ${this.renderBox('minutes', 'MINUTES', 'min', shown.getMinutes(), 59)}
        </div>
        ${is24Hour ? nothing : this.renderPeriods(periodOf(shown))}
        ${
          this.type === 'time'
            ? html`
                <zux-button color="app-color" ?disabled=${this.disabled} @click=${this.setCurrentTime}>
                  ${translateKey('ZUVEXAOK')}
                </zux-button>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * The input is read-only: digits can't be typed, and the value changes through the buttons
   * beside it or the up and down keys. It has the role of a spin button so that screen readers
   * announce the number with its label.
   */
  private renderBox(name: string, label: string, unit: TimeUnit, value: number, max: number) {
    const arrow = (direction: 1 | -1) =>
      iconButton({
        icon: direction > 0 ? 'arrow-up' : 'arrow-down',
        label: `${translateKey(label)}: ${translateKey(direction > 0 ? 'MORE' : 'LESS')}`,
        skipped: true,
        disabled: this.disabled,
        action: () => this.move(this.shown, unit, direction),
      });
    // With a step of 60 the box for the minutes gets no arrows and passes no unit to onKeyDown, so
    // its keys do nothing either.
    const canMove = unit === 'h' || this.minuteInterval < 60;
    return html`
      ${canMove ? arrow(-1) : nothing}
      <input
        name=${name}
        role="spinbutton"
        readonly
        inputmode="none"
        aria-label=${translateKey(label)}
        aria-valuenow=${value}
        aria-valuemax=${max}
        ?disabled=${this.disabled}
        .value=${twoDigits(value)}
        @keydown=${(event: KeyboardEvent) => this.onKeyDown(event, canMove ? unit : undefined)}
      />
      ${canMove ? arrow(1) : nothing}
    `;
  }

  /**
   * Clicking the period that is already chosen does nothing, since move would toggle it to the
   * other one.
   */
  private renderPeriods(current: string) {
    return html`
      <div class="periods" role="group">
        ${['AM', 'PM'].map(
          (period) => html`
            <button
              aria-pressed=${period === current}
              ?disabled=${this.disabled}
              @click=${() => period !== current && this.move(this.shown, 'ampm', 1)}
            >
              ${period}
            </button>
          `,
        )}
      </div>
    `;
  }

  /** A row that opens the device's own picker. */
  private renderRow() {
    return html`
      <span class="row">
        <button ?disabled=${this.disabled} @click=${this.onInputClick}>
          <zux-icon name="alarm" size="small"></zux-icon>
          ${formatTimeValue(this.shown)}
          <zux-icon name="arrow-down" size="small"></zux-icon>
        </button>
        ${
          this.clearable && this.value
            ? iconButton({ icon: 'cross', label: translateKey('CLEAR'), action: () => void this.setValue(null) })
            : nothing
        }
      </span>
    `;
  }

  /**
   * The click is stopped here, so listeners further up don't get it. Types other than "time" and
   * "date" ask for date and time together. When no answer comes back, the value stays as it is.
   */
  private readonly onInputClick = async (event: Event): Promise<void> => {
    event.stopPropagation();
    const answer = await askDevice({
      mode: this.type === 'time' ? 'time' : this.type === 'date' ? 'date' : 'datetime',
      date: roundToMinuteStep(this.shown, MINUTES_INCREMENT_SIZE),
      minDate: this.minDate,
      maxDate: this.maxDate,
      minuteInterval: this.minuteInterval,
      offersNow: !this.isSchedule,
    });
    if (answer) await this.setValue(formatDate(answer, STORED));
  };

  private onKeyDown(event: KeyboardEvent, unit?: TimeUnit): void {
    // Other keys give undefined and keep their normal effect, so Tab still leaves the box.
    const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key] as 1 | -1 | undefined;
    if (!direction || !unit) return;
    event.preventDefault();
    this.move(this.shown, unit, direction);
  }

  /**
   * Focus that moves between elements inside the field is ignored, so going from hours to minutes
   * doesn't count as entering again. When focus comes from outside the page, relatedTarget is
   * null, which is not contained, and onFocus runs.
   */
  private onFocusIn({ relatedTarget }: FocusEvent): void {
    if (!this.renderRoot.contains(relatedTarget as Node | null)) this.onFocus();
  }

  /**
   * The counterpart of onFocusIn: blur is reported when focus goes to an element outside this
   * field, or to none.
   */
  private onFocusOut(event: FocusEvent): void {
    if (!this.renderRoot.contains(event.relatedTarget as Node | null)) this.onBlur(event);
  }
}

/**
 * Noon counts as PM and midnight as AM.
 */
const periodOf = (date: Date): 'AM' | 'PM' => (date.getHours() < 12 ? 'AM' : 'PM');
