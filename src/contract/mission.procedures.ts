import type { EntityBase, Where } from './wire';

/** The answers to a mission, by the names of its form's fields. */
type Answers = Record<string, unknown>;

/**
 * Names one submission. Whoever got no answer sends the same one again: the backend takes it once and answers as before.
 */
interface Repeatable {
  submissionId?: string;
  /**
   * Earlier submissions of the same work that may have arrived, since their answers got lost. Where one of them has, this one
   * corrects it, until somebody has gone on from there.
   */
  replaces?: string[];
}

/** What became of many missions, with their stores and owners. */
export interface ManyMissions {
  done: EntityBase[];
  /** Of a mission that is gone only the id is known. */
  refused: { mission: EntityBase; error: { name: string; message: string } }[];
}

/** What people do with missions. Names of refusals: `MissionRefusal`. */
export interface MissionProcedures {
  /**
   * Answers the mission with its `description`, pages included, and with `originalData` when there is an earlier mission of
   * the same campaign and store. A poll, or a mission that renews itself on booking, stays open: then it is a copy. Most
   * polls take one answer of each person.
   */
  missionBook: {
    params: {
      id: string;
      isCalendar?: boolean;
      bookedUntil?: string;
      originalId?: string;
      republishedWithAnswers?: boolean;
      /** The id of the booking on the device: booked again under it, the same mission comes back. */
      offlineId?: string;
    };
    data: EntityBase;
  };
  /** Null when the mission is gone: a copy, or an open request of the caller. */
  missionUnbook: { params: { id: string }; data: EntityBase | null };
  missionAssign: { params: { id: string; userRef: string }; data: EntityBase };
  /** Without a date the mission is no longer scheduled. */
  missionSchedule: { params: { id: string; duedate?: string | null }; data: EntityBase };
  /** Mails the result of a mission; answers how many people get it. */
  missionSendResult: { params: { id: string; emails: string[]; comment?: string }; data: number };
  /** Hands an assigned mission to whoever assigned it, for review. */
  missionSaveData: { params: { id: string; missiondata: Answers } & Repeatable; data: EntityBase };
  /**
   * Keeps a draft. Answers that are not sent stay as they are. `progress` says how much is filled in, in percent. With
   * `isPartDone` the mission is no longer shared with the caller; a part that comes after the mission was finished adds the
   * answers that it lacks.
   */
  missionSaveRawData: {
    params: { id: string; missiondata: Answers; workflowState?: unknown; progress?: number; isPartDone?: boolean } & Repeatable;
    data: EntityBase;
  };
  /** Creates or replaces a mission together with its answers, and gives these back. */
  missionSaveServiceData: {
    params: { mission: Partial<EntityBase>; missiondata: Answers } & Repeatable;
    data: EntityBase;
  };
  /** The backend works out the scores; clients still send theirs. `nextRef` is the mission that is open in its place. */
  missionFinish: {
    params: {
      id: string;
      missiondata: Answers;
      score?: unknown;
      extraScores?: unknown;
      validated?: boolean | null;
    } & Repeatable;
    data: EntityBase & { nextRef?: string };
  };
  /** Other answers to a finished mission, for those who judge it. All that follows from them is worked out anew. */
  missionCorrect: { params: { id: string; missiondata: Answers }; data: { mission: EntityBase; missiondata: EntityBase } };
  /**
   * Stores a move of a mission that goes through a workflow, with the answers that were changed. `basedOn` is the `_lmt` of
   * the mission from which it was made: others may have moved it since, and then it is refused with "WORKFLOWCHANGED".
   */
  missionWorkflowSaveWithData: {
    params: {
      mission: Partial<EntityBase> & { _id: string };
      missiondata: Answers;
      basedOn?: string;
      missionFields?: string[];
      missionInclude?: unknown[];
      missiondataFields?: string[];
      missiondataInclude?: unknown[];
    } & Repeatable;
    data: { mission: EntityBase; missiondata: EntityBase };
  };
  /** `status` true validates, false rejects. `republish` makes a new mission of a rejected one. */
  missionValidate: {
    params: {
      id: string;
      status: boolean;
      reason?: string;
      reasonKey?: string;
      rating?: number;
      republish?: boolean;
      republishWithAnswers?: boolean;
    };
    data: EntityBase;
  };
  /** The same for many, each as by itself. */
  missionsBook: { params: { ids: string[] }; data: ManyMissions };
  missionsSchedule: { params: { ids: string[]; duedate?: string | null }; data: ManyMissions };
  missionsValidate: {
    params: Omit<MissionProcedures['missionValidate']['params'], 'id'> & { ids: string[] };
    data: ManyMissions;
  };
  /** The average score of a campaign's finished missions that fit. */
  getCampaignScore: { params: { campaignId: string; query?: Where }; data: { score: number } };
}

/** Why the backend does not take what was done with a mission. */
export type MissionRefusal =
  | 'MISSIONDOESNOTEXIST'
  | 'MISSIONFORMGONE'
  | 'MISSIONALREADYBOOKED'
  | 'MISSIONNOTBOOKABLE'
  | 'MISSIONFINISHEDBYOTHERS'
  | 'MISSIONPAUSED'
  | 'POLLANSWERED'
  | 'CANNOT_FINISH_FINISHED'
  | 'CANNOT_SAVERAW_FINISHED_MISSION'
  | 'WORKFLOWCHANGED';
