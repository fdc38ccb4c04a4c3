/**
 * What arrives after a mission has gone on. A user whose answer got lost has changed something since and sends it again: that is a
 * correction. Or somebody has done his part of a shared mission without a network, and the mission's leader was faster.
 */
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller } from '../../backend';
import { isObject } from '../../query/paths';
import { correct } from './finish';
import { answersOf, withAnswers } from './mission-answers';
import { hasGoneOn, mayJudge, refusal } from './mission-rights';
import { isCorrected, remembering } from './submissions';

const isIn = (list: unknown, id: string): boolean => Array.isArray(list) && list.includes(id);

/** Whether the caller corrects what he has finished. He may until somebody has judged it. */
export const correctsFinished = (caller: Caller, mission: EntityBase, replaces?: readonly string[]): boolean =>
  mission['status'] === 'finished' &&
  mission['ownerRef'] === caller.userId &&
  !mission['validatedByRef'] &&
  isCorrected(mission, replaces);

/** Whether the caller corrects what he has sent for review. He may until whoever assigned the mission has gone on with it. */
export const correctsReviewed = (caller: Caller, mission: EntityBase, replaces?: readonly string[]): boolean =>
  mission['needsRebooking'] === true && mission['assigneeOwnerRef'] === caller.userId && isCorrected(mission, replaces);

export const correctsPart = (caller: Caller, mission: EntityBase, replaces?: readonly string[]): boolean =>
  isIn(mission['partsDoneByRef'], caller.userId) && isCorrected(mission, replaces);

export const isSharedWith = ({ userId }: Caller, mission: EntityBase): boolean => isIn(mission['sharedWithUsersRef'], userId);

/** The mission without the caller among those with whom it is shared: he has done his part. */
export function withPartDone({ sharedWith, sharedWithUsersRef, partsDoneByRef }: EntityBase, { userId }: Caller) {
  const pairs = (sharedWith ?? []) as [EntityBase, unknown][];
  return {
    sharedWith: pairs.filter(([user]) => user._id !== userId),
    sharedWithUsersRef: ((sharedWithUsersRef ?? []) as string[]).filter((id) => id !== userId),
    partsDoneByRef: [...new Set([...((partsDoneByRef ?? []) as string[]), userId])],
  };
}

const isEmpty = (value: unknown): boolean =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && value.length === 0);
const isUnanswered = (answer: unknown): boolean =>
  isObject(answer) ? Object.entries(answer).every(([name, value]) => name === 'fieldType' || isEmpty(value)) : isEmpty(answer);

/** Adds the answers of a late part to a finished mission, where it has none. Once somebody has judged the mission, they stay out. */
export async function joinLatePart(
  backend: Backend,
  caller: Caller,
  mission: EntityBase,
  { missiondata, submissionId }: { missiondata: Record<string, unknown>; submissionId?: string },
): Promise<EntityBase> {
  const known = answersOf(backend.database, mission);
  const isJudged = Boolean(mission['validatedByRef']) && !mayJudge(caller, mission);
  const missing = Object.fromEntries(Object.entries(missiondata).filter(([name]) => !isJudged && isUnanswered(known?.[name])));
  const joined = { ...mission, ...withPartDone(mission, caller), ...remembering(mission, submissionId) };
  return correct(backend, caller, joined, withAnswers(backend, caller, mission, missing), 'missionSaveRawData');
}

/** The request as its author sends it again, as long as nobody else has gone on with it. */
export function correctedRequest(caller: Caller, known: EntityBase, sent: Partial<EntityBase>): EntityBase {
  const lengthOf = (request: Partial<EntityBase>): number => ((request['workflowHistory'] as unknown[] | undefined) ?? []).length;
  if (known['status'] === 'finished') throw refusal('CANNOT_FINISH_FINISHED', 'This request is answered already');
  if (hasGoneOn(caller, known) || lengthOf(known) > lengthOf(sent))
    throw refusal('WORKFLOWCHANGED', 'Somebody else has gone on with this request');
  return { ...known, ...sent, _acl: known._acl };
}
