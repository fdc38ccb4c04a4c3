/** The lessons of a course as its page lists them, each with what the learner has reached. */
import { getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import type { Course } from '@models/course.model';
import type { Lesson } from '@models/lesson.model';
import type { Plan } from '@models/plan.model';
import type { LessonDescription } from './lesson-descriptions.service';

export type LessonResultRow = Pick<Lesson, '_id' | 'status' | 'validated' | 'score' | 'planRef' | 'points'>;

export interface CourseLessonEntry extends Omit<LessonDescription, 'status'> {
  /** Of the definition, as `_id`. */
  descriptionRef: string;
  description: LessonDescription;
  plan: Plan;
  planRef: string;
  /** Without its plan. */
  course?: Partial<Course>;
  courseRef: string | null;
  /** What the learner has earned; what there is to earn stands in `description`. */
  points: number;
  status?: string;
  validated?: boolean;
  score?: Lesson['score'];
  locked?: boolean;
  badges?: unknown[];
}

export interface CourseLessons {
  lessons: CourseLessonEntry[];
  /** Only those that were passed count. */
  finishedLessonsCount: number;
  availablePoints: number;
}

export const isWritten = ({ slides }: LessonDescription): boolean => getSlideFields(slides).length > 0;

const placeOf = ({ order }: LessonDescription): number => order ?? 0;

/** The way through a plan for somebody who does not have it yet. */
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
 * The first result of a lesson is the latest. In a journey each lesson opens with the one before. One whose author has not
 * begun to write it is open to nobody, and nobody waits for it.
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
    // It may be worth less by now.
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
