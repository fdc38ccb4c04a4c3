/** Shows the days of a month or a week, and lets people choose one day or a range. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, query } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { repeat } from 'lit/directives/repeat.js';
import '../../foundation/components/zux-icon';
import '../../foundation/components/zux-ion-scroll';
import type { ZuxIonScroll } from '../../foundation/components/zux-ion-scroll';
import { iconButton, iconButtonStyles } from '../../foundation/fields/icon-button';
import { addToDate, startOfUnit } from '@helpers/dates';
import { isMobileHost, isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { coveringSelect } from '../../foundation/theme/covering-select';
import '../slides/zux-ion-slide';
import '../slides/zux-ion-slides';
import type { ZuxIonSlides } from '../slides/zux-ion-slides';
import '../zux-tag';
import type { Raising } from '../../foundation/zux-element';
import { CalendarBase, type DateChange, type Step, monthKey } from './calendar-base';
import { type CalendarUnit, type Period, daysLater, periodAround, periodsAround, readDate } from './calendar-days';
import { type DayMarks, dayOfEvent, renderDay, renderWeekdays, titleOf } from './day-cells';
import { calendarStyles } from './zux-calendar.styles';

/** The list on the desktop gets more months when less than this fraction of its height is left to scroll. */
const NEAR_END = 0.08;
/** The years that a date picker without bounds offers. */
const [YEARS_BACK, YEARS_AHEAD] = [110, 20];

/**
 * @fires dateChanged
 * @fires dateRangeChanged
 * @fires dayClicked
 * @fires swipeHorizontal
 * @fires displayModeChanged
 * @fires todaySelected
 * @fires extraMonthsLoaded
 */
@customElement('zux-calendar')
export class ZuxCalendar extends CalendarBase {
  /**
   * The calendar's own styles come last, so they win over the shared ones where selectors weigh
   * the same.
   */
  static override styles = [baseStyles, iconButtonStyles, coveringSelect, calendarStyles];

  /**
   * Looked up in the shadow root on each read, so it follows what is drawn now. It finds nothing
   * in the forms that have no list.
   */
  @query('.months') private monthList?: ZuxIonScroll;
  @query('zux-ion-slides') private slides?: ZuxIonSlides;

  protected override hostClasses() {
    // The stylesheet hangs on these classes: list gives the host the set height within which the
    // months scroll, and strip lays out the week of large days.
    return { strip: this.isStrip, list: this.isList, 'one-month': this.isDatePicker || this.isExtraSmall };
  }

  /** When months are added above the visible ones, these stay where they are on the screen. */
  protected override update(changed: PropertyValues): void {
    // The places have to be measured before super.update, which changes the DOM at once.
    const list = this.monthList;
    // An update without changed properties means another language, whose weeks may begin on another day.
    const seen = list && (changed.has('months') || !changed.size) ? placesSeen(list) : [];
    super.update(changed);
    const kept = seen.find(({ section }) => section.isConnected);
    // If a month at offset 0 was scrolled by 20 and months of 1050 pixels are added above, its
    // offset becomes 1050 and the list scrolls to 1070, so the same days stay under the eye.
    if (list && kept) list.scrollTop = kept.section.offsetTop + kept.scrolled;
  }

  protected override updated(changed: PropertyValues): void {
    // Months differ in their number of rows, and have more than a week, so the slides are measured again. The first time
    // they do that by themselves.
    const mayGrow = changed.has('displayMode') || changed.has('activeDayState');
    if (mayGrow && this.slides?.classList.contains('ready')) void this.slides.updateComplete.then(() => this.slides?.update());
    if (this.isStrip && isWebHost(this)) this.showActiveOfStrip();
    if (this.monthList) void this.settleList(this.monthList);
  }

  /**
   * Runs after every update that leaves a list on the page. Months added at its end cause another
   * update, so a high screen fills up step by step.
   */
  private async settleList(list: ZuxIonScroll): Promise<void> {
    // The list can scroll only once it has its styles.
    await list.updateComplete;
    if (this.mustShowActive) {
      // Cleared before scrolling, so that later updates leave people where they have scrolled to.
      this.mustShowActive = false;
      const active = list.querySelector<HTMLElement>(`[data-month="${monthKey(this.activeDayState)}"]`);
      // A month that is not in the list leads to the top.
      list.scrollTop = active?.offsetTop ?? 0;
    }
    // A high screen may show the end of the list from the start.
    this.growList();
  }

  /**
   * One listener serves the whole grid. A click on a weekday name finds no day and does nothing.
   */
  private readonly onClick = (event: Event): void => {
    const day = dayOfEvent(event);
    if (day) this.onSelectDay(day);
  };

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    const day = dayOfEvent(event);
    if (!day) return;
    // Where text runs from right to left, the next day stands on the left, so the two arrows swap
    // their meaning.
    const forward = document.dir === 'rtl' ? -1 : 1;
    const weekStart = startOfUnit(day, 'week') as Date;
    // Functions rather than dates, so only the move of the pressed key is calculated.
    const moves: Record<string, () => Date> = {
      ArrowLeft: () => daysLater(day, -forward),
      ArrowRight: () => daysLater(day, forward),
      ArrowUp: () => daysLater(day, -7),
      ArrowDown: () => daysLater(day, 7),
      Home: () => weekStart,
      End: () => daysLater(weekStart, 6),
      PageUp: () => addToDate(day, 'month', -1),
      PageDown: () => addToDate(day, 'month', 1),
    };
    const move = moves[event.key];
    // Other keys, such as Tab, pass on with their usual effect. For the keys handled here
    // preventDefault keeps the page from scrolling.
    if (!move && event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    // Moving only shifts the focus and chooses nothing. The target is first brought within the
    // bounds, and may lie in another month.
    if (move) void this.focusDay(this.within(move()));
    else this.onSelectDay(day);
  };

  protected override render() {
    // Three periods, of which the middle one is shown: for 16 September by month these are August,
    // September and October. The outer two are drawn only in slides.
    const periods = periodsAround(this.activeDayState, this.displayMode);
    const marks = this.marks();
    if (this.isStrip) return isWebHost(this) ? this.renderStrip(periods[1] as Period, marks) : this.renderSlides(periods, marks);
    if (this.isList) return [this.renderModes(), this.renderList(marks)];
    // A date picker stays without slides on a phone too, and is turned by its arrows.
    const isSliding = !this.isDatePicker && isMobileHost(this);
    return [
      this.isMobileForm || this.isExtraSmall ? nothing : this.renderModes(),
      this.renderHeader(periods[1] as Period),
      isSliding ? this.renderSlides(periods, marks) : this.renderPeriod(periods[1] as Period, marks),
    ];
  }

  private nameOf(period: Period): string {
    // In a week from 28 September to 4 October with 1 October chosen, the name is that of October.
    // A month without the chosen day is named by its own start.
    return titleOf(period, this.activeDayState);
  }

  private renderHeader(period: Period) {
    // On a phone the title is a button that folds the month into a week and back. Elsewhere it is
    // a label, which in a date picker also holds the list of years.
    const canSwitch = !this.isDatePicker && isMobileHost(this);
    const isMonth = this.displayMode === 'month';
    const title = this.nameOf(period);
    return html`
      <header>
        ${this.renderArrow(-1)}
        ${
          canSwitch
            ? html`
                <button class="title" aria-expanded=${isMonth} @click=${() => this.onMode(isMonth ? 'week' : 'month')}>
                  ${title}
                  <zux-icon name=${isMonth ? 'arrow-up' : 'arrow-down'} size="small"></zux-icon>
                </button>
              `
            : html`
                <label>
                  <span class="title" aria-live="polite">${title}</span>
                  ${this.isDatePicker ? this.renderYears() : nothing}
                </label>
              `
        }
        ${this.renderArrow(1)}
      </header>
    `;
  }

  /** Birthdays lie hundreds of months back. */
  private renderYears() {
    const [shown, now] = [this.activeDayState.getFullYear(), new Date().getFullYear()];
    // The shown year is always on offer, even outside of the bounds. With 2026 as both the shown
    // and the current year and no bounds, the list runs from 1916 to 2046.
    const first = Math.min(shown, readDate(this.minDate)?.getFullYear() ?? now - YEARS_BACK);
    const last = Math.max(shown, readDate(this.maxDate)?.getFullYear() ?? now + YEARS_AHEAD);
    if (first === last) return nothing;
    const choose = ({ target }: Event): void => {
      // Counted as a difference: from 2026 to 1990 is -36 years. The same day in that year may lie
      // outside of the bounds, so it is brought back within them.
      const years = Number((target as HTMLSelectElement).value) - shown;
      this.show(this.within(addToDate(this.activeDayState, 'year', years)));
    };
    // live compares with what the select holds now, since people change it themselves. On the
    // first drawing the value is set before the options exist, so the selected mark on the option
    // is needed too.
    return html`
      <zux-icon name="arrow-down" size="small"></zux-icon>
      <select aria-label=${translateKey('YEAR')} .value=${live(`${shown}`)} @change=${choose}>
        ${Array.from(
          { length: last - first + 1 },
          (_, index) => html`
            <option ?selected=${first + index === shown}>${first + index}</option>
          `,
        )}
      </select>
    `;
  }

  /**
   * A disabled arrow is hidden by the styles but keeps its room, so the title does not jump at the
   * bounds.
   */
  private renderArrow(step: Step) {
    return iconButton({
      icon: step > 0 ? 'arrow-right' : 'arrow-left',
      label: translateKey(step > 0 ? 'NEXT' : 'PREVIOUS'),
      cssClass: step > 0 ? 'next-month' : 'prev-month',
      size: 'medium',
      disabled: this.isAtEnd(step),
      action: () => this.step(step),
    });
  }

  /** The buttons between which people choose the view on the desktop. */
  private renderModes() {
    const mode = (title: string, value: CalendarUnit) => html`
      <button aria-pressed=${this.displayMode === value} @click=${() => this.onMode(value)}>${translateKey(title)}</button>
    `;
    return html`
      <div class="modes">
        <button @click=${this.onToday}>${translateKey('TODAY')}</button>
        ${mode('ZUVEXAWEEK', 'week')} ${mode('MONTH', 'month')}
      </div>
    `;
  }

  private renderPeriod(period: Period, marks: DayMarks) {
    // Medium calendars show up to three letters, as in Wed, and smaller ones a single W. The first
    // week supplies the names, so they follow the user's first day of the week.
    const letters = this.size === 'medium' ? 3 : 1;
    return html`
      <div class="grid" role="grid" aria-label=${this.nameOf(period)} @click=${this.onClick} @keydown=${this.onKeyDown}>
        ${renderWeekdays(period.weeks[0] ?? [], this.isExtraSmall ? 'dd' : 'ddd', letters)}
        ${period.weeks.map(
          (week) => html`
            <div class="week" role="row">${week.map((day) => renderDay(day, period, marks))}</div>
          `,
        )}
      </div>
    `;
  }

  private renderList(marks: DayMarks) {
    // The key lets repeat keep the element of each month when others are added before it. The
    // update method relies on this to find the visible month again.
    return html`
      <zux-ion-scroll class="months" @scroll=${this.growList}>
        ${repeat(
          this.months.map((month) => periodAround(month, 'month')),
          ({ start }) => monthKey(start),
          (period) => html`
            <section data-month=${monthKey(period.start)}>
              <h3 class="title">${this.nameOf(period)}</h3>
              ${this.renderPeriod(period, marks)}
            </section>
          `,
        )}
        <slot></slot>
      </zux-ion-scroll>
    `;
  }

  private readonly growList = (): void => {
    const list = this.monthList;
    // A hidden list has no height. Without this check it would count as near its end and keep
    // adding months.
    if (!list?.clientHeight) return;
    const near = list.clientHeight * NEAR_END;
    // In a list 500 pixels high, less than 40 left below adds later months, and less than 40 above
    // adds earlier ones. When both are true, as with too few months to scroll, the end comes
    // first.
    if (list.scrollHeight - list.clientHeight - list.scrollTop < near) this.addMonths(1);
    else if (list.scrollTop < near) this.addMonths(-1);
  };

  /** The shown month or week between its neighbours, which can be pulled in with a finger. */
  private renderSlides(periods: Period[], marks: DayMarks) {
    // The neighbours are inert, so neither focus nor taps reach their days before they are pulled
    // in.
    return html`
      <zux-ion-slides
        .initialSlide=${1}
        .options=${this.isStrip ? FREE : FIXED}
        @ionSlidesDidLoad=${this.onSlidesReady}
        @ionSlideDidChange=${this.onSlide}
        @ionSlideTransitionEnd=${stop}
        @ionSlideTouchEnd=${stop}
      >
        ${periods.map(
          (period, index) => html`
            <zux-ion-slide class="auto-height" ?inert=${index !== 1}>
              ${this.isStrip ? this.renderStripDays(period, marks) : this.renderPeriod(period, marks)}
            </zux-ion-slide>
          `,
        )}
      </zux-ion-slides>
    `;
  }

  /** Until the slides are ready, the styles show only the middle one. */
  private readonly onSlidesReady = (event: Event): void => {
    event.stopPropagation();
    // The template binds no class on this element, so the class set here outlasts later drawings.
    this.slides?.classList.add('ready');
  };

  private readonly onSlide = async (event: Event): Promise<void> => {
    event.stopPropagation();
    const { slides } = this;
    const index = await slides?.getActiveIndex();
    // The jump back to the middle can report a change too. It ends here, or the calendar would
    // step on again.
    if (!slides || index === undefined || index === 1) return;
    this.step(index > 1 ? 1 : -1);
    // From September a swipe reaches slide 2, October. The step makes October the middle period,
    // and only once that is drawn may the slides jump to 1 without animation, so the same month
    // stays in view.
    await this.updateComplete;
    await slides.slideTo(1, 0);
  };

  private renderStrip(period: Period, marks: DayMarks) {
    const earliest = readDate(this.minDate);
    // With minDate on 16 September, the week from the 14th has no arrow back, as the 13th is not
    // later. The week from the 21st has one, as the 20th is.
    const hasPrevious = !earliest || daysLater(period.start, -1) > earliest;
    return html`
      ${hasPrevious ? this.renderStripArrow(-1) : nothing}
      <zux-ion-scroll horizontalMode class="strip-days">${this.renderStripDays(period, marks)}</zux-ion-scroll>
      ${this.renderStripArrow(1)}
    `;
  }

  private renderStripArrow(step: Step) {
    return html`
      <button
        class=${step > 0 ? 'next-month' : 'prev-month'}
        aria-label=${translateKey(step > 0 ? 'NEXT' : 'PREVIOUS')}
        @click=${() => this.step(step)}
      >
        <zux-tag size="medium" color="light" icon=${step > 0 ? 'right' : 'left'} iconOnlyColor="dark"></zux-tag>
      </button>
    `;
  }

  private renderStripDays(period: Period, marks: DayMarks) {
    // A week period has a single row. Each day carries its own weekday and month, so no row of
    // weekday names is drawn.
    return html`
      <div class="grid" role="grid" aria-label=${this.nameOf(period)} @click=${this.onClick} @keydown=${this.onKeyDown}>
        <div class="week" role="row">${period.weeks[0]?.map((day) => renderDay(day, period, marks, true))}</div>
      </div>
    `;
  }

  private showActiveOfStrip(): void {
    const area = this.renderRoot.querySelector<HTMLElement>('.strip-days');
    const day = area?.querySelector<HTMLElement>('.active');
    if (!area || !day) return;
    // Looks at the right edge of the chosen day. In an area 300 wide, a day at 280 that is 64 wide
    // ends at 344, so the area scrolls to 280. A day whose right edge is in view leaves the scroll
    // position alone.
    const right = day.offsetLeft + day.offsetWidth;
    if (right < area.scrollLeft || right >= area.scrollLeft + area.clientWidth) area.scrollLeft = day.offsetLeft;
  }
}

/**
 * Kept outside of the class so that each drawing passes the same object. A new one each time would
 * count as changed options.
 */
const FIXED = { autoHeight: true };
const FREE = { freeMode: { enabled: true, sticky: true } };

/**
 * Keeps the events of the inner slides from reaching slides or listeners around the calendar.
 */
const stop = (event: Event): void => event.stopPropagation();
/** For each month that is not above the visible area yet, how far the list is scrolled past its beginning. */
const placesSeen = (list: HTMLElement): { section: HTMLElement; scrolled: number }[] =>
  [...list.querySelectorAll<HTMLElement>('section')]
    .map((section) => ({ section, scrolled: list.scrollTop - section.offsetTop }))
    .filter(({ section, scrolled }) => scrolled < section.offsetHeight);

/**
 * Tells TypeScript which class belongs to the tag, as for document.createElement, and what
 * dateChanged carries.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-calendar': Raising<ZuxCalendar, { dateChanged?: DateChange }>;
  }
}
