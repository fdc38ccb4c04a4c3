import { Model } from './decorators';
import { Entity } from './shared/entity';
import { part, person, query } from './shared/relations';

/** The answer to one question. It is stored under the name of the question's field. */
export interface LessonAnswerEntry {
  value?: unknown;
  fieldType?: string;
  fieldTitle?: string;
  /** The right answer. */
  answer?: unknown;
  complexAnswer?: unknown;
  fieldValidity?: boolean;
  explanation?: string;
  confidenceLevel?: 'low' | 'medium' | 'high';
  earnedConfidencePoints?: number;
  earnedQuestionPoints?: number;
}

/** A learner's answers in one attempt at a lesson: the fields below, and one `LessonAnswerEntry` for each question. */
@Model({
  className: 'LessonData',
  collectionName: 'lessondatas',
  icon: 'lesson',
  ...query(part('missiondescription', ['title']), person('owner')),
})
export class LessonData extends Entity {
  userRef?: string;
  ownerRef?: string;
  missiondescriptionRef?: string;
  planRef?: string;
  courseRef?: string;
  locationRef?: string;
  points?: number;
  satisfactoryCount?: number;
  unsatisfactoryCount?: number;
  nonapplicableCount?: number;
  confidenceLevels?: { fieldName: string; confidenceLevel: string }[];
}
