/** Finds the step at which a mission stands in the workflow of its campaign, and the people who can work on it. */
import type { Acl } from '@contract/wire';
import type { WorkflowStep } from './definition';

export type WorkflowActionType = 'submit' | 'sendback' | 'reassign' | 'reject';

export interface WorkflowHistoryEntry {
  state: 'completed' | 'sentback' | 'reassigned' | 'rejected';
  stepId?: string;
  stepTitle?: string;
  userRef?: string | null;
  user?: object | null;
  date?: Date | string;
  comments?: string | null;
  /** For a parallel step: what was done in each branch. */
  history?: WorkflowHistoryEntry[][];
}

export interface WorkflowPlace {
  /** "available" for the people below, "booked" by the mission's owner, or "completed". */
  state?: 'available' | 'booked' | 'completed' | null;
  stepId?: string;
  stepTitle?: string;
  userRef?: string | null;
  userRefs?: string[];
  group?: string[];
  /** None of the people whom the step names are left: those above them can work on it instead, whatever their role is. */
  isInherited?: boolean;
}

export interface WorkflowState extends WorkflowPlace {
  /** For a parallel step: the place of each branch, and what was done there. */
  states?: (WorkflowPlace | null)[];
  history?: WorkflowHistoryEntry[][];
}

/** The part of a mission that a workflow reads and changes. */
export interface WorkflowMission {
  type?: string;
  status?: string | null;
  creatorRef?: string;
  owner?: object | null;
  ownerRef?: string | null;
  ownerDisplayName?: string | null;
  finishedDate?: Date | string | null;
  validated?: boolean | null;
  validatedByRef?: string | null;
  workflowState?: WorkflowState | null;
  workflowHistory?: WorkflowHistoryEntry[];
  workflowAssignedFieldUsers?: string[];
  workflowAssignedManagerGroups?: string[];
  _acl?: Acl;
}

export interface WorkflowUser {
  userId: string | null;
  groups: readonly string[];
  role?: string;
}

type Steps = readonly WorkflowStep[] | null | undefined;

const ACTIONS: WorkflowActionType[] = ['reject', 'sendback', 'reassign', 'submit'];

/** What can be done with a step. The first step can't be sent back, and parts of a branch can only be submitted. */
export function actionsOf(step: WorkflowStep | null | undefined): WorkflowActionType[] {
  if (step?.type === 'substep') return ['submit'];
  const listed = step?.actions?.length ? step.actions.map(({ type }) => type) : ACTIONS;
  return ACTIONS.filter((type) => listed.includes(type) && !(type === 'sendback' && step?.type === 'start'));
}

const share = (ids: readonly string[] | null | undefined, groups: readonly string[]): boolean =>
  ids?.some((id) => groups.includes(id)) ?? false;

export const isForRole = (roles: readonly string[] | null | undefined, role: string | undefined): boolean =>
  !role || !roles?.some(Boolean) || roles.includes(role);

/**
 * The step at which a mission stands. Before anybody has started, it is the first one; undefined if the step was removed
 * from the campaign.
 */
export const currentStep = ({ workflowState }: WorkflowMission, steps: Steps): WorkflowStep | undefined =>
  workflowState?.stepId ? steps?.find(({ _id }) => _id === workflowState.stepId) : steps?.[0];

/**
 * The place of each branch in a parallel step. Calculated from the present steps, as branches and steps may be added or
 * removed while people work on them: a branch whose step was removed goes on with the next one.
 */
export function branchPlaces({ steps: branches = [] }: WorkflowStep, state: WorkflowState | null | undefined): WorkflowPlace[] {
  const isIn = (branch: readonly WorkflowStep[]) => (place: WorkflowPlace | null) =>
    branch.some(({ _id }) => _id === place?.stepId);
  const done = (state?.history ?? []).flat().flatMap(({ stepId, state: end }) => (end === 'completed' ? stepId : []));
  const left = (state?.states ?? []).filter((place) => place?.state === 'available' && !branches.some((branch) => isIn(branch)(place))); // prettier-ignore
  return branches.map((branch) => {
    const known = state?.states?.find(isIn(branch));
    if (known) return done.includes(known.stepId) ? { ...known, state: 'completed' } : known;
    const next = branch[branch.findLastIndex(({ _id }) => done.includes(_id)) + 1];
    return next ? { ...left.shift(), state: 'available', stepId: next._id, stepTitle: next.title } : { state: 'completed' };
  });
}

/** For each branch of a parallel step, the part that has to be done next; undefined for a finished branch. */
export const openParts = (step: WorkflowStep, state: WorkflowState | null | undefined): (WorkflowStep | undefined)[] =>
  branchPlaces(step, state).map((place, at) =>
    place.state === 'completed' ? undefined : step.steps?.[at].find(({ _id }) => _id === place.stepId),
  );

/** The open parts that this user can work on. */
export function openPartsFor(mission: WorkflowMission, step: WorkflowStep, user: WorkflowUser): WorkflowStep[] {
  const workflowState = { ...mission.workflowState, states: branchPlaces(step, mission.workflowState) };
  return openParts(step, workflowState).filter(
    (part): part is WorkflowStep => !!part && isStepOpenTo({ ...mission, workflowState }, part, user),
  );
}

/**
 * Open to the people whom the step names, and to those who were found when the mission reached it. A step that names
 * nobody is open to nobody.
 */
export function isStepOpenTo({ workflowState, creatorRef }: WorkflowMission, step: WorkflowStep, user: WorkflowUser): boolean {
  const { userId, groups, role } = user;
  const place = [workflowState, ...(workflowState?.states ?? [])].find((each) => each?.stepId === step._id);
  if (!userId || !(place?.isInherited || isForRole(step.roles, role))) return false;
  return Boolean(
    step.assignedToUsers?.some(({ _id }) => _id === userId) ||
    share(step.assignedToGroups, groups) ||
    (step.assignedToCreator && creatorRef === userId) ||
    place?.userRefs?.includes(userId) ||
    share(place?.group, groups),
  );
}

/** The part of a parallel step that the user can work on, or else the step itself. */
export function stepFor(mission: WorkflowMission, steps: Steps, user: WorkflowUser): WorkflowStep | undefined {
  const step = currentStep(mission, steps);
  if (step?.type !== 'parallel') return step;
  return openPartsFor(mission, step, user)[0] ?? step;
}

/**
 * The step whose permissions apply when the user reads the mission. In a parallel step, this is the user's own part, even
 * after he has finished it.
 */
export function readingStep(mission: WorkflowMission, steps: Steps, user: WorkflowUser): WorkflowStep | undefined {
  const step = stepFor(mission, steps, user);
  if (step?.type !== 'parallel') return step;
  const own = mission.workflowState?.history?.flat().findLast(({ userRef }) => userRef === user.userId);
  return step.steps?.flat().find(({ _id }) => _id === own?.stepId) ?? step;
}

/** Whether the user can work on the mission. */
export function isWorkflowOpenTo(mission: WorkflowMission, steps: Steps, user: WorkflowUser): boolean {
  const { status, ownerRef, workflowState, workflowAssignedFieldUsers, workflowAssignedManagerGroups } = mission;
  if (status === 'booked' && ownerRef) return ownerRef === user.userId;
  const step = currentStep(mission, steps);
  if (status === 'finished') return false;
  // The present step was removed from the campaign: the people for whom it was open can finish the mission.
  const isNamed = (user.userId && workflowState?.userRefs?.includes(user.userId)) || share(workflowState?.group, user.groups);
  if (!step) return Boolean(isNamed);
  // Everybody with the role of the first step can start.
  if (!workflowState) return !status && mission.type === 'mission' && isForRole(step.roles, user.role);
  const isParallel = step.type === 'parallel';
  // The last unfinished branch was removed from the campaign: the people for whom it was open can submit the step.
  if (isParallel && !openParts(step, workflowState).some(Boolean)) return Boolean(isNamed);
  return (
    (isParallel ? openPartsFor(mission, step, user).length > 0 : isStepOpenTo(mission, step, user)) ||
    Boolean(user.userId && workflowAssignedFieldUsers?.includes(user.userId)) ||
    share(workflowAssignedManagerGroups, user.groups)
  );
}

/**
 * The people who can work on a mission only since the last move: those for whom a step or branch is open now and was not
 * before. People who stand in for others are left out, as they have been told already.
 */
export function newTurn(
  { status, ownerRef, workflowState }: WorkflowMission,
  before?: WorkflowMission | null,
): Required<Pick<WorkflowPlace, 'userRefs' | 'group'>> {
  if (!workflowState) return { userRefs: [], group: [] };
  if (status === 'booked' && ownerRef) return { userRefs: [ownerRef], group: [] };
  const former = before?.workflowState?.stepId === workflowState.stepId ? before?.workflowState?.states : undefined;
  const places: (WorkflowPlace | null)[] = workflowState.states ?? [workflowState];
  const fresh = places.filter(
    (place) => place?.state === 'available' && !place.isInherited && !former?.some((each) => each?.stepId === place.stepId),
  );
  const all = (name: 'userRefs' | 'group') => [...new Set(fresh.flatMap((place) => place?.[name] ?? []))];
  return { userRefs: all('userRefs'), group: all('group') };
}
