/** The order of a learner's courses: overdue ones first, finished ones last. */
import { courseAvailableFromDate, lessonAvailableUntil } from '@helpers/availability';
import { translateStoredText } from '@helpers/text';
import type { Course } from '@models/course.model';
import type { Plan } from '@models/plan.model';

const HOUR = 3_600_000;

export const lessonsOf = ({ plan }: Pick<Course, 'plan'>): number => plan?.missiondescriptionsRef?.length ?? 0;

/** Whether all lessons of a course are passed. A course without lessons is not complete. */
export function isCourseComplete(course: Course): boolean {
  const done = course.finishedLessonsCount ?? course.missiondescriptionsRef?.finished?.length ?? 0;
  return lessonsOf(course) > 0 && done >= lessonsOf(course);
}

const byTitle = (a: Plan, b: Plan): number =>
  translateStoredText(a.title ?? '').localeCompare(translateStoredText(b.title ?? ''));

function windowOf({ plan, assignmentDate }: Course) {
  const start = courseAvailableFromDate(plan, assignmentDate)?.getTime();
  const due = lessonAvailableUntil(plan, assignmentDate)?.getTime();
  return { start, due, isAhead: start !== undefined && start > Date.now() };
}

export function compareCoursesByDate(a: Course, b: Course): number {
  if (!a.plan || !b.plan) return Number(!a.plan) - Number(!b.plan);
  const [isDone, isOtherDone] = [isCourseComplete(a), isCourseComplete(b)];
  if (isDone !== isOtherDone) return isDone ? 1 : -1;
  if (isDone) return byTitle(a.plan, b.plan);
  const [one, other] = [windowOf(a), windowOf(b)];
  if ((one.due === undefined && other.due === undefined) || (one.start === undefined && other.start === undefined)) {
    return byTitle(a.plan, b.plan);
  }
  if (one.due === undefined || one.start === undefined) return other.isAhead ? -1 : 1;
  if (other.due === undefined || other.start === undefined) return one.isAhead ? 1 : -1;
  if (one.isAhead !== other.isAhead) return one.isAhead ? 1 : -1;
  // Courses that are due within the same hour are sorted by their names.
  const hoursLate = (due: number): number => Math.trunc((Date.now() - due) / HOUR);
  const apart = one.isAhead ? Math.trunc((one.start - other.start) / HOUR) : hoursLate(other.due) - hoursLate(one.due);
  return apart || byTitle(a.plan, b.plan);
}

/** Courses that others have assigned come before those that the learner has chosen himself. */
export const compareByAssignment = (a: { isSelfAssigned?: boolean }, b: { isSelfAssigned?: boolean }): number =>
  Number(a.isSelfAssigned ?? false) - Number(b.isSelfAssigned ?? false);
