/** A field for a schedule that repeats: how often, at which hours and on which days, when it starts and when it ends. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { chainValidators } from '@design-system/foundation/fields/field-validators';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { inputGroup } from '@design-system/foundation/fields/input-group';
import '@design-system/foundation/fields/zux-form-input';
import '@design-system/foundation/fields/zux-form-radio';
import { type DateInput, currentTimeZone, parseDate, startOfUnit } from '@helpers/dates';
import { isEmptyValue } from '@helpers/objects';
import {
  type RecurrenceOptions,
  type RecurrenceSchedule,
  type RecurrenceValue,
  completeRecurrence,
  isRecurrenceSound,
} from '@helpers/recurrence';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import '@design-system/widgets/zux-tooltip';
import { choicesOf, localPicker } from '../picking/local-picker';
import {
  END_MODES,
  FREQUENCIES,
  LOADED,
  NEW_OPTIONS,
  WEEKDAYS,
  hourChoices,
  isScheduleValid,
  monthDays,
  monthModes,
  positions,
} from './recurrence-choices';
import './zux-form-date-time';
import { recurrenceStyles } from './zux-form-recurrence.styles';

/**
 * The options type allows month options to be absent; this is their shape once they are there.
 */
type MonthOptions = NonNullable<RecurrenceOptions['monthOptions']>;

/**
 * The getters options, schedule and timeZone read the local value and put defaults under it, so
 * the rows can be drawn before there is a value. Edits run the other way: a control calls
 * setOptions or setSchedule, which builds a complete new value from all three getters and hands it
 * to change. Parts are replaced and not altered in place, so an edit must pass through one of
 * these two methods.
 */
@customElement('zux-form-recurrence')
export class ZuxFormRecurrence extends ZuxCompositeField<RecurrenceValue> {
  static override styles = [baseStyles, fieldStyles, recurrenceStyles];

  @property({ reflect: true }) size = 'medium';

  /**
   * The spread is shallow. A key that is present but undefined covers its default, so an interval
   * that was emptied does not jump back to the default one. Nested parts such as weekOptions are
   * taken whole from the value.
   */
  private get options(): RecurrenceOptions {
    return { ...NEW_OPTIONS, ...(this.localValue as RecurrenceValue | null)?.options };
  }

  /** A schedule keeps its time zone when somebody in another one edits it, so that its hours do not move. */
  private get timeZone(): string {
    return (this.localValue as RecurrenceValue | null)?.timeZone ?? currentTimeZone();
  }

  /**
   * The end has a mode even when the value has no schedule at all. The start may be undefined,
   * which lacksStart relies on.
   */
  private get schedule(): RecurrenceSchedule {
    const { start, end } = (this.localValue as RecurrenceValue | null)?.schedule ?? {};
    return { start, end: { mode: 'DYNAMIC', ...end } };
  }

  /**
   * Puts the check of the whole schedule in front of the validator that exists after the inherited
   * preparation. The call to super therefore has to come first, or there might be nothing yet to
   * chain to.
   */
  protected override prepareValidation(): void {
    super.prepareValidation();
    const isComplete = (value: RecurrenceValue): boolean => isScheduleValid(value.schedule) && isRecurrenceSound(value);
    // An empty value passes here, so whether the field may stay empty is left to the validator
    // that follows in the chain.
    const isGood = (value: unknown): boolean => isEmptyValue(value) || isComplete(value as RecurrenceValue);
    if (this._validator) this._validator = chainValidators(isGood, this._validator);
  }

  /**
   * True when something has been filled in but no start date. An untouched field does not count,
   * so it gets neither the special message nor the mark on its row.
   */
  private get lacksStart(): boolean {
    return !isEmptyValue(this.localValue) && !this.schedule.start?.date;
  }

  /**
   * A message that was set on the field goes before the one about the start; any other error gets
   * the inherited text.
   */
  protected override invalidText(): string {
    return this.lacksStart && !this.invalidMessage ? translateKey('SCHEDULENEEDSSTART') : super.invalidText();
  }

  /**
   * Uses the same rows as the editable form, inside a disabled fieldset. An empty value gives no
   * output, as the defaults from the getters would otherwise look like a real schedule.
   */
  protected override renderReadonly() {
    return isEmptyValue(this.localValue)
      ? nothing
      : html`
          <fieldset disabled>${this.renderRows()}</fieldset>
        `;
  }

  protected override renderEditable() {
    return inputGroup(this, this.renderRows());
  }

  /**
   * The rows pass this on to their pickers, inputs and radio buttons, so a new control needs it
   * too.
   */
  private get isLocked(): boolean {
    return this.disabled || this.isFixed;
  }

  /**
   * The frequency decides whether a row for days appears: one for weeks, another for months, and
   * none for other frequencies. The unused places hold nothing instead of being left out. The
   * start and end rows so keep their index in the array, and Lit keeps their elements when the
   * frequency changes.
   */
  private renderRows() {
    const { frequency } = this.options;
    return [
      this.renderRow('REPEATEVERY', this.renderFrequencyRow()),
      frequency === 'ZUVEXAWEEK' ? this.renderRow('REPEATON', this.renderWeekRow()) : nothing,
      frequency === 'MONTH' ? this.renderRow('REPEATON', this.renderMonthRow()) : nothing,
      // Required, because a schedule needs a start.
      this.renderRow('SCHEDULESTART', this.renderStart(), 'SCHEDULESTARTTOOLTIP', true),
      this.renderRow('SCHEDULEEND', this.renderEnd()),
    ];
  }

  /**
   * The row is marked as missing when three things hold: the row is needed, the start is lacking
   * and the field shows its error. The asterisk is hidden from screen readers, and the help text
   * is repeated as the label of the icon so that it can be read without hovering.
   */
  private renderRow(label: string, content: unknown, help?: string, isNeeded = false) {
    return html`
      <div class=${`row ${isNeeded && this.lacksStart && this.showsError ? 'missing' : ''}`}>
        <span class="label">
          ${translateKey(label)}
          ${
            isNeeded
              ? html`
                  <span class="required" aria-hidden="true">*</span>
                `
              : nothing
          }
          ${
            help
              ? html`
                  <zux-tooltip hoverable clickable placement="top" .content=${translateKey(help)}>
                    <zux-icon name="help" size="small" role="img" tabindex="0" aria-label=${translateKey(help)}></zux-icon>
                  </zux-tooltip>
                `
              : nothing
          }
        </span>
        <div class="content">${content}</div>
      </div>
    `;
  }

  /**
   * Translates between two notions of empty: the input works with null, the recurrence value with
   * undefined. Emptying the box therefore calls change with undefined. The input's own marks for
   * valid and invalid are switched off.
   */
  private renderNumber(label: string, value: number | undefined, change: (value: number | undefined) => unknown) {
    return html`
      <zux-form-input
        type="number"
        min="1"
        size="medium"
        aria-label=${translateKey(label)}
        .hasIconPrefix=${false}
        .clearable=${false}
        .uiValidation=${{ valid: false, invalid: false }}
        .value=${value ?? null}
        ?disabled=${this.isLocked}
        @inputChanged=${({ detail }: CustomEvent<number | null>) => change(detail ?? undefined)}
      ></zux-form-input>
    `;
  }

  /**
   * Hands a parsed Date to change, or undefined when the date was cleared. The start row passes no
   * minDate; the end row passes the start date.
   */
  private renderDate(
    label: string,
    value: DateInput | null | undefined,
    minDate: DateInput | undefined,
    change: (date?: Date) => unknown,
    edge: 'start' | 'end',
  ) {
    return html`
      <zux-form-date-time
        type="datetime-local"
        size="medium"
        aria-label=${translateKey(label)}
        placeholder="DATE"
        .clearable=${false}
        .value=${value}
        .minDate=${minDate}
        edge=${edge}
        ?disabled=${this.isLocked}
        @inputChanged=${({ detail }: CustomEvent<DateInput | null>) => change(detail ? parseDate(detail) : undefined)}
      ></zux-form-date-time>
    `;
  }

  /**
   * A new frequency is stored with completion, since it may need day options that the old one did
   * not have. Hours are sorted as numbers on a copy: the default sort compares text and would put
   * 14 before 9. The note below appears when the schedule's zone is not that of this device, with
   * underscores as spaces, such as "America/New York".
   */
  private renderFrequencyRow() {
    const { interval, frequency, byhour } = this.options;
    // The hours may be stored as one number or as a list, and the picker needs a list: 9 becomes
    // [9], and undefined becomes [].
    const hours = [byhour ?? []].flat();
    return html`
      <div class="thirds">
        ${this.renderNumber('REPEATEVERY', interval, (next) => this.setOptions({ interval: next }))}
        ${localPicker({
          label: translateKey('REPEATEVERY'),
          values: choicesOf(...FREQUENCIES),
          value: frequency,
          disabled: this.isLocked,
          choose: (next: string) => this.setOptions({ frequency: next }, true),
        })}
        ${localPicker({
          label: translateKey('HOURS'),
          values: hourChoices(),
          value: hours,
          multiple: true,
          disabled: this.isLocked,
          choose: (next: number[]) => this.setOptions({ byhour: [...next].sort((a, b) => a - b) }),
        })}
      </div>
      ${
        this.timeZone === currentTimeZone()
          ? nothing
          : html`
              <p>${translateKey('CLOCKOFZONE', { zone: this.timeZone.replaceAll('_', ' ') })}</p>
            `
      }
    `;
  }

  private renderWeekRow() {
    return localPicker({
      label: translateKey('REPEATON'),
      values: choicesOf(...WEEKDAYS),
      multiple: true,
      disabled: this.isLocked,
      value: this.options.weekOptions?.byweekday ?? [],
      // Filtering the fixed list stores the days in the order of WEEKDAYS, whatever the order in
      // which they were chosen.
      choose: (days: string[]) => this.setOptions({ weekOptions: { byweekday: WEEKDAYS.filter((day) => days.includes(day)) } }),
    });
  }

  /**
   * A month repeats on a day number or on a weekday with a position, and the mode decides which
   * pickers are shown. Choosing in a picker also writes the mode that belongs to it, so the mode
   * and the chosen part are stored together. When several day numbers are stored, the picker shows
   * the first, and a new choice replaces the list by one number.
   */
  private renderMonthRow() {
    const { mode, bymonthday, byweekday } = this.options.monthOptions ?? {};
    const disabled = this.isLocked;
    // Merges the change over the present month options before completion, so choosing a week keeps
    // the weekday that was already there, and the other way round.
    const set = (parts: MonthOptions) => this.setOptions({ monthOptions: { ...this.options.monthOptions, ...parts } }, true);
    const label = translateKey('REPEATON');
    return html`
      <div class="thirds month">
        ${localPicker({
          label,
          values: monthModes(),
          value: mode ?? 'WEEKDAY',
          disabled,
          cssClass: 'wide',
          choose: (next: 'MONTHDAY' | 'WEEKDAY') => set({ mode: next }),
        })}
        ${
          mode === 'WEEKDAY'
            ? nothing
            : localPicker({
                label: translateKey('DAY'),
                values: monthDays(),
                value: [bymonthday].flat()[0],
                disabled,
                choose: (day: number) => set({ mode: 'MONTHDAY', bymonthday: day }),
              })
        }
        ${
          mode === 'MONTHDAY'
            ? nothing
            : [
                localPicker({
                  label,
                  values: positions(),
                  value: byweekday?.week,
                  disabled,
                  choose: (week: string) => set({ mode: 'WEEKDAY', byweekday: { ...byweekday, week } }),
                }),
                localPicker({
                  label: translateKey('DAY'),
                  values: choicesOf(...WEEKDAYS),
                  value: byweekday?.weekday,
                  disabled,
                  choose: (weekday: string) => set({ mode: 'WEEKDAY', byweekday: { ...byweekday, weekday } }),
                }),
              ]
        }
      </div>
    `;
  }

  /**
   * Choosing a start replaces the whole start object. A cleared date is stored as undefined, which
   * lacksStart then reports.
   */
  private renderStart() {
    const { start } = this.schedule;
    // A chosen day counts from its first hour on, but today only from now on.
    const set = (date?: Date) => {
      const now = new Date();
      // With the clock at 14:30, today at 00:00 becomes 14:30. Today at 18:00 has not passed and
      // stays, and so does yesterday, which lies before the start of today.
      const isPassed = date && date < now && date >= (startOfUnit(now, 'day') as Date);
      return this.setSchedule({ start: { date: isPassed ? now : date } });
    };
    return this.renderDate('SCHEDULESTART', start?.date, undefined, set, 'start');
  }

  /**
   * Both boxes for the end stay in the page and are hidden by mode, so their elements survive a
   * change of mode. The labels reach the radio buttons through slots named by index, and so they
   * follow the order of END_MODES. The earliest end date is the start, or LOADED while there is no
   * start.
   */
  private renderEnd() {
    const { start, end } = this.schedule;
    // Merges into the present end, so a count of 8 is still there after switching to a date and
    // back.
    const set = (parts: NonNullable<RecurrenceSchedule['end']>) => this.setSchedule({ end: { ...end, ...parts } });
    const isIt = (mode: string): boolean => end?.mode === mode;
    return html`
      <zux-form-radio
        size="medium"
        flow="column"
        aria-label=${translateKey('SCHEDULEEND')}
        .options=${END_MODES}
        .value=${end?.mode}
        ?disabled=${this.isLocked}
        @inputChanged=${({ detail }: CustomEvent<string>) => set({ mode: detail })}
      >
        ${END_MODES.map(
          (mode, index) => html`
            <span slot=${index}>${translateKey(`SCHEDULEEND${mode}`)}</span>
          `,
        )}
      </zux-form-radio>
      <div class="end" ?hidden=${!isIt('FIXEDBYCOUNT')}>
        ${this.renderNumber('SCHEDULEENDFIXEDBYCOUNT', end?.count, (count) => set({ count }))}
      </div>
      <div class="end" ?hidden=${!isIt('FIXEDBYDATE')}>
        ${this.renderDate('SCHEDULEENDFIXEDBYDATE', end?.date, start?.date ?? LOADED, (date) => set({ date }), 'end')}
      </div>
    `;
  }

  /** Changes the options. With `isCompleted`, a missing weekday is filled in. That is not done while the user changes the weekdays. */
  private setOptions(parts: RecurrenceOptions, isCompleted = false): Promise<void> {
    // The changed parts are merged in first, because completeRecurrence has to see the new
    // frequency or mode to know what is missing. Its result then replaces the options alone;
    // schedule and time zone stay as they were.
    const value = { options: { ...this.options, ...parts }, schedule: this.schedule, timeZone: this.timeZone };
    return this.change({ ...value, ...(isCompleted && { options: completeRecurrence(value) }) });
  }

  /**
   * Stores the options and the time zone as well, so choosing a start in an empty field also makes
   * the default options part of the value.
   */
  private setSchedule(parts: RecurrenceSchedule): Promise<void> {
    return this.change({ options: this.options, schedule: { ...this.schedule, ...parts }, timeZone: this.timeZone });
  }
}
