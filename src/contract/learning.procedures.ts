import type { EntityBase } from './wire';
import { takes } from './takes';

/** The outcome of one attempt at a lesson. The best attempt counts for the course. */
export interface AttemptOutcome {
  /** `value` is in percent; `completed` says how many questions were answered. */
  score: { value: number; isPercentage: true; completed: number };
  points: number;
  validated: boolean;
}

/** How far one learner is in a course package that was made with another program. */
export interface ScormRegistration {
  id: string;
  courseId?: string;
  learnerId?: string;
  /** In percent; missing when the package reports no score. */
  score?: { scaled?: number };
  registrationSuccess?: 'PASSED' | 'FAILED' | 'UNKNOWN';
  registrationCompletion?: 'COMPLETED' | 'INCOMPLETE' | 'UNKNOWN';
  lastAccessDate?: string;
}

/** One answer that a learner has given within a course package. */
export interface ScormInteraction {
  fieldTitle: string;
  value?: unknown;
  answer?: unknown;
  fieldValidity: boolean;
}

/** A learner and his points. Ranks begin at 1; no two people have the same. */
export interface LearnerRank {
  _id: string;
  user: Pick<EntityBase, '_id' | 'username' | 'firstName' | 'lastName' | 'imageData'>;
  points: number;
  rank: number;
}

/**
 * Who takes which course, attempts at lessons, and battles. Learners may enrol themselves and leave again; assigning a
 * course to others needs the right to do so.
 */
export const learningProcedures = {
  /** Creates one course for each plan and learner. Learners who have the course already keep it, and are left out of the answer. */
  courseCreate: takes({
    planIds: 'texts',
    userIds: 'texts',
    /** The caller, or the plan's creator when a learner accepts an invitation. */
    creatorRef: 'text?',
  }).answers<EntityBase[]>(),
  /**
   * Takes learners out of a plan: either `userIds`, or those members of `groupIds` who are in none of the plan's groups any
   * more. Their results stay.
   */
  courseDelete: takes({ planId: 'text', userIds: 'texts?', groupIds: 'texts?' }).answers<{
    _id: string;
    users: { list: string[]; groups: string[] };
  }>(),
  /**
   * Stores an attempt at a lesson. An attempt that is sent again is stored once, and gets its first answer again. The
   * backend marks the answers anew: the outcome that is sent along is only what the learner was shown without a network.
   */
  lessonFinish: takes({
    /** The id of the attempt. */
    _id: 'name',
    descriptionRef: 'name',
    courseRef: 'name',
    lessonData: 'record',
    /** In seconds. */
    actualDuration: 'number',
    finishedDate: 'date',
    score: 'record',
    points: 'number',
    validated: 'flag',
  })
    .with<AttemptOutcome>()
    .answers<AttemptOutcome & { _id: string }>(),
  /** Answers what the learner answered within a course package between two moments. */
  extractAndTransformScormRuntimeInteractions: takes({ registration: 'record', since: 'date', until: 'date' })
    .with<{ registration: ScormRegistration }>()
    .answers<ScormInteraction[]>(),
  /**
   * Answers the learners with the most points, and those around the caller. With `tags` or `groups`, only those who have one of them are
   * ranked.
   */
  getLearnerRanks: takes({ tags: 'texts', groups: 'texts' }).answers<LearnerRank[]>(),
  /** Enrols users in the courses that are assigned to their groups. Answers how many enrolments are new. */
  courseAutoCreate: takes({ userIds: 'texts' }).answers<number>(),
  /**
   * Challenges a colleague with questions from a course that the caller has. Both put the same number of points at stake.
   * Answers the caller's side of the battle: a course with its `plan` and its `opponent`. The same challenge with the same
   * `challengeId` makes one battle, however often it is sent.
   */
  battleCreate: takes({
    challengeId: 'name?',
    opponentRef: 'name',
    planRef: 'name',
    battlePoints: 'number',
  }).answers<EntityBase>(),
  /** Accepts ("toplay"), declines ("declined") or withdraws ("deleted") a battle. `courseId` is the id of the caller's side. */
  changeBattleStatus: takes({ courseId: 'name', status: 'name' }).answers<EntityBase>(),
  /**
   * Stores how the caller has played a battle; `duration` is in seconds. The backend counts the right answers itself;
   * `score` is the score that the player was shown, and 0 for a player who gives up. Only the first result counts: a second
   * one just gets the same answer again.
   */
  saveBattleResult: takes({ planId: 'name', score: 'number', duration: 'number', answers: 'record' }).answers<EntityBase>(),
};
