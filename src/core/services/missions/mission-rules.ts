/** What somebody may do with a mission. The backend checks it again. */
import { isOfflineId } from '@core/data/offline-id';
import type { WorkflowStep } from '@models/form-definition/definition';
import { isForRole, isStepOpenTo, isWorkflowOpenTo } from '@models/form-definition/workflow-place';
import type { Mission, MissionType } from '@models/mission.model';

/** The user who looks at the mission, and whether there is a network. */
export interface MissionUser {
  userId: string | null;
  role?: string;
  groups: readonly string[];
  isAdmin: boolean;
  isOffline: boolean;
  canValidate: boolean;
  canValidateVisit: boolean;
}

type Rule = (mission: Mission | null | undefined, user: MissionUser) => boolean;

/**
 * What can be done with each type of mission on its own page and in lists, by those whom the rules below name. Cards are worked on only on
 * their board, and visits are written down when they are over.
 */
const ACTIONS: Record<MissionType, readonly ('begin' | 'plan' | 'assign' | 'tick' | 'judge')[]> = {
  mission: ['begin', 'plan', 'assign', 'judge'],
  service: ['begin', 'plan', 'assign', 'judge'],
  poll: ['begin', 'judge'],
  todo: ['plan', 'assign', 'tick', 'judge'],
  visit: ['judge'],
  kanban: [],
};
/** Stored missions may have a type that this version does not know. */
const can = ({ type = 'mission' }: Mission, action: (typeof ACTIONS)[MissionType][number]): boolean =>
  ACTIONS[type]?.includes(action) ?? false;

const share = (ids: readonly string[] | null | undefined, groups: readonly string[]): boolean =>
  ids?.some((id) => groups.includes(id)) ?? false;

/**
 * Whether the mission is meant for this user: missions may be for certain roles, and open requests for the groups that
 * answer them.
 */
function isMeantFor({ roles, status, type, serviceGroups }: Mission, user: MissionUser): boolean {
  const hasGroups = status !== 'archived' && type === 'service' && Boolean(serviceGroups?.length);
  return isForRole(roles, user.role) && (!hasGroups || user.isAdmin || share(serviceGroups, user.groups));
}

const isOwn = ({ ownerRef }: Mission, { userId }: MissionUser): boolean => Boolean(ownerRef) && ownerRef === userId;

export const isSchedulable: Rule = (mission, user) => {
  if (!mission || mission.hasWorkflow || !can(mission, 'plan') || user.isOffline) return false;
  // The backend does not know yet that the user has begun it.
  if (isOfflineId(mission._id)) return false;
  const { status, ownerRef, duedate, scheduledByRef } = mission;
  const isTaken = mission.type === 'service' ? status : status && ownerRef && ownerRef !== user.userId;
  const isSetByOthers = duedate && scheduledByRef && scheduledByRef !== user.userId;
  return !isTaken && !isSetByOthers && isMeantFor(mission, user);
};

export const isAssignable: Rule = (mission, user) => {
  if (!mission || mission.hasWorkflow || !can(mission, 'assign')) return false;
  return !mission.status && !user.isOffline && isMeantFor(mission, user);
};

/** Whether the user may book the mission, or go on with it. */
export const isBookable: Rule = (mission, user) => {
  if (!mission || !can(mission, 'begin')) return false;
  if (mission.hasWorkflow) return isWorkflowBookable(mission, user);
  const { status = '' } = mission;
  if (status === 'booked') return isOwn(mission, user) || canParticipate(mission, user);
  const isOthers = mission.ownerRef && mission.ownerRef !== user.userId;
  return !isOthers && !['finished', 'archived', 'scheduled'].includes(status) && isMeantFor(mission, user);
};

interface GivenTask {
  user?: { value?: { _id?: string } | null; selfAssigned?: boolean };
}
/** Whether somebody has given the user a task of this to-do, whosever the others are. */
const hasTaskIn = ({ todo }: Mission, { userId }: MissionUser): boolean =>
  ((todo?.['values'] ?? []) as GivenTask[]).some(
    ({ user }) => Boolean(userId) && user?.value?._id === userId && !user?.selfAssigned,
  );

/** Whether the user may mark the tasks of a to-do. */
export const isTickable: Rule = (mission, user) => {
  if (!mission || !can(mission, 'tick') || mission.status === 'finished') return false;
  if (hasTaskIn(mission, user)) return true;
  return mission.ownerRef ? isOwn(mission, user) : mission.creatorRef === user.userId || isMeantFor(mission, user);
};

export const isPreviewable: Rule = (mission) =>
  ['mission', 'poll', 'service'].includes(mission?.type ?? '') && !['finished', 'archived'].includes(mission?.status ?? '');

/** The owner can give a booked mission back. When the backend has refused it, everybody who has it on his device can discard it. */
export const isUnbookable: Rule = (mission, user) =>
  mission?.status === 'booked' && (isOwn(mission, user) || Boolean(mission.refusal));

export const isDeletable: Rule = (mission, { userId }) =>
  mission?.type === 'service' &&
  (!mission.status || mission.status === 'draft') &&
  Boolean(userId) &&
  mission.creatorRef === userId;

/** Whether the mission came back to its owner, who has to look at the answers of the person who filled it in. */
export const isToReview: Rule = (mission, user) =>
  Boolean(mission?.needsRebooking) && mission?.status === 'booked' && isOwn(mission, user);

const isJudgeable: Rule = (mission, { canValidate, canValidateVisit }) =>
  mission?.status === 'finished' &&
  !mission.hasWorkflow &&
  can(mission, 'judge') &&
  (mission.type === 'visit' ? canValidateVisit : canValidate);

export const isToValidate: Rule = (mission, user) => !mission?.skipValidation && isJudgeable(mission, user);

/** Also answers that nobody judges may be wrong. Visits have no form. */
export const isCorrectable: Rule = (mission, user) => Boolean(mission?.description) && isJudgeable(mission, user);

export const canParticipate: Rule = (mission, { userId }) =>
  mission?.status === 'booked' && Boolean(userId && mission.sharedWithUsersRef?.includes(userId));

/** Whether the user may do this step of a process. A step without assigned people is open to nobody. */
export const isWorkflowStepBookable = (mission: Mission, step: WorkflowStep, user: MissionUser): boolean =>
  isStepOpenTo(mission, step, user);

export const isWorkflowBookable: Rule = (mission, user) =>
  Boolean(mission && isWorkflowOpenTo(mission, mission.description?.workflow?.steps, user));
