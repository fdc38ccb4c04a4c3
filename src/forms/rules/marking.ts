/** Marks the answers to quizzes and audits: notes in each answer what was asked and whether it is right, and counts the results. */
import type { ScormRegistration } from '@contract/learning.procedures';
import { auditTypeOf, listOf } from '@helpers/conditions/choices';
import { getSlideFields } from '@helpers/conditions/field-value';
import { expectedOf, isAnswerCorrect, isQuestion, questionsOf } from '@helpers/conditions/quiz-answers';
import type { FormFieldType } from '@helpers/field-types';
import type { FormField } from '@models/form-field';
import type { FormPages } from './form-state';

export type ConfidenceLevel = 'high' | 'medium' | 'low';

export interface MarkedAnswer {
  value?: unknown;
  fieldType?: FormFieldType;
  fieldTitle?: string;
  fieldShareToFeed?: boolean;
  answer?: unknown;
  complexAnswer?: unknown;
  explanation?: string;
  /** Whether the answer is right. */
  fieldValidity?: boolean;
  /** "satisfactory", "unsatisfactory" or "nonapplicable". */
  valueType?: string;
  confidenceLevel?: ConfidenceLevel;
  earnedConfidencePoints?: number;
  earnedQuestionPoints?: number;
}

export interface LessonSettings {
  confidenceLevels?: { fieldName: string; confidenceLevel: ConfidenceLevel }[];
  pointsPerQuestion?: number;
}

/** A right answer earns most when the learner was sure of it, and a wrong one then costs as much. */
const CONFIDENCE_POINTS: Record<ConfidenceLevel, { right: number; wrong: number }> = {
  high: { right: 3, wrong: -3 },
  medium: { right: 1, wrong: -1 },
  low: { right: -2, wrong: 0 },
};

export function confidencePoints(level: string | undefined, isRight: boolean | undefined): number {
  if (!level || !Object.hasOwn(CONFIDENCE_POINTS, level)) return 0;
  return CONFIDENCE_POINTS[level as ConfidenceLevel][isRight ? 'right' : 'wrong'];
}

const CONFIDENCE_NAMES: Record<ConfidenceLevel, string> = {
  high: 'VERYCONFIDENT',
  medium: 'MODERATECONFIDENT',
  low: 'NOTCONFIDENT',
};

/** The key of the text that describes a level of confidence. */
export const confidenceDescriptionKey = (level: string | undefined): string | undefined =>
  level && Object.hasOwn(CONFIDENCE_NAMES, level) ? CONFIDENCE_NAMES[level as ConfidenceLevel] : undefined;

/** The points for an answer, which depend on how sure the learner was of it. */
export const confidenceQuestionPoints = (level: string | undefined, isRight: boolean, pointsPerQuestion = 0): number =>
  (isRight ? pointsPerQuestion : 0) + confidencePoints(level, isRight);

/** The answer of a SCORM field, in percent. Undefined when the package reports neither a score nor a result. */
export function scoreOfRegistration({ score, registrationSuccess }: ScormRegistration): number | undefined {
  if (score) return score.scaled ?? 0;
  return registrationSuccess ? (registrationSuccess === 'PASSED' ? 100 : 0) : undefined;
}

export const answerIsValid = isAnswerCorrect;

function entryOf(answers: object, { name }: Pick<FormField, 'name'>): MarkedAnswer | undefined {
  const entry = Object.hasOwn(answers, name) ? (answers as Record<string, unknown>)[name] : undefined;
  return typeof entry === 'object' && entry !== null ? entry : undefined;
}

const COUNTERS = {
  satisfactory: 'satisfactoryCount',
  unsatisfactory: 'unsatisfactoryCount',
  nonapplicable: 'nonapplicableCount',
};

/** Notes in each answer what was asked, whether it is right, and how it counts in an audit. */
export function updateDataFieldType(answers: object, fields: readonly FormField[], settings: LessonSettings = {}): void {
  const counts = Object.fromEntries(Object.values(COUNTERS).map((counter) => [counter, 0]));
  for (const field of fields) {
    const entry = entryOf(answers, field);
    if (!entry) continue;
    Object.assign(entry, describe(field));
    if (isQuestion(field)) entry.fieldValidity = answerIsValid(entry.value, expectedOf(field), field);
    if (!field.valuesType) continue;
    entry.valueType = auditTypeOf(field, entry.value);
    for (const option of listOf(entry.value)) {
      const counter = COUNTERS[auditTypeOf(field, option) as keyof typeof COUNTERS];
      if (counter) counts[counter]++;
    }
  }
  Object.assign(answers, counts);
  for (const { fieldName, confidenceLevel } of settings.confidenceLevels ?? []) {
    const entry = entryOf(answers, { name: fieldName });
    if (!entry) continue;
    entry.confidenceLevel = confidenceLevel;
    entry.earnedConfidencePoints = confidencePoints(confidenceLevel, entry.fieldValidity);
    entry.earnedQuestionPoints = entry.fieldValidity ? (settings.pointsPerQuestion ?? 0) : 0;
  }
}

function describe({ type, title, shareToFeed, answer, complexAnswer, explanation }: FormField): MarkedAnswer {
  return {
    fieldType: type,
    fieldTitle: title,
    ...(shareToFeed !== undefined && { fieldShareToFeed: shareToFeed }),
    ...(answer !== undefined && { answer }),
    ...(complexAnswer !== undefined && { complexAnswer }),
    ...(explanation !== undefined && { explanation }),
  };
}

/** Stores the number of questions and the number of right answers in the mission. */
export function calculateScoringQuizz(mission: { score?: object }, slides: FormPages['slides'], answers: object): void {
  const questions = questionsOf(slides);
  const right = questions.filter((field) => {
    const entry = entryOf(answers, field);
    return entry && answerIsValid(entry.value, expectedOf(field), field);
  });
  mission.score = { total: questions.length, value: right.length };
}

/** The points of answers that were already marked with `updateDataFieldType`. */
export function calculateConfidencePoints(
  slides: FormPages['slides'],
  answers: object | null | undefined,
  pointsPerQuestion = 0,
): number | undefined {
  if (!slides || !answers) return undefined;
  return getSlideFields(slides).reduce((points, field) => {
    const { confidenceLevel, fieldValidity } = entryOf(answers, field) ?? {};
    return points + confidencePoints(confidenceLevel, fieldValidity) + (fieldValidity ? pointsPerQuestion : 0);
  }, 0);
}
