/** Marks what somebody has answered in a lesson by the rules of the player: the client has no say in what its answers are worth. */
import type { AttemptOutcome } from '@contract/learning.procedures';
import type { EntityBase } from '@contract/wire';
import { getSlideFields } from '@helpers/conditions/field-value';
import { questionsOf } from '@helpers/conditions/quiz-answers';
import { FormFieldType } from '@helpers/field-types';
import { isReadingLesson } from '@helpers/lessons';
import { type PlayedLesson, finishLesson } from '@forms/rules/lesson-outcome';
import type { FormField } from '@models/form-definition/definition';
import type { Caller, Database } from '../../backend';
import { scoreInPackage } from '../packages/registrations';
import { isObject } from '../../query/paths';

type Answers = Record<string, unknown>;
type Marked = AttemptOutcome & { answers: Answers };
type Claimed = AttemptOutcome & { lessonData: Answers };

/**
 * Marks an attempt. Whoever had no network may have answered an earlier version of the lesson: when the client's points and verdict are
 * those of such a version, that one counts. `since` is when the learner got the course.
 */
export function markedAttempt(
  database: Database,
  caller: Caller,
  lesson: EntityBase & PlayedLesson,
  { lessonData, points, validated }: Claimed,
  since: Date,
): Marked {
  const mark = (version: PlayedLesson): Marked => {
    const answers = answersIn(database, caller, version, lessonData);
    return { ...finishLesson(version, answers), answers };
  };
  const isClaimed = (marked: Marked): boolean => marked.points === points && marked.validated === validated;
  const now = mark(lesson);
  if (isReadingLesson(lesson.lessonType) || isClaimed(now)) return now;
  for (const version of formerVersions(database, lesson, since)) {
    const then = mark(version);
    if (isClaimed(then)) return then;
  }
  return now;
}

/** The versions of the lesson since then. Drafts without questions are left out: everybody would pass them. */
function* formerVersions(database: Database, lesson: EntityBase & PlayedLesson, since: Date): Generator<PlayedLesson, void> {
  let stoodUntil = Infinity;
  for (const { doc, _ect } of database.collection('missiondescriptions').history(lesson._id)) {
    const version = doc as PlayedLesson;
    const isSameKind = version.lessonType === lesson.lessonType && questionsOf(version.slides).length > 0;
    if (isSameKind && stoodUntil >= since.getTime()) yield version;
    stoodUntil = new Date(_ect as Date).getTime();
  }
}

/** A copy of the answers. For packages, the score is no higher than what was really reached there. */
function answersIn(database: Database, caller: Caller, { slides }: PlayedLesson, lessonData: Answers): Answers {
  const answers = structuredClone(Object.fromEntries(Object.entries(lessonData).filter(([name]) => !name.startsWith('_'))));
  const levels = answers['confidenceLevels'];
  if (levels !== undefined) answers['confidenceLevels'] = Array.isArray(levels) ? levels.filter(isObject) : [];
  for (const { name, type, scorm } of getSlideFields<FormField & { scorm?: { scormCloudId?: string } | null }>(slides)) {
    const entry = answers[name];
    if (type !== FormFieldType.scorm || !isObject(entry) || entry['value'] === undefined) continue;
    entry['value'] = Math.min(Number(entry['value']) || 0, scoreInPackage(database, caller.userId, scorm?.scormCloudId));
  }
  return answers;
}
