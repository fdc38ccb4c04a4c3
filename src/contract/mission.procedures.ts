import type { EntityBase, Where } from './wire';
import { takes } from './takes';

/**
 * `submissionId` names one submission. A client that got no answer sends the same submission again: the backend stores it
 * once, and answers as before.
 */
const REPEATABLE = {
  submissionId: 'text?',
  /**
   * The ids of earlier submissions of the same work whose answers got lost, so that the backend may have stored them. If it
   * has stored one, this submission corrects it, unless somebody has gone on working from there.
   */
  replaces: 'texts?',
  /** For how many milliseconds the work has waited on the device, whose clock may be wrong. */
  sentAgo: 'number?',
} as const;

const DUE = { duedate: 'date?' } as const;
interface Due {
  duedate?: string | null;
}

const RESULT = { emails: 'texts', comment: 'text?' } as const;

const VERDICT = {
  status: 'flag',
  reason: 'text?',
  reasonKey: 'text?',
  rating: 'number?',
  republish: 'flag?',
  republishWithAnswers: 'flag?',
  /** The verdict that the caller knows: "true", "false", or "" for none. Another one is not replaced. */
  former: 'text?',
} as const;

/** The outcome of a call for many missions. The missions come with their stores and owners. */
export interface ManyMissions {
  done: EntityBase[];
  /** A mission that no longer exists has only its id here. */
  refused: { mission: EntityBase; error: { name: string; message: string } }[];
}

/** What people do with missions. `MissionRefusal` lists the names of the errors with which these procedures fail. */
export const missionProcedures = {
  /**
   * Books a mission for the caller. Answers it with its `description`, including the form's pages, and with `originalData`
   * when there is an earlier mission of the same campaign and store. A poll, or a mission that renews itself on booking,
   * stays open for others: then the caller gets a copy, and the same one again while it is booked. Most polls take one answer
   * per person. With `copyId` he gets the copy that has this id, or a new one; with `continues` as well, rather the one that he has booked.
   */
  missionBook: takes({
    id: 'text',
    isCalendar: 'flag?',
    bookedUntil: 'date?',
    originalId: 'text?',
    republishedWithAnswers: 'flag?',
    copyId: 'name?',
    continues: 'flag?',
  }).answers<EntityBase>(),
  /** Gives a booked mission back. Answers null when the mission was deleted: it was a copy, or an open request of the caller. */
  missionUnbook: takes({ id: 'text' }).answers<EntityBase | null>(),
  missionAssign: takes({ id: 'text', userRef: 'text' }).answers<EntityBase>(),
  /** Plans a mission for a date; without a date the mission is no longer planned. */
  missionSchedule: takes({ id: 'text', ...DUE })
    .with<Due>()
    .answers<EntityBase>(),
  /** Mails the result of a mission. Answers how many people get the mail. */
  missionSendResult: takes({ id: 'text', ...RESULT }).answers<number>(),
  /** Hands in an assigned mission for review by the person who assigned it. */
  missionSaveData: takes({ id: 'text', missiondata: 'record', ...REPEATABLE }).answers<EntityBase>(),
  /**
   * Stores answers as a draft. Earlier answers that are not sent along stay as they are. `progress` says how much is filled
   * in, in percent. `isPartDone` ends the caller's part of a shared mission; if the mission was finished before the part
   * arrives, the part only adds answers that the mission lacks.
   */
  missionSaveRawData: takes({
    id: 'text',
    missiondata: 'record',
    workflowState: 'any?',
    progress: 'number?',
    isPartDone: 'flag?',
    ...REPEATABLE,
  }).answers<EntityBase>(),
  /** Creates or replaces a mission together with `missiondata`, and returns `missiondata` as it was stored. */
  missionSaveServiceData: takes({ mission: 'record', missiondata: 'record', ...REPEATABLE })
    .with<{ mission: Partial<EntityBase> }>()
    .answers<EntityBase>(),
  /**
   * Finishes a mission. The backend computes the scores itself, though clients still send theirs. `nextRef` is the id of the
   * new open mission that takes the place of this one.
   */
  missionFinish: takes({
    id: 'text',
    missiondata: 'record',
    score: 'any?',
    extraScores: 'any?',
    validated: 'any?',
    ...REPEATABLE,
  }).answers<EntityBase & { nextRef?: string }>(),
  /**
   * Replaces the answers of a finished mission, for people who may validate it. Scores and everything else that follows from
   * the answers are computed anew.
   */
  missionCorrect: takes({ id: 'text', missiondata: 'record' }).answers<{ mission: EntityBase; missiondata: EntityBase }>(),
  /**
   * Stores a step of a mission in its workflow, with the changed answers. `basedOn` is the `_lmt` that the mission had when
   * the user began: if somebody else has changed it since, the call fails with "WORKFLOWCHANGED".
   */
  missionWorkflowSaveWithData: takes({
    mission: 'record',
    missiondata: 'record',
    basedOn: 'date?',
    missionFields: 'texts?',
    missionInclude: 'list?',
    missiondataFields: 'texts?',
    missiondataInclude: 'list?',
    ...REPEATABLE,
  })
    .with<{ mission: Partial<EntityBase> & { _id: string } }>()
    .answers<{ mission: EntityBase; missiondata: EntityBase }>(),
  /**
   * Validates a finished mission (`status` true) or rejects it (false). `republish` makes a new mission in place of a
   * rejected one.
   */
  missionValidate: takes({ id: 'text', ...VERDICT }).answers<EntityBase>(),
  /** `missionBook`, `missionSchedule` and `missionValidate` for many missions; each mission succeeds or fails by itself. */
  missionsBook: takes({ ids: 'texts' }).answers<ManyMissions>(),
  missionsSchedule: takes({ ids: 'texts', ...DUE })
    .with<Due>()
    .answers<ManyMissions>(),
  missionsValidate: takes({ ids: 'texts', ...VERDICT }).answers<ManyMissions>(),
  /**
   * Mails the answers of many missions. `count` is the number of mails. A call that is repeated with the same `sendingId`, since its answer
   * was lost, mails only what was not yet mailed to these addresses.
   */
  missionsSendResult: takes({ ids: 'texts', ...RESULT, sendingId: 'text' }).answers<ManyMissions & { count: number }>(),
  /** Answers the average score of those finished missions of a campaign that match `query`. */
  getCampaignScore: takes({ campaignId: 'text', query: 'record?' }).with<{ query?: Where }>().answers<{ score: number }>(),
};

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
