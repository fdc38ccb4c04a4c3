/** Stages of pipelines that ask the backend about lessons. */
import type { PipelineStage } from '@contract/wire';

const SHOWN_OF_LESSON = [
  ...['_id', 'lessonType', 'preventRetry', 'planRef', 'plansRef', 'title', 'text', 'badgeRef', 'order', 'points'],
  ...['showAnswers', 'minValue', 'timerEnabled', 'duration', 'slides', 'group', 'badge'],
];
const QUIZZES = ['quizz', 'timedquizz'];
/** More than are shown, as those of courses that are not open yet are left out afterwards. */
const MOST_WITH_POINTS = 30;
const WINDOW = ['timeConstraintMode', 'availableAfter', 'availableFor', 'availableTo'];
const BEHIND = ['ownerRef', 'locationRef', 'missionRef'];

const stages = (...list: object[]): PipelineStage[] => list as PipelineStage[];
const flag = (field: string, value: unknown): object => ({ $cond: [{ $eq: [`$${field}`, value] }, 1, 0] });
const join = (from: string, localField: string, foreignField: string, as: string) => ({
  $lookup: { from, localField, foreignField, as },
});
const shown = (of: string, fields: readonly string[]) => Object.fromEntries(fields.map((field) => [`${of}.${field}`, 1]));

/** For the collection "lessons": one row for each lesson, with the results of all who took it. */
export const outcomes = (): PipelineStage[] =>
  stages(
    {
      $project: {
        _id: '$descriptionRef',
        actualDuration: 1,
        finished: flag('status', 'finished'),
        validated: flag('validated', true),
        rejected: flag('validated', false),
      },
    },
    {
      $group: {
        _id: '$_id',
        finished: { $sum: '$finished' },
        validated: { $sum: '$validated' },
        rejected: { $sum: '$rejected' },
        count: { $sum: 1 },
        averageDuration: { $avg: '$actualDuration' },
      },
    },
  );

/**
 * For the collection "lessondatas": one row that counts the right and wrong answers to each question, and names the people
 * who gave them.
 */
export function answers(fieldNames: readonly string[]): PipelineStage[] {
  const [values, sums]: Record<string, object>[] = [{}, {}];
  for (const name of fieldNames) {
    for (const [verdict, isRight] of [
      ['valid', true],
      ['unvalid', false],
    ] as const) {
      const isMeant = { $eq: [`$${name}.fieldValidity`, isRight] };
      const key = `${name}_${verdict}`;
      values[key] = { $cond: [isMeant, 1, 0] };
      sums[key] = { $sum: `$${key}` };
      for (const ref of BEHIND) {
        values[`${key}_${ref}`] = { $cond: [isMeant, `$${ref}`, null] };
        sums[`${key}_${ref}`] = { $addToSet: `$${key}_${ref}` };
      }
    }
  }
  return stages({ $project: { _id: '$missiondescriptionRef', ...values } }, { $group: { _id: 1, ...sums } });
}

/** For a learner's "lessons": quizzes that he can repeat for more points, those with the most points to win first. */
export const remainingPoints = (): PipelineStage[] =>
  stages(
    join('missiondescription', 'descriptionRef', '_id', 'description'),
    { $unwind: '$description' },
    { $match: { 'description.lessonType': { $in: QUIZZES }, 'description.preventRetry': { $ne: true } } },
    { $addFields: { points: { $ifNull: ['$points', 0] } } },
    { $addFields: { remainingPoints: { $subtract: ['$description.points', '$points'] } } },
    { $match: { remainingPoints: { $gt: 0 } } },
    join('plans', 'planRef', '_id', 'plan'),
    { $unwind: '$plan' },
    { $match: { 'plan.archived': { $ne: true }, 'plan.isActive': { $ne: false } } },
    join('courses', 'courseRef', '_id', 'course'),
    { $unwind: '$course' },
    { $sort: { remainingPoints: -1, courseRef: -1 } },
    { $limit: MOST_WITH_POINTS },
    join('badges', 'description.badgeRef', '_id', 'badge'),
    { $addFields: { 'description.badge': { $arrayElemAt: ['$badge', 0] } } },
    {
      $project: {
        descriptionRef: 1,
        planRef: 1,
        courseRef: 1,
        score: 1,
        points: 1,
        wasPassed: '$validated',
        remainingPoints: 1,
        ...shown('description', SHOWN_OF_LESSON),
        ...shown('plan', ['_id', 'title', 'points', 'enableJourney', '_ect', 'availableFrom', ...WINDOW]),
        ...shown('course', ['_id', 'ownerRef', 'planRef', 'assignmentDate', '_ect', '_lmt']),
      },
    },
  );

/** For a learner's "courses": how many lessons each has, how many were taken, and when it last changed. */
export const lessonCounts = (): PipelineStage[] =>
  stages(
    join('plans', 'planRef', '_id', 'plans'),
    join('missiondescription', 'planRef', 'plansRef', 'descriptions'),
    join('lessons', '_id', 'courseRef', 'lessons'),
    {
      $project: {
        assignmentDate: 1,
        all: { $size: '$descriptions' },
        finished: { $size: '$lessons' },
        updateDate: { $max: ['$assignmentDate', { $max: '$lessons.finishedDate' }, { $max: '$descriptions._lmt' }] },
        plan: { $arrayElemAt: ['$plans', 0] },
      },
    },
    {
      $project: {
        assignmentDate: 1,
        updateDate: 1,
        all: 1,
        finished: 1,
        ...shown('plan', ['_id', 'archived', ...WINDOW]),
      },
    },
  );

/** For finished "lessons": each badge once, without those that were deleted. */
export const distinctBadges = (): PipelineStage[] =>
  stages(
    { $unwind: '$badges' },
    { $group: { _id: '$badges' } },
    join('badges', '_id', '_id', 'badge'),
    { $unwind: '$badge' },
    { $count: 'count' },
  );

export const quizzes = (): PipelineStage[] =>
  stages(
    join('missiondescription', 'descriptionRef', '_id', 'description'),
    { $unwind: '$description' },
    { $match: { 'description.lessonType': { $in: QUIZZES } } },
    { $count: 'count' },
  );

export const learners = (): PipelineStage[] => stages({ $group: { _id: '$ownerRef' } }, { $count: 'count' });
