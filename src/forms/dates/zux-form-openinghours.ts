/** A field for the opening hours of a store, day by day. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { inputGroup } from '@design-system/foundation/fields/input-group';
import { is24HourClock } from '@helpers/clock';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { choicesOf, localPicker } from '../picking/local-picker';
import {
  DAYS,
  type Day,
  type DayHours,
  type DayState,
  MOST_PERIODS,
  type OpeningHours,
  type Period,
  closedWeek,
  endsOf,
  listedPeriods,
  minutesOf,
  nextPeriod,
  shownTime,
  startsOf,
  stateOf,
  timeOf,
  usualWeek,
  withStart,
  withState,
} from './opening-hours';
import { openingHoursStyles } from './zux-form-openinghours.styles';

/**
 * Each day is drawn from the stored week, and an edit of a day builds a new day that goes through
 * `changeDay`, while the footer buttons replace the whole week. Times are texts in the value, but
 * minutes while they are listed, compared and chosen.
 */
@customElement('zux-form-openinghours')
export class ZuxFormOpeningHours extends ZuxCompositeField<OpeningHours> {
  static override styles = [baseStyles, fieldStyles, openingHoursStyles];

  @property({ reflect: true }) size = 'medium';
  /**
   * Read once per element, and `texts` relies on that: its keys are minutes alone, so a text kept
   * for one clock style would be wrong for the other.
   */
  private readonly is24Hour = is24HourClock();
  /** The texts of times by their minutes. Most days have the same few times. */
  private readonly texts = new Map<number, string>();

  private get week(): OpeningHours {
    return (this.localValue as OpeningHours | null | undefined) ?? {};
  }

  protected override renderReadonly() {
    return html`
      <div class="week">${DAYS.map((day) => this.renderDay(day, this.renderHours(this.week[day])))}</div>
    `;
  }

  /**
   * Periods are listed only for OPENED; for other states the name says it all. The state in lower
   * case is also the class, so CLOSED gets the soft colour of `.closed`.
   */
  private renderHours(hours: DayHours | undefined) {
    const periods = listedPeriods(hours);
    const state = stateOf(hours);
    return html`
      <span class=${state.toLowerCase()}>${translateKey(state)}</span>
      ${
        state === 'OPENED'
          ? periods.map(
              ({ from, to }) => html`
                <span class="hours">${this.textOf(minutesOf(from))} – ${this.textOf(minutesOf(to))}</span>
              `,
            )
          : nothing
      }
    `;
  }

  protected override renderEditable() {
    const states = choicesOf('ALLDAY', 'OPENED', 'CLOSED');
    // The week is passed as a function, so that it is built on the click and not at every render.
    const action = (key: string, week: () => OpeningHours) => html`
      <zux-button
        size="small"
        fill="transparent"
        color="app-color"
        ?disabled=${this.disabled}
        @click=${() => this.setValue(week())}
      >
        ${translateKey(key)}
      </zux-button>
    `;
    // Choosing the state that a day already has changes nothing, so its periods are not rebuilt.
    return inputGroup(
      this,
      html`
        <div class="week">
          ${DAYS.map((day) => {
            const hours = this.week[day];
            const state = stateOf(hours);
            const choose = (next: DayState) => next !== state && this.changeDay(day, withState(hours, next));
            const label = translateKey(NAMES[day]);
            return this.renderDay(day, [
              localPicker({ label, values: states, value: state, choose, disabled: this.disabled, cssClass: 'state' }),
              state === 'OPENED' ? this.renderPeriods(day, listedPeriods(hours)) : nothing,
            ]);
          })}
        </div>
        <footer>${action('CLEARALL', closedWeek)} ${action('RESET', usualWeek)}</footer>
      `,
    );
  }

  private renderDay(day: Day, content: unknown) {
    return html`
      <section>
        <span class="day">${translateKey(NAMES[day])}</span>
        <div class="content">${content}</div>
      </section>
    `;
  }

  private renderPeriods(day: Day, periods: Period[]) {
    const change = (next: Period[]) => this.changeDay(day, { ...this.week[day], periods: next });
    // `index` counts in the list as it is drawn, and `with` and `toSpliced` copy that list, so the
    // array is not altered in place. Of three rows, the first two get a cross and the last one the
    // plus; a single row therefore has no cross.
    return periods.map((period, index) => {
      const replace = (next: Period) => change(periods.with(index, next));
      return html`
        <div class="period">
          ${this.renderTime('OPENSAT', period.from, startsOf, (start) => replace(withStart(period, start)))}
          <span>–</span>
          ${this.renderTime(
            'CLOSESAT',
            period.to,
            () => endsOf(period),
            (end) => replace({ ...period, to: timeOf(end) }),
          )}
          ${
            index === periods.length - 1
              ? this.renderAdd(periods, change)
              : this.renderSign('remove', 'DELETE', () => change(periods.toSpliced(index, 1)))
          }
        </div>
      `;
    });
  }

  private renderAdd(periods: Period[], change: (next: Period[]) => unknown) {
    // Without a next period, `renderSign` gets no action and disables the plus. The note about the
    // maximum appears only once there are MOST_PERIODS rows.
    const next = nextPeriod(periods);
    const isFull = periods.length >= MOST_PERIODS;
    return [
      this.renderSign('add', 'ADDPERIOD', next && (() => change([...periods, next]))),
      isFull
        ? html`
            <small>${translateKey('MAXSLOTSREACHED')}</small>
          `
        : nothing,
    ];
  }

  /** A button with a plus or a cross. It has no icon element, as a full week has 35 such buttons and would be drawn slowly. */
  private renderSign(cssClass: string, label: string, action?: () => unknown) {
    return html`
      <button
        type="button"
        class="sign ${cssClass}"
        aria-label=${translateKey(label)}
        ?disabled=${this.disabled || !action}
        @click=${action}
      ></button>
    `;
  }

  /** A button for a time. It is a plain button, as a week may have seventy of them. */
  private renderTime(label: string, time: string, timesOf: () => number[], choose: (minutes: number) => unknown) {
    // The list of times comes as a function because it is needed only after a click.
    // `currentTarget` is read in the handler itself, since the browser clears it once the event is
    // over, and `pickTime` waits for the import before it uses the button.
    const text = this.textOf(minutesOf(time));
    return html`
      <button
        type="button"
        class="time"
        aria-haspopup="listbox"
        aria-label=${`${translateKey(label)} ${text}`}
        ?disabled=${this.disabled}
        @click=${(event: Event) => this.pickTime(event.currentTarget as HTMLElement, minutesOf(time), timesOf(), choose)}
      >
        ${text}
      </button>
    `;
  }

  private async pickTime(
    button: HTMLElement,
    value: number,
    times: number[],
    choose: (minutes: number) => unknown,
  ): Promise<void> {
    // The picker is loaded when a time is first clicked, and not together with the field.
    const { pickFrom } = await import('../picking/pick-from');
    const values = times.map((minutes) => ({ _id: minutes, title: this.textOf(minutes) }));
    const chosen = await this.askInDialog(() => pickFrom(button, values, value));
    // A test for truth would drop the choice of 0 minutes. Anything that is not a number counts as
    // no choice, and picking the same time again saves nothing.
    if (typeof chosen === 'number' && chosen !== value) await choose(chosen);
  }

  private textOf(minutes: number): string {
    const text = this.texts.get(minutes) ?? shownTime(minutes, this.is24Hour);
    this.texts.set(minutes, text);
    return text;
  }

  private changeDay(day: Day, hours: DayHours): Promise<void> {
    return this.change({ [day]: hours });
  }
}

/**
 * As a `Record` over `Day`, the table must name every day or it does not compile. The order of the
 * rows comes from `DAYS`, not from here.
 */
const NAMES: Record<Day, string> = {
  mon: 'MONDAY',
  tue: 'TUESDAY',
  wed: 'WEDNESDAY',
  thu: 'THURSDAY',
  fri: 'FRIDAY',
  sat: 'SATURDAY',
  sun: 'SUNDAY',
};
