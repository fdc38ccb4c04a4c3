/** A course is what one learner has of a plan: since when, until when, and how far. Only the backend writes it. */
import type { EntityBase } from '@contract/wire';
import { lessonAvailableUntil, type Window } from '@helpers/availability';
import type { Database } from '../../backend';
import { stableId } from '../../database/ids';
import { textsIn } from '../../query/values';

/** The same id for the same plan and user: a second click enrols nobody twice, and whoever comes back finds the old results. */
export const courseIdOf = (planId: string, userId: string): string => stableId('course', planId, userId);

/** The id of the record for a lesson of a course; it holds the best attempt. */
export const resultIdOf = (courseId: string, lessonId: string): string => stableId('result', courseId, lessonId);

export interface Progress {
  missiondescriptionsRef: { ongoing: string[]; finished: string[] };
  earnedPoints: number;
}

/**
 * How far the learner is, by his results; `results` has one record for each lesson. Nobody keeps more points than a lesson is worth by now.
 */
export function progressOf(
  plan: EntityBase,
  results: readonly EntityBase[],
  worthOf: (lessonId: string) => number = () => Infinity,
): Progress {
  const lessons = textsIn(plan['missiondescriptionsRef']);
  const passed = new Set(results.flatMap(({ validated, descriptionRef }) => (validated === true ? descriptionRef : [])));
  return {
    missiondescriptionsRef: {
      ongoing: lessons.filter((id) => !passed.has(id)),
      finished: lessons.filter((id) => passed.has(id)),
    },
    // A lesson that has left the plan takes its points along, here as on the learner's own page.
    earnedPoints: results
      .filter(({ descriptionRef }) => lessons.includes(String(descriptionRef)))
      .reduce((sum, { points, descriptionRef }) => sum + Math.min(Number(points) || 0, worthOf(String(descriptionRef))), 0),
  };
}

export const dueDateOf = (plan: EntityBase, assignmentDate: unknown): Date | null =>
  lessonAvailableUntil(plan as Window, assignmentDate as Date);

/** The best result of each lesson that somebody has taken in a plan. */
export const resultsOf = (database: Database, plan: EntityBase, ownerRef: string): EntityBase[] =>
  database.collection('lessons').find({ planRef: plan._id, ownerRef }, plan._tenantRef);

/** The course with what follows from its plan and results, as these are now. */
export function refreshed(
  database: Database,
  course: EntityBase,
  plan: EntityBase | undefined,
  results = plan ? resultsOf(database, plan, String(course['ownerRef'])) : [],
): EntityBase {
  const { dueDate: _, ...rest } = course;
  if (!plan) return rest as EntityBase;
  const dueDate = dueDateOf(plan, course['assignmentDate']);
  const worthOf = (id: string): number => Number(database.collection('missiondescriptions').get(id)?.['points']) || 0;
  return {
    ...rest,
    ...(dueDate && { dueDate }),
    ...progressOf(plan, results, worthOf),
    group: textsIn(plan['group']),
  } as EntityBase;
}

export function newCourse(database: Database, plan: EntityBase, ownerRef: string, creatorRef: string): EntityBase {
  const _id = courseIdOf(plan._id, ownerRef);
  // Whoever comes back has said already how he likes the course.
  const { rating, ratingComment } = database.collection('courses').latestVersion(_id)?.doc ?? ({} as EntityBase);
  const course = {
    _id,
    ...(rating !== undefined && { rating, ratingComment }),
    _tenantRef: plan._tenantRef,
    planRef: plan._id,
    ownerRef,
    creatorRef,
    assignmentDate: new Date(),
    _acl: { groups: { r: [], w: [] }, creator: creatorRef },
  };
  return refreshed(database, course as EntityBase, plan);
}
