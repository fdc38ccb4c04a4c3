/** Takes attempts at lessons: each is kept, and the best one counts for the course. */
import type { AttemptOutcome } from '@contract/learning.procedures';
import type { ParamsOf } from '@contract/procedures';
import type { EntityBase } from '@contract/wire';
import { lessonAvailableFrom, type Window } from '@helpers/availability';
import { getSlideFields } from '@helpers/conditions/field-value';
import type { PlayedLesson } from '@forms/rules/lesson-outcome';
import type { Caller, Database } from '../../backend';
import { archiveName } from '../../database/names';
import { forbidden, notFound } from '../../http/errors';
import { textsIn } from '../../query/values';
import { refreshed, resultIdOf, resultsOf } from './courses';
import { markedAttempt } from './marked-attempts';

type Attempt = ParamsOf<'lessonFinish'>;

/** In seconds. Longer attempts count as this long, since averages are made of them. */
const LONGEST_ATTEMPT = 24 * 60 * 60;

/**
 * Keeps the attempt, updates the result of the lesson and refreshes the course in one write. All
 * checks come before it, so a refused attempt leaves nothing behind.
 */
export async function takeAttempt(
  database: Database,
  caller: Caller,
  attempt: Attempt,
): Promise<AttemptOutcome & { _id: string }> {
  const { _id, courseRef, descriptionRef } = attempt;
  const known = database.collection('lessondatas').get(_id);
  // The id comes from the client, so an attempt that is sent again gets its first outcome and is
  // not marked or stored twice.
  if (known) {
    if (known['ownerRef'] !== caller.userId) throw forbidden('This is the attempt of somebody else');
    return outcomeOf(known);
  }
  // Whoever learns without a network may send his results while the course is in the archive. They come back with it.
  const isArchived = !database.collection('courses').get(courseRef);
  // Course and plan are read from the same side, archive or not, and the course is written back
  // there.
  const [courses, plans] = ['courses', 'plans'].map((name) => (isArchived ? archiveName(name) : name)) as [string, string];
  const course = database.collection(courses).get(courseRef);
  // This also catches a course that is in neither collection, as its company is then undefined.
  if (course?._tenantRef !== caller.tenantId) throw notFound('You do not have this course any more');
  if (course['ownerRef'] !== caller.userId) throw forbidden('This is the course of somebody else');
  const plan = database.collection(plans).get(String(course['planRef']));
  const lesson = database.collection('missiondescriptions').get(descriptionRef);
  if (!plan || !lesson || !textsIn(plan['missiondescriptionsRef']).includes(descriptionRef)) {
    throw notFound('This lesson is not in the course any more');
  }
  if (lessonAvailableFrom(plan as Window, course['assignmentDate'] as Date)) throw forbidden('This course is not open yet');
  // Everybody would pass a lesson without questions.
  if (!getSlideFields((lesson as PlayedLesson).slides).length) throw forbidden('This lesson is still being written');

  // What the client says of points and verdict is only what it has shown.
  const since = new Date(course['assignmentDate'] as Date);
  // Answers are split off because they belong to the attempt; the result in `lessons` gets just
  // the figures.
  const { answers, ...marked } = markedAttempt(database, caller, lesson as EntityBase & PlayedLesson, attempt, since);
  const { points, validated } = marked;
  // A duration of -5 becomes 0, and one of 90000 seconds becomes 86400.
  const actualDuration = Math.min(Math.max(0, attempt.actualDuration), LONGEST_ATTEMPT);
  // A date in the future becomes now, and so does one that cannot be read, since its time is NaN.
  const finishedDate = new Date(Math.min(Date.now(), new Date(attempt.finishedDate).getTime() || Date.now()));
  const shared = {
    ownerRef: caller.userId,
    planRef: plan._id,
    courseRef,
    _tenantRef: caller.tenantId,
    _acl: { groups: { r: [], w: [] }, creator: caller.userId },
  };
  const outcome = { ...marked, actualDuration, finishedDate };
  const person = database.collection('user').get(caller.userId);
  // The answers are spread first: one named `points` or `_id` would otherwise replace the marked
  // value.
  const kept = {
    ...answers,
    ...shared,
    ...outcome,
    _id,
    userRef: caller.userId,
    missiondescriptionRef: descriptionRef,
    ...(person?.['locationRef'] !== undefined && { locationRef: person['locationRef'] }),
  };

  const resultId = resultIdOf(courseRef, descriptionRef);
  const former = database.collection('lessons').get(resultId);
  // With 80 points kept, an attempt with 60 or again 80 leaves the former figures; 81 replaces
  // them.
  const isBest = !former || points > Number(former['points'] ?? 0);
  // Once passed stays passed, even if a later attempt fails.
  const isPassed = validated || former?.['validated'] === true;
  // The order matters: the former result lies beneath, a better outcome covers it, and `validated`
  // comes after both, so that a better but failed attempt cannot take a pass away.
  const result = {
    ...former,
    ...shared,
    _id: resultId,
    type: 'lesson',
    status: 'finished',
    descriptionRef,
    group: textsIn(plan['group']),
    ...(isBest && outcome),
    validated: isPassed,
    ...(isPassed && lesson['badgeRef'] !== undefined && { badges: [lesson['badgeRef']] }),
  } as EntityBase;
  // The database still holds the former result of this lesson, so it is left out and the new one
  // is handed over instead.
  const others = resultsOf(database, plan, caller.userId).filter((other) => other._id !== resultId);
  // Written together, so that the course never counts a result that is not stored.
  await database.putTogether(
    { lessondatas: [kept as EntityBase], lessons: [result], [courses]: [refreshed(database, course, plan, [...others, result])] },
    { userId: caller.userId, operation: 'lesson' },
  );
  return outcomeOf(kept as EntityBase);
}

/**
 * Serves new and repeated attempts alike, so both get an answer of the same form.
 */
const outcomeOf = ({ _id, score, points, validated }: EntityBase): AttemptOutcome & { _id: string } =>
  ({ _id, score, points, validated }) as AttemptOutcome & { _id: string };
