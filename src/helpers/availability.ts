/** When events and lessons are open, and how far a learner has come in a course. */
import {
  type DateInput,
  addToDate,
  dateDifference,
  dayOf,
  endOfUnit,
  isDateAfter,
  isDateBefore,
  parseDate,
  startOfUnit,
} from './dates';
import { translateKey } from './texts';

/** When a course can be taken. */
export interface Window {
  timeConstraintMode?: string | null;
  availableAfter?: number | null;
  availableFor?: number | null;
  availableFrom?: DateInput | null;
  availableTo?: DateInput | null;
  archived?: boolean;
}

/** How many days are left until an event, how many it still lasts or how long it is over, with the name of a colour for it. */
export function eventDaysLabel(event: { startDate?: DateInput | null; endDate?: DateInput | null }): {
  text: string;
  color: string;
} {
  const label = (key: string, color: string, n: number) => ({ text: translateKey(key, { n, smart_count: n }), color });
  if (!event.startDate || !event.endDate) return label('', 'text-color', 0);
  const [today, first, last] = [new Date(), event.startDate, event.endDate].map((date) => startOfUnit(date, 'day') as Date);
  if (isDateBefore(today, first)) return label('EVENTDAYSCOMING', 'text-color', dateDifference(first, today, 'day'));
  if (isDateAfter(today, last)) return label('EVENTDAYSAGO', 'app-color', dateDifference(today, last, 'day'));
  return label('EVENTDAYSLEFT', 'danger', dateDifference(last, today, 'day'));
}

/** The day on which a course opens for somebody whose time counts from `start`; null for a course without one. */
export function courseAvailableFromDate(course: Window | null | undefined, start: DateInput | null | undefined): Date | null {
  if (!course || course.archived || !start) return null;
  if (course.timeConstraintMode === 'calendar') return parseDate(course.availableFrom);
  const { timeConstraintMode, availableAfter } = course;
  return timeConstraintMode === 'timeperiod' && typeof availableAfter === 'number'
    ? addToDate(start, 'day', availableAfter)
    : null;
}

/** The last day of a lesson for somebody whose time counts from `start`; null for a lesson without one. */
export function lessonAvailableUntil(lesson: Window | null | undefined, start: DateInput | null | undefined): Date | null {
  if (!lesson || lesson.archived || !start) return null;
  // The last day ends by the clock of whoever learns.
  if (lesson.timeConstraintMode === 'calendar')
    return lesson.availableTo ? (endOfUnit(dayOf(lesson.availableTo), 'day') ?? null) : null;
  const { availableAfter, availableFor } = lesson;
  if (lesson.timeConstraintMode !== 'timeperiod' || typeof availableAfter !== 'number' || typeof availableFor !== 'number') {
    return null;
  }
  return addToDate(start, 'day', availableAfter + availableFor);
}

/** True while the lesson has not opened yet. */
export const lessonAvailableFrom = (lesson: Window | null | undefined, start: DateInput | null | undefined): boolean =>
  isDateAfter(courseAvailableFromDate(lesson, start), new Date());

/** How far a learner has come, from his lists of started and finished lessons; "-" without lessons. */
export function courseProgressState(stats: { ongoing?: unknown; finished?: unknown } | null | undefined): string {
  if (!Array.isArray(stats?.ongoing) || !Array.isArray(stats.finished)) return '';
  if (stats.finished.length) return stats.ongoing.length ? 'ongoing' : 'completed';
  return stats.ongoing.length ? 'notstarted' : '-';
}
