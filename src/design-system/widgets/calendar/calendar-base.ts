/** The state of a calendar: what it shows and what is chosen on it. How it looks is up to the element that extends this class. */
import type { PropertyValues } from 'lit';
import { property, state } from 'lit/decorators.js';
import { type DateInput, addToDate, isDateAfter, isDateBefore, startOfUnit } from '@helpers/dates';
import { isMobileHost, isWebHost } from '@helpers/device';
import { ZuxElement } from '../../foundation/zux-element';
import {
  type CalendarUnit,
  type DayRange,
  type Period,
  dayNumber,
  isSameDay,
  periodAround,
  periodsAround,
  pickInRange,
  readDate,
} from './calendar-days';
import { type DayMarks, isSelectable, rangeNumbers } from './day-cells';

export type Step = 1 | -1;

export interface DateChange {
  date: Date;
  /** The first day of the month or week around the date. */
  startDate: Date;
  endDate: Date;
  mode: CalendarUnit;
  /** The first day of the months on the screen. */
  monthStartDay: Date;
  monthEndDay: Date;
}

/** How many months are added to the list on the desktop at a time. */
const MONTHS_TO_ADD = 3;

export abstract class CalendarBase extends ZuxElement {
  @property() displayMode: CalendarUnit = 'month';
  @property({ attribute: false }) activeDay?: DateInput | (DateInput | null | undefined)[] | null;
  @property({ type: Boolean }) isRange = false;
  @property({ attribute: false }) dateRange?: (DateInput | null | undefined)[] | null;
  @property({ attribute: false }) minDate?: DateInput | null;
  @property({ attribute: false }) maxDate?: DateInput | null;
  @property({ attribute: false }) markers: DateInput[] = [];
  /** Weekdays that can't be chosen, with the numbers of `Date.getDay`. */
  @property({ attribute: false }) closingDays: number[] = [];
  /** Shows one month at a time. Only a tap on a day chooses it: moving on to another month does not. */
  @property({ type: Boolean }) isDatePicker = false;
  /** Shows a week as a row of large days. */
  @property({ type: Boolean }) modernDatePicker = false;
  @property({ reflect: true }) size: 'medium' | 'small' | 'extra-small' = 'medium';

  @state() protected activeDayState = new Date();
  /** The day that was chosen in a date picker. */
  @state() protected chosenDay?: Date;
  @state() protected range: DayRange = {};
  /** The day that was reached with the arrow keys. */
  @state() protected focusedDay?: Date;
  /** For the list of months on the desktop: one day of each month. */
  @state() protected months: Date[] = [];
  protected shownMode?: CalendarUnit;
  protected mustShowActive = true;

  /** Makes a date the active day, around which the calendar shows the month or week. */
  async setActiveDay(date: DateInput): Promise<void> {
    const day = readDate(date);
    if (!day) return;
    this.chosenDay = day;
    this.mustShowActive = true;
    this.show(day);
  }

  async setDisplayMode(mode: CalendarUnit): Promise<void> {
    this.displayMode = mode;
    this.show(this.activeDayState);
  }

  protected override componentWillLoad(): void {
    const [lower, upper] = (this.dateRange ?? []).map(readDate);
    if (lower) this.range = { lower, upper };
    const given = readDate(Array.isArray(this.activeDay) ? this.activeDay[0] : this.activeDay);
    const earliest = readDate(this.minDate);
    this.chosenDay = given;
    this.show(this.within(given ?? (earliest && earliest > new Date() ? earliest : new Date())));
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (this.hasUpdated && this.displayMode !== this.shownMode) this.show(this.activeDayState);
  }

  protected get isStrip(): boolean {
    return this.modernDatePicker && this.displayMode === 'week';
  }

  protected get isExtraSmall(): boolean {
    return this.size === 'extra-small';
  }

  protected get isMobileForm(): boolean {
    return this.isDatePicker || isMobileHost(this);
  }

  /** Whether all months stand below each other. */
  protected get isList(): boolean {
    return !this.isMobileForm && this.displayMode === 'month' && !this.isExtraSmall;
  }

  /** Makes a day the active one, and reports which days are on the screen now. */
  protected show(day: Date): void {
    const mode = this.displayMode;
    const [previous, own, next] = periodsAround(day, mode) as [Period, Period, Period];
    if (!this.isList || this.months.length <= 3 || !this.isListed(day)) {
      this.mustShowActive ||= !this.isListed(day);
      this.months = [previous.start, own.start, next.start];
    }
    const month = periodAround(day, 'month');
    const isWeb = isWebHost(this);
    this.emit<DateChange>('dateChanged', {
      date: day,
      startDate: own.start,
      endDate: own.end,
      mode,
      monthStartDay: isWeb ? previous.start : month.start,
      monthEndDay: isWeb ? next.end : month.end,
    });
    this.activeDayState = day;
    this.focusedDay = undefined;
    this.shownMode = mode;
  }

  protected isListed(day: Date): boolean {
    return this.months.some((month) => monthKey(month) === monthKey(day));
  }

  protected within(day: Date): Date {
    const [earliest, latest] = [readDate(this.minDate), readDate(this.maxDate)];
    if (latest && isDateAfter(day, latest)) return latest;
    return earliest && isDateBefore(day, earliest) ? earliest : day;
  }

  protected stepTarget(step: Step): Date {
    const target = addToDate(this.activeDayState, this.displayMode, step);
    return this.within(this.isStrip ? (startOfUnit(target, 'week') as Date) : target);
  }

  protected step(step: Step): void {
    this.show(this.stepTarget(step));
    this.emit('swipeHorizontal', step > 0 ? 'next' : 'previous');
  }

  /** Whether no further month or week can be reached in this direction. */
  protected isAtEnd(step: Step): boolean {
    const target = this.stepTarget(step);
    if (!this.isDatePicker) return isSameDay(target, this.activeDayState);
    return +periodAround(target, this.displayMode).start === +periodAround(this.activeDayState, this.displayMode).start;
  }

  protected onSelectDay(day: Date): void {
    if (!isSelectable(day, this.marks())) return;
    this.emit('dayClicked', day);
    if (!this.isRange) {
      this.chosenDay = day;
      this.show(day);
      return;
    }
    const isFirst = !this.range.lower;
    this.range = pickInRange(this.range, day);
    this.focusedDay = day;
    const { lower, upper } = this.range;
    if (!isFirst) this.emit('dateRangeChanged', [{ date: lower }, { date: upper }]);
  }

  /** Moves the focus to a day, in another month if necessary. */
  async focusDay(day = this.tabStop): Promise<void> {
    const isShown = this.isList ? this.isListed(day) : isWithin(day, periodAround(this.activeDayState, this.displayMode));
    if (!isShown) this.show(day);
    this.focusedDay = day;
    await this.updateComplete;
    this.renderRoot.querySelector<HTMLElement>(`.day[tabindex="0"]`)?.focus();
  }

  protected get tabStop(): Date {
    return this.focusedDay ?? this.activeDayState;
  }

  protected marks(): DayMarks {
    const [earliest, latest] = [readDate(this.minDate), readDate(this.maxDate)];
    const active = this.isDatePicker ? this.chosenDay : this.activeDayState;
    return {
      today: dayNumber(new Date()),
      active: active && !this.isRange ? dayNumber(active) : undefined,
      tabStop: dayNumber(this.tabStop),
      earliest: earliest ? dayNumber(earliest) : 0,
      latest: latest ? dayNumber(latest) : Infinity,
      ...(this.isRange ? rangeNumbers(this.range) : {}),
      markers: new Set((this.markers ?? []).flatMap((date) => readDate(date) ?? []).map(dayNumber)),
      closingDays: this.closingDays ?? [],
      keepsMarkerPlace: !this.isExtraSmall,
    };
  }

  protected readonly onToday = (): void => {
    void this.setActiveDay(this.within(new Date()));
    this.emit('todaySelected', this.activeDayState);
  };

  protected onMode(mode: CalendarUnit): void {
    if (mode === this.displayMode) return;
    this.mustShowActive = true;
    void this.setDisplayMode(mode);
    this.emit('displayModeChanged', { mode });
  }

  protected addMonths(step: Step): void {
    const edge = (step > 0 ? this.months.at(-1) : this.months[0]) ?? this.activeDayState;
    const added = Array.from({ length: MONTHS_TO_ADD }, (_, index) => addToDate(edge, 'month', step * (index + 1))).filter(
      (month) => !isBeyond(periodAround(month, 'month'), readDate(this.minDate), readDate(this.maxDate)),
    );
    if (step < 0) added.reverse();
    const [first, last] = [added[0], added.at(-1)];
    if (!first || !last) return;
    this.months = step > 0 ? [...this.months, ...added] : [...added, ...this.months];
    this.emit('extraMonthsLoaded', {
      mode: this.displayMode,
      monthStartDay: periodAround(first, 'month').start,
      monthEndDay: periodAround(last, 'month').end,
    });
  }
}

export const monthKey = (day: Date): number => day.getFullYear() * 12 + day.getMonth();
const isWithin = (day: Date, { start, end }: Period): boolean => day >= start && day <= end;
const isBeyond = ({ start, end }: Period, earliest?: Date, latest?: Date): boolean =>
  Boolean((earliest && end < earliest) || (latest && start > latest));
