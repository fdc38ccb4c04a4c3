/** What an attempt at a lesson comes to, with a network and without one. */
import type { AttemptOutcome } from '@contract/learning.procedures';
import { getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import { answersNeeded, questionsOf } from '@design-system/foundation/helpers/conditions/quiz-answers';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { isConfidenceLesson, isReadingLesson } from '@design-system/foundation/helpers/lessons';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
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
  /** Null when its author has left it open. */
  points?: number | null;
  pointsPerQuestion?: number;
  /** So many right answers are needed. */
  minValue?: number | null;
  slides?: FormPages['slides'] | null;
}

type Answers = Record<string, unknown> & Pick<LessonSettings, 'confidenceLevels'>;

const ANSWER_NAME = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** Marks the answers themselves, too, so that they can be shown. */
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

/** A package can ask for a score of its own. Those that ask for none are passed, for some tell no score. */
const isMissed = ({ name, type, min }: FormField, answers: Answers): boolean =>
  type === FormFieldType.scorm && Number(min) > 0 && (answers[name] as MarkedAnswer | undefined)?.fieldValidity !== true;

/** Nobody earns more with one attempt. */
export function mostPoints({ lessonType, points = 0, pointsPerQuestion = 0, slides }: PlayedLesson): number {
  if (!isConfidenceLesson(lessonType)) return points ?? 0;
  return questionsOf(slides).length * (pointsPerQuestion + confidencePoints('high', true));
}

/** Beside the answers a record holds counters and references: only answers have such names. */
export const countCorrectAnswers = (lessonData: object | null | undefined): number =>
  Object.entries(lessonData ?? {}).filter(
    ([name, entry]) => ANSWER_NAME.test(name) && (entry as MarkedAnswer | null)?.fieldValidity === true,
  ).length;
