/** What somebody may do with a mission. The backend checks it again. */
import type { WorkflowStep } from '@models/form-definition/definition';
import type { Mission } from '@models/mission.model';

/** Whoever looks at the mission, and whether there is a network. */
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

const isForRole = (roles: readonly string[] | null | undefined, { role }: MissionUser): boolean =>
  !role || !roles?.some(Boolean) || roles.includes(role);

const share = (ids: readonly string[] | null | undefined, groups: readonly string[]): boolean =>
  ids?.some((id) => groups.includes(id)) ?? false;

/** Missions may be meant for some roles, and open requests for the groups that answer them. */
function isMeantFor({ roles, status, type, serviceGroups }: Mission, user: MissionUser): boolean {
  const hasGroups = status !== 'archived' && type === 'service' && Boolean(serviceGroups?.length);
  return isForRole(roles, user) && (!hasGroups || user.isAdmin || share(serviceGroups, user.groups));
}

const isOwn = ({ ownerRef }: Mission, { userId }: MissionUser): boolean => Boolean(ownerRef) && ownerRef === userId;

export const isSchedulable: Rule = (mission, user) => {
  if (!mission || mission.hasWorkflow || mission.type === 'poll' || user.isOffline) return false;
  const { status, ownerRef, duedate, scheduledByRef } = mission;
  const isTaken = mission.type === 'service' ? status : status && ownerRef && ownerRef !== user.userId;
  const isSetByOthers = duedate && scheduledByRef && scheduledByRef !== user.userId;
  return !isTaken && !isSetByOthers && isMeantFor(mission, user);
};

export const isAssignable: Rule = (mission, user) => {
  if (!mission || mission.hasWorkflow || mission.type === 'poll') return false;
  return !mission.status && !user.isOffline && isMeantFor(mission, user);
};

/** Whether the user may book the mission, or go on with it. */
export const isBookable: Rule = (mission, user) => {
  if (!mission) return false;
  if (mission.hasWorkflow) return isWorkflowBookable(mission, user);
  const { status = '', type = '' } = mission;
  if (status === 'booked') return isOwn(mission, user) || canParticipate(mission, user);
  const isOthers = mission.ownerRef && mission.ownerRef !== user.userId;
  return !isOthers && type !== 'todo' && !['finished', 'archived', 'scheduled'].includes(status) && isMeantFor(mission, user);
};

export const isPreviewable: Rule = (mission) =>
  ['mission', 'poll', 'service'].includes(mission?.type ?? '') && !['finished', 'archived'].includes(mission?.status ?? '');

export const isUnbookable: Rule = (mission, user) => mission?.status === 'booked' && isOwn(mission, user);

export const isDeletable: Rule = (mission, { userId }) =>
  mission?.type === 'service' && !mission.status && Boolean(userId) && mission.creatorRef === userId;

/** It came back from whoever was to fill it in. */
export const isToReview: Rule = (mission, user) => Boolean(mission?.needsRebooking) && isUnbookable(mission, user);

export const isToValidate: Rule = (mission, { canValidate, canValidateVisit }) =>
  mission?.status === 'finished' &&
  !mission.hasWorkflow &&
  !mission.skipValidation &&
  (mission.type === 'visit' ? canValidateVisit : canValidate);

export const canParticipate: Rule = (mission, { userId }) =>
  mission?.status === 'booked' && Boolean(userId && mission.sharedWithUsersRef?.includes(userId));

interface WorkflowState {
  stepId?: string;
  /** Where each branch of a parallel step stands, and what was done there. */
  states?: ({ stepId?: string } | string | null)[];
  history?: { stepId?: string; status?: string }[][];
}

/** A step without anybody assigned is open to nobody. */
export function isWorkflowStepBookable(mission: Mission, step: WorkflowStep, user: MissionUser): boolean {
  const { userId, groups } = user;
  const isAssigned =
    step.assignedToUsers?.some(({ _id }) => _id === userId) ||
    share(step.assignedToGroups, groups) ||
    (step.assignedToCreator && mission.creatorRef === userId);
  return isForRole(step.roles, user) && Boolean(isAssigned);
}

export const isWorkflowBookable: Rule = (mission, user) => {
  if (!mission) return false;
  if (mission.status === 'booked' && mission.ownerRef) return isOwn(mission, user);
  const steps = mission.description?.workflow?.steps ?? [];
  const [first] = steps;
  const state = mission.workflowState as WorkflowState | null | undefined;
  if (!first || mission.status === 'finished') return false;
  // Whoever has the role may begin.
  if (!state) return !mission.status && mission.type === 'mission' && isForRole(first.roles, user);
  const step = steps.find(({ _id }) => _id === state.stepId) ?? first;
  const open = step.type === 'parallel' ? openSubSteps(step, state) : [step];
  return (
    open.some((each) => isWorkflowStepBookable(mission, each, user)) ||
    Boolean(user.userId && mission.workflowAssignedFieldUsers?.includes(user.userId)) ||
    share(mission.workflowAssignedManagerGroups, user.groups)
  );
};

/** Where each branch stands, unless that is done. */
function openSubSteps({ steps: branches = [] }: WorkflowStep, { states, history }: WorkflowState): WorkflowStep[] {
  return branches.flatMap((branch, index) => {
    const entry = states?.[index];
    const id = typeof entry === 'string' ? entry : entry?.stepId;
    const current = id ? branch.find(({ _id }) => _id === id) : branch[0];
    const isDone = history?.[index]?.some(({ stepId, status }) => stepId === current?._id && status === 'completed');
    return current && !isDone ? current : [];
  });
}
