/** Where a mission stands in the workflow of its campaign, and who may go on with it. */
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
  /** Of a parallel step: what was done in each branch. */
  history?: WorkflowHistoryEntry[][];
}

export interface WorkflowPlace {
  /** Open to those named below, with its owner, or done. */
  state?: 'available' | 'booked' | 'completed' | null;
  stepId?: string;
  stepTitle?: string;
  userRef?: string | null;
  userRefs?: string[];
  group?: string[];
  /** Nobody is left whom the step names: those above take it in their place, whatever their role. */
  isInherited?: boolean;
}

export interface WorkflowState extends WorkflowPlace {
  /** Of a parallel step: where each branch stands, and what was done there. */
  states?: (WorkflowPlace | null)[];
  history?: WorkflowHistoryEntry[][];
}

/** What a workflow reads and changes of a mission. */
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

/** What can become of a step. The first one has nobody to send back to, and a branch can only be handed on. */
export function actionsOf(step: WorkflowStep | null | undefined): WorkflowActionType[] {
  if (step?.type === 'substep') return ['submit'];
  const listed = step?.actions?.length ? step.actions.map(({ type }) => type) : ACTIONS;
  return ACTIONS.filter((type) => listed.includes(type) && !(type === 'sendback' && step?.type === 'start'));
}

const share = (ids: readonly string[] | null | undefined, groups: readonly string[]): boolean =>
  ids?.some((id) => groups.includes(id)) ?? false;

export const isForRole = (roles: readonly string[] | null | undefined, role: string | undefined): boolean =>
  !role || !roles?.some(Boolean) || roles.includes(role);

/** The step at which a mission stands: the first one before anybody has begun, and none when the campaign has lost it since. */
export const currentStep = ({ workflowState }: WorkflowMission, steps: Steps): WorkflowStep | undefined =>
  workflowState?.stepId ? steps?.find(({ _id }) => _id === workflowState.stepId) : steps?.[0];

/**
 * Where each branch of a parallel step stands. Its steps tell, since branches and steps come and go while people work on them:
 * whoever stood at one that is gone goes on with the next.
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

/** What is left to do of a parallel step: of each branch the part where it stands, or nothing when it is through. */
export const openParts = (step: WorkflowStep, state: WorkflowState | null | undefined): (WorkflowStep | undefined)[] =>
  branchPlaces(step, state).map((place, at) =>
    place.state === 'completed' ? undefined : step.steps?.[at].find(({ _id }) => _id === place.stepId),
  );

/** Those parts that somebody can work on. */
export function openPartsFor(mission: WorkflowMission, step: WorkflowStep, user: WorkflowUser): WorkflowStep[] {
  const workflowState = { ...mission.workflowState, states: branchPlaces(step, mission.workflowState) };
  return openParts(step, workflowState).filter(
    (part): part is WorkflowStep => !!part && isStepOpenTo({ ...mission, workflowState }, part, user),
  );
}

/** Whoever the step names, and those who were found when the mission came to it. A step that names nobody is nobody's. */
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

/** The part of a parallel step that somebody can work on, else the step itself. */
export function stepFor(mission: WorkflowMission, steps: Steps, user: WorkflowUser): WorkflowStep | undefined {
  const step = currentStep(mission, steps);
  if (step?.type !== 'parallel') return step;
  return openPartsFor(mission, step, user)[0] ?? step;
}

/** Whose permissions somebody reads the mission with. Of a parallel step, one's own part, also when it is done. */
export function readingStep(mission: WorkflowMission, steps: Steps, user: WorkflowUser): WorkflowStep | undefined {
  const step = stepFor(mission, steps, user);
  if (step?.type !== 'parallel') return step;
  const own = mission.workflowState?.history?.flat().findLast(({ userRef }) => userRef === user.userId);
  return step.steps?.flat().find(({ _id }) => _id === own?.stepId) ?? step;
}

/** Whether somebody may go on with the mission. */
export function isWorkflowOpenTo(mission: WorkflowMission, steps: Steps, user: WorkflowUser): boolean {
  const { status, ownerRef, workflowState, workflowAssignedFieldUsers, workflowAssignedManagerGroups } = mission;
  if (status === 'booked' && ownerRef) return ownerRef === user.userId;
  const step = currentStep(mission, steps);
  if (status === 'finished') return false;
  // Whoever it had come to ends it.
  const isNamed = (user.userId && workflowState?.userRefs?.includes(user.userId)) || share(workflowState?.group, user.groups);
  if (!step) return Boolean(isNamed);
  // Whoever has the role may begin.
  if (!workflowState) return !status && mission.type === 'mission' && isForRole(step.roles, user.role);
  const isParallel = step.type === 'parallel';
  // Its last open branch was taken away: whoever it had come to hands it on.
  if (isParallel && !openParts(step, workflowState).some(Boolean)) return Boolean(isNamed);
  return (
    (isParallel ? openPartsFor(mission, step, user).length > 0 : isStepOpenTo(mission, step, user)) ||
    Boolean(user.userId && workflowAssignedFieldUsers?.includes(user.userId)) ||
    share(workflowAssignedManagerGroups, user.groups)
  );
}

/**
 * Whose turn it has become with a move: those to whom a step or a branch is open now, and was not before. Whoever steps in for
 * others has been told already.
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
