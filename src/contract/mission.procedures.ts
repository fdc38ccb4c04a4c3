import type { EntityBase, Where } from './wire';

/** The answers to a mission, by the names of its form's fields. */
type Answers = Record<string, unknown>;

/**
 * `submissionId` names one submission. A client that got no answer sends the same submission again: the backend stores it
 * once, and answers as before.
 */
interface Repeatable {
  submissionId?: string;
  /**
   * The ids of earlier submissions of the same work whose answers got lost, so that the backend may have stored them. If it
   * has stored one, this submission corrects it, unless somebody has gone on working from there.
   */
  replaces?: string[];
}

/** The outcome of a call for many missions. The missions come with their stores and owners. */
export interface ManyMissions {
  done: EntityBase[];
  /** A mission that no longer exists has only its id here. */
  refused: { mission: EntityBase; error: { name: string; message: string } }[];
}

/** What people do with missions. `MissionRefusal` lists the names of the errors with which these procedures fail. */
export interface MissionProcedures {
  /**
   * Books a mission for the caller. Answers it with its `description`, including the form's pages, and with `originalData`
   * when there is an earlier mission of the same campaign and store. A poll, or a mission that renews itself on booking,
   * stays open for others: then the caller gets a copy, and the same one again while it is booked. Most polls take one answer
   * per person. With `copyId` he gets the copy that has this id, or a new one; with `continues` as well, rather the one that he has booked.
   */
  missionBook: {
    params: {
      id: string;
      isCalendar?: boolean;
      bookedUntil?: string;
      originalId?: string;
      republishedWithAnswers?: boolean;
      copyId?: string;
      continues?: boolean;
    };
    data: EntityBase;
  };
  /** Gives a booked mission back. Answers null when the mission was deleted: it was a copy, or an open request of the caller. */
  missionUnbook: { params: { id: string }; data: EntityBase | null };
  missionAssign: { params: { id: string; userRef: string }; data: EntityBase };
  /** Plans a mission for a date; without a date the mission is no longer planned. */
  missionSchedule: { params: { id: string; duedate?: string | null }; data: EntityBase };
  /** Mails the result of a mission. Answers how many people get the mail. */
  missionSendResult: { params: { id: string; emails: string[]; comment?: string }; data: number };
  /** Hands in an assigned mission for review by the person who assigned it. */
  missionSaveData: { params: { id: string; missiondata: Answers } & Repeatable; data: EntityBase };
  /**
   * Stores answers as a draft. Earlier answers that are not sent along stay as they are. `progress` says how much is filled
   * in, in percent. `isPartDone` ends the caller's part of a shared mission; if the mission was finished before the part
   * arrives, the part only adds answers that the mission lacks.
   */
  missionSaveRawData: {
    params: { id: string; missiondata: Answers; workflowState?: unknown; progress?: number; isPartDone?: boolean } & Repeatable;
    data: EntityBase;
  };
  /** Creates or replaces a mission together with `missiondata`, and returns `missiondata` as it was stored. */
  missionSaveServiceData: {
    params: { mission: Partial<EntityBase>; missiondata: Answers } & Repeatable;
    data: EntityBase;
  };
  /**
   * Finishes a mission. The backend computes the scores itself, though clients still send theirs. `nextRef` is the id of the
   * new open mission that takes the place of this one.
   */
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
  /**
   * Replaces the answers of a finished mission, for people who may validate it. Scores and everything else that follows from
   * the answers are computed anew.
   */
  missionCorrect: { params: { id: string; missiondata: Answers }; data: { mission: EntityBase; missiondata: EntityBase } };
  /**
   * Stores a step of a mission in its workflow, with the changed answers. `basedOn` is the `_lmt` that the mission had when
   * the user began: if somebody else has changed it since, the call fails with "WORKFLOWCHANGED".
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
  /**
   * Validates a finished mission (`status` true) or rejects it (false). `republish` makes a new mission in place of a
   * rejected one.
   */
  missionValidate: {
    params: {
      id: string;
      status: boolean;
      reason?: string;
      reasonKey?: string;
      rating?: number;
      republish?: boolean;
      republishWithAnswers?: boolean;
      /** The verdict that the caller knows: "true", "false", or "" for none. Another one is not replaced. */
      former?: string;
    };
    data: EntityBase;
  };
  /** `missionBook`, `missionSchedule` and `missionValidate` for many missions; each mission succeeds or fails by itself. */
  missionsBook: { params: { ids: string[] }; data: ManyMissions };
  missionsSchedule: { params: { ids: string[]; duedate?: string | null }; data: ManyMissions };
  missionsValidate: {
    params: Omit<MissionProcedures['missionValidate']['params'], 'id'> & { ids: string[] };
    data: ManyMissions;
  };
  /**
   * Mails the answers of many missions. `count` is the number of mails. A call that is repeated with the same `sendingId`, since its answer
   * was lost, mails only what was not yet mailed to these addresses.
   */
  missionsSendResult: {
    params: Omit<MissionProcedures['missionSendResult']['params'], 'id'> & { ids: string[]; sendingId: string };
    data: ManyMissions & { count: number };
  };
  /** Answers the average score of those finished missions of a campaign that match `query`. */
  getCampaignScore: { params: { campaignId: string; query?: Where }; data: { score: number } };
}

/** Why the backend refuses what a user did with a mission. */
export type MissionRefusal =
  | 'MISSIONDOESNOTEXIST'
  | 'MISSIONFORMGONE'
  | 'MISSIONALREADYBOOKED'
  | 'MISSIONNOTBOOKABLE'
  | 'MISSIONFINISHEDBYOTHERS'
  | 'MISSIONPAUSED'
  | 'MISSIONJUDGED'
  | 'POLLANSWERED'
  | 'CANNOT_FINISH_FINISHED'
  | 'CANNOT_SAVERAW_FINISHED_MISSION'
  | 'WORKFLOWCHANGED';
