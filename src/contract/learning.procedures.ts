import type { EntityBase } from './wire';

/** What an attempt at a lesson has come to. The best one counts for the course. */
export interface AttemptOutcome {
  /** In percent; `completed` questions were answered. */
  score: { value: number; isPercentage: true; completed: number };
  points: number;
  validated: boolean;
}

/** How far one learner is in a package that was made elsewhere. */
export interface ScormRegistration {
  id: string;
  courseId?: string;
  learnerId?: string;
  /** In percent; only of packages that tell one. */
  score?: { scaled?: number };
  registrationSuccess?: 'PASSED' | 'FAILED' | 'UNKNOWN';
  registrationCompletion?: 'COMPLETED' | 'INCOMPLETE' | 'UNKNOWN';
  lastAccessDate?: string;
}

/** What somebody has answered within a package. */
export interface ScormInteraction {
  fieldTitle: string;
  value?: unknown;
  answer?: unknown;
  fieldValidity: boolean;
}

/** Who takes which course. Learners enrol themselves and leave again; others need the right to assign it. */
export interface LearningProcedures {
  /** One course for each plan and learner; those who have it already keep it, and are left out of the answer. */
  courseCreate: {
    /** `creatorRef` may also be the plan's creator, in whose name an invitation enrols. */
    params: { planIds: string[]; userIds: string[]; creatorRef?: string };
    data: EntityBase[];
  };
  /** Of these learners, or of the members of these groups who are in none of the plan's any more. Results stay. */
  courseDelete: {
    params: { planId: string; userIds?: string[]; groupIds?: string[] };
    data: { _id: string; users: { list: string[]; groups: string[] } };
  };
  /**
   * Takes an attempt once, however often it is sent: a known one gets its first answer again. The answers are marked anew:
   * the outcome that comes along is what the learner was shown without a network.
   */
  lessonFinish: {
    params: AttemptOutcome & {
      /** Of the attempt. */
      _id: string;
      descriptionRef: string;
      courseRef: string;
      lessonData: Record<string, unknown>;
      /** In seconds. */
      actualDuration: number;
      finishedDate: string | Date;
    };
    data: AttemptOutcome & { _id: string };
  };
  /** What was answered within a package between two moments. */
  extractAndTransformScormRuntimeInteractions: {
    params: { registration: ScormRegistration; since: string | Date; until: string | Date };
    data: ScormInteraction[];
  };
  /** The courses that the groups of these users bring; answers how many are new. */
  courseAutoCreate: { params: { userIds: string[] }; data: number };
  /**
   * Challenges somebody with questions out of a course that the caller has. Both put as many points at stake. Answers the
   * caller's side, which is a course with its `plan` and its `opponent`.
   */
  battleCreate: { params: { opponentRef: string; planRef: string; battlePoints: number }; data: EntityBase };
  /** Accepts ("toplay"), declines ("declined") or withdraws ("deleted") a battle, by the id of the caller's own side. */
  changeBattleStatus: { params: { courseId: string; status: string }; data: EntityBase };
  /**
   * How the caller has played, `duration` in seconds. The answers say how many were right; the score is what the player has
   * shown, and 0 for whoever gives up. The first result counts: a second one only brings the answer again.
   */
  saveBattleResult: {
    params: { planId: string; score: number; duration: number; answers: Record<string, unknown> };
    data: EntityBase;
  };
}
