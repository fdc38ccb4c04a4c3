/** Computes the result of an attempt at a lesson, in the same way with and without a network. */
import type { AttemptOutcome } from '@contract/learning.procedures';
import { getSlideFields } from '@helpers/conditions/field-value';
import { answersNeeded, questionsOf } from '@helpers/conditions/quiz-answers';
import { FormFieldType } from '@helpers/field-types';
import { isConfidenceLesson, isReadingLesson } from '@helpers/lessons';
import { isEmptyValue } from '@helpers/objects';
import type { FormField } from '@models/form-field';
import type { FormPages } from './form-state';
import {
  type LessonSettings,
  type MarkedAnswer,
  calculateConfidencePoints,
  calculateScoringQuizz,
  confidencePoints,
  updateDataFieldType,
} from './marking';

export interface PlayedLesson {
  lessonType?: string;
  /** The points of the lesson. Null when its author has not set any. */
  points?: number | null;
  pointsPerQuestion?: number;
  /** The number of right answers that are needed to pass. */
  minValue?: number | null;
  slides?: FormPages['slides'] | null;
}

type Answers = Record<string, unknown> & Pick<LessonSettings, 'confidenceLevels'>;

const ANSWER_NAME = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** Computes the result of a lesson. Also marks the given answers as right or wrong, so that they can be shown. */
export function finishLesson(lesson: PlayedLesson, answers: Answers): AttemptOutcome {
  const { lessonType, pointsPerQuestion = 0, minValue, slides } = lesson;
  const points = lesson.points ?? 0;
  const fields = getSlideFields<FormField>(slides);
  updateDataFieldType(answers, fields, { confidenceLevels: answers.confidenceLevels, pointsPerQuestion });
  const marked: { score?: { total?: number; value?: number } } = {};
  calculateScoringQuizz(marked, slides ?? [], answers);
  const { total = 0, value: right = 0 } = marked.score ?? {};
  const share = total ? right / total : 1;
  const completed = fields.filter(({ name }) => !isEmptyValue((answers[name] as MarkedAnswer | undefined)?.value)).length;
  const isRead = isReadingLesson(lessonType);
  const isEnough = minValue ? right >= answersNeeded(minValue, total) : !fields.some((field) => isMissed(field, answers));
  return {
    score: { value: 100 * share, isPercentage: true, completed },
    points: isRead
      ? points
      : isConfidenceLesson(lessonType)
        ? (calculateConfidencePoints(slides ?? [], answers, pointsPerQuestion) ?? 0)
        : Math.round(points * share),
    validated: isRead || isEnough,
  };
}

/**
 * Whether the learner has missed the lowest score of a SCORM package. Packages without such a score always count as passed,
 * because some report none.
 */
const isMissed = ({ name, type, min }: FormField, answers: Answers): boolean =>
  type === FormFieldType.scorm && Number(min) > 0 && (answers[name] as MarkedAnswer | undefined)?.fieldValidity !== true;

/** The most points that can be earned with one attempt. */
export function mostPoints({ lessonType, points = 0, pointsPerQuestion = 0, slides }: PlayedLesson): number {
  if (!isConfidenceLesson(lessonType)) return points ?? 0;
  return questionsOf(slides).length * (pointsPerQuestion + confidencePoints('high', true));
}

/**
 * Counts the right answers in a stored attempt. It also contains counters and references, but only answers have ids of this
 * form as names.
 */
export const countCorrectAnswers = (lessonData: object | null | undefined): number =>
  Object.entries(lessonData ?? {}).filter(
    ([name, entry]) => ANSWER_NAME.test(name) && (entry as MarkedAnswer | null)?.fieldValidity === true,
  ).length;
