/** The lessons of a course as its page lists them, each with what the learner has reached. */
import { getSlideFields } from '@helpers/conditions/field-value';
import type { Course } from '@models/course.model';
import type { Lesson } from '@models/lesson.model';
import type { Plan } from '@models/plan.model';
import type { LessonDescription } from './lesson-descriptions.service';

export type LessonResultRow = Pick<Lesson, '_id' | 'status' | 'validated' | 'score' | 'planRef' | 'points'>;

export interface CourseLessonEntry extends Omit<LessonDescription, 'status'> {
  /** The id of the lesson's form, the same as `_id`. */
  descriptionRef: string;
  description: LessonDescription;
  plan: Plan;
  planRef: string;
  /** The learner's course, without its plan. */
  course?: Partial<Course>;
  courseRef: string | null;
  /** The points that the learner has earned. Those that he can earn are in `description`. */
  points: number;
  status?: string;
  validated?: boolean;
  score?: Lesson['score'];
  locked?: boolean;
  badges?: unknown[];
}

export interface CourseLessons {
  lessons: CourseLessonEntry[];
  /** Only passed lessons count. */
  finishedLessonsCount: number;
  availablePoints: number;
}

export const isWritten = ({ slides }: LessonDescription): boolean => getSlideFields(slides).length > 0;

const placeOf = ({ order }: LessonDescription): number => order ?? 0;

/** The lessons of a plan for somebody who has no course of it yet. */
export function entriesOf(plan: Plan, descriptions: readonly LessonDescription[], course?: Course): CourseLessonEntry[] {
  const { plan: _, ...own } = course ?? ({} as Partial<Course>);
  return [...descriptions]
    .sort((one, other) => placeOf(one) - placeOf(other))
    .map((description) => ({
      ...description,
      description: { ...description },
      descriptionRef: description._id,
      plan: { ...plan },
      planRef: plan._id,
      course: own,
      courseRef: course?._id ?? null,
      points: 0,
      status: undefined,
    }));
}

/**
 * The lessons of a course with the learner's results, of which the latest comes first. In a journey each lesson opens when
 * the one before is passed. A lesson that has no content yet stays closed and keeps no other one closed.
 */
export function courseLessons(
  course: Course & { plan: Plan },
  descriptions: readonly LessonDescription[],
  results: readonly LessonResultRow[],
): CourseLessons {
  const { plan } = course;
  const lessons = entriesOf(plan, descriptions, course);
  for (const entry of lessons) {
    const result = results.find(({ _id, planRef }) => _id === entry._id && planRef === course.planRef);
    if (!result) continue;
    const { status, validated, score, points } = result;
    // The lesson may give fewer points now than when it was passed.
    Object.assign(entry, { status, validated, score, points: Math.min(points ?? 0, entry.description.points ?? 0) });
  }
  const written = lessons.filter(({ description }) => isWritten(description));
  if (plan.enableJourney) {
    written.forEach((entry, at) => {
      const before = written[at - 1];
      if (before && (before.status !== 'finished' || before.validated !== true)) entry.locked = true;
      if (entry.status === 'finished') entry.locked = false;
    });
  }
  for (const entry of lessons) if (!written.includes(entry)) entry.locked = true;
  return {
    lessons,
    finishedLessonsCount: lessons.filter(({ validated }) => validated === true).length,
    availablePoints: descriptions.reduce((sum, { points }) => sum + (points ?? 0), 0),
  };
}
