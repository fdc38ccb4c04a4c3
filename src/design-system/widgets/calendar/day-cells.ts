/** Draws the days of a calendar and finds the one that was tapped. */
import { html, nothing } from 'lit';
import { formatDate } from '@helpers/dates';
import { capitalizeFirst } from '@helpers/text';
import { type DayRange, type Period, dayNumber } from './calendar-days';

/** The special days of a calendar, given as numbers (see `dayNumber`), with which each day is compared. */
export interface DayMarks {
  today: number;
  active?: number;
  /** The only day that the Tab key reaches. */
  tabStop: number;
  earliest: number;
  latest: number;
  lower?: number;
  upper?: number;
  markers: ReadonlySet<number>;
  /** The numbers of the weekdays, as in `Date.getDay`. */
  closingDays: readonly number[];
  /** Leaves the room for a marker also under days that have none. */
  keepsMarkerPlace: boolean;
}

export const rangeNumbers = ({ lower, upper }: DayRange): Pick<DayMarks, 'lower' | 'upper'> => ({
  lower: lower && dayNumber(lower),
  upper: upper && dayNumber(upper),
});

export const isSelectable = (day: Date, { earliest, latest, closingDays }: DayMarks): boolean =>
  dayNumber(day) >= earliest && dayNumber(day) <= latest && !closingDays.includes(day.getDay());

/** The month of a period; for a week that has days of two months, that of the chosen day. */
export const titleOf = ({ start, end }: Period, chosen: Date): string =>
  capitalizeFirst(formatDate(chosen >= start && chosen <= end ? chosen : start, 'MMM YYYY'));

/** The day on which an event happened. */
export function dayOfEvent(event: Event): Date | undefined {
  const number = Number((event.target as Element).closest<HTMLElement>('.day')?.dataset['day']);
  return number ? new Date(Math.floor(number / 10_000), (Math.floor(number / 100) % 100) - 1, number % 100) : undefined;
}

export function renderWeekdays(week: Date[], pattern: string, letters: number) {
  return html`
    <div class="week weekdays" role="row">
      ${week.map(
        (day) => html`
          <span role="columnheader" aria-label=${formatDate(day, 'dddd')}>
            ${[...capitalizeFirst(formatDate(day, pattern))].slice(0, letters).join('')}
          </span>
        `,
      )}
    </div>
  `;
}

export function renderDay(day: Date, period: Period, marks: DayMarks, isNamed = false) {
  const number = dayNumber(day);
  const isOwn = day >= period.start && day <= period.end;
  const selectable = isSelectable(day, marks);
  const isMarked = marks.markers.has(number);
  const isChosen = number === marks.active || number === marks.lower || number === marks.upper;
  return html`
    <div
      class=${classesOf(number, marks, isOwn, selectable)}
      role="gridcell"
      data-day=${number}
      tabindex=${isOwn && number === marks.tabStop ? 0 : -1}
      aria-label=${formatDate(day, 'dddd LL')}
      aria-selected=${isChosen}
      aria-disabled=${!selectable}
      aria-current=${number === marks.today ? 'date' : nothing}
    >
      <span class="inner ${selectable ? '' : 'unavailable'}">
        ${
          isNamed
            ? html`
                <small>${formatDate(day, 'ddd')}</small>
                <b>${day.getDate()}</b>
                <small>${formatDate(day, 'MMM')}</small>
              `
            : day.getDate()
        }
      </span>
      ${
        isMarked || (marks.markers.size && marks.keepsMarkerPlace)
          ? html`
              <i class="marker ${isMarked ? '' : 'invisible'}"></i>
            `
          : nothing
      }
    </div>
  `;
}

function classesOf(number: number, marks: DayMarks, isOwn: boolean, selectable: boolean): string {
  const { lower, upper = lower } = marks;
  const isInRange = lower !== undefined && upper !== undefined && number >= lower && number <= upper;
  const isSingle = marks.upper === lower;
  const classes = {
    today: number === marks.today,
    active: number === marks.active,
    'grey-day': !isOwn || !selectable,
    'diff-month': !isOwn,
    'in-range': isInRange && !isSingle,
    'first-day': isInRange && !isSingle && number === lower,
    'last-day': isInRange && !isSingle && number === upper,
    'single-range': isInRange && isSingle,
  };
  return ['day', ...Object.entries(classes).flatMap(([name, isOn]) => (isOn ? name : []))].join(' ');
}
