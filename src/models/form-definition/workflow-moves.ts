/** Changes a mission when a step of its workflow is submitted, sent back, given to somebody else or rejected. */
import { evaluateConditionList, type ConditionSession } from '@helpers/conditions/condition-list';
import { deepCopy } from '@helpers/objects';
import type { WorkflowStep } from './definition';
import {
  branchPlaces,
  currentStep,
  openParts,
  type WorkflowActionType,
  type WorkflowHistoryEntry,
  type WorkflowMission,
  type WorkflowPlace,
  type WorkflowUser,
} from './workflow-place';

export interface WorkflowMove {
  type: WorkflowActionType;
  /** The id of the finished part, if the step is parallel. */
  partId?: string;
  comments?: string | null;
  /** The person to whom a step is given. */
  assignedUser?: { _id: string } | null;
  /** When it was made, if not now. */
  date?: Date;
}

/** The person who makes the move. */
export interface WorkflowActor extends WorkflowUser {
  managerGroups?: readonly string[];
  displayName?: string;
  /** The user as histories show him. */
  user: object | null;
  /** The part of the session that conditions read. */
  session?: ConditionSession | null;
}

interface Course {
  /** This mission is changed. */
  mission: WorkflowMission;
  steps: readonly WorkflowStep[];
  answers: object;
  actor: WorkflowActor;
  date: Date;
}
type Assignees = Required<Pick<WorkflowPlace, 'userRefs' | 'group'>>;

const unique = (ids: readonly (string | null | undefined)[]): string[] => [...new Set(ids.filter((id) => typeof id === 'string' && id))] as string[]; // prettier-ignore
const placeOf = ({ _id, title }: WorkflowStep) => ({ stepId: _id, stepTitle: title, userRef: null });

/** Returns a changed copy: the mission itself stays as it is until the move is stored. */
export function moveWorkflow<M extends WorkflowMission>(
  mission: M,
  steps: readonly WorkflowStep[],
  answers: object,
  { type, partId, comments, assignedUser, date = new Date() }: WorkflowMove,
  actor: WorkflowActor,
): M {
  const moved = deepCopy(mission);
  const course: Course = { mission: moved, steps, answers, actor, date };
  const step = currentStep(moved, steps);
  if (step?.type === 'parallel' && type === 'submit') {
    // When the first step of a workflow is parallel, its branches are opened first.
    if (!moved.workflowState) openStep(course, step);
    else if (openParts(step, moved.workflowState).some(Boolean)) submitPart(course, step, partId, comments);
    else closeParts(course, step, comments);
    return moved;
  }
  const at = step ? steps.indexOf(step) : -1;
  record(course, type, step, comments);
  if (type === 'sendback') sendbackWorkflow(course, at);
  else if (type === 'reassign') reassignWorkflow(course, step, assignedUser);
  else if (type === 'reject') rejectWorkflow(course, step);
  else submit(course, at);
  return moved;
}

/** Starting a mission completes the first step. */
export function startWorkflow<M extends WorkflowMission>(
  mission: M,
  steps: readonly WorkflowStep[],
  answers: object,
  actor: WorkflowActor,
  date?: Date,
): M {
  return moveWorkflow({ ...mission, workflowState: null, workflowHistory: [] }, steps, answers, { type: 'submit', date }, actor);
}

const STATES = { submit: 'completed', sendback: 'sentback', reassign: 'reassigned', reject: 'rejected' } as const;

function entryOf({ actor, date }: Course, type: WorkflowActionType, step?: WorkflowStep, comments?: string | null) {
  const { userId: userRef, user } = actor;
  const entry: WorkflowHistoryEntry = { state: STATES[type], stepId: step?._id, stepTitle: step?.title, userRef, user, date };
  return comments ? { ...entry, comments } : entry;
}

function record(course: Course, ...about: [WorkflowActionType, WorkflowStep?, (string | null)?]): void {
  (course.mission.workflowHistory ??= []).push(entryOf(course, ...about));
}

function submit(course: Course, at: number): void {
  const { mission, steps } = course;
  const next = at < 0 ? undefined : nextStep(course, at);
  // Everybody who could have started the mission can see how it goes on.
  if (at === 0 && steps[0] && (mission.type === 'mission' || !next)) assignWorkflowStepGroups(course, steps[0]);
  if (next) openStep(course, next);
  else finishWorkflow(course);
}

const holds = ({ answers, actor }: Course, { conditions }: WorkflowStep): boolean =>
  evaluateConditionList(conditions, answers, answers, '.value', actor.session);

/** The next step whose conditions hold. A jump needs a condition. Parallel steps without anything to do are skipped. */
function nextStep(course: Course, from: number): WorkflowStep | undefined {
  const { steps } = course;
  for (const [at, step] of steps.entries()) {
    if (at <= from || !holds(course, step)) continue;
    const isBound = Boolean(step.conditions?.length);
    if (step.type === 'endif') {
      if (isBound) return undefined;
    } else if (step.type === 'goto') {
      const target = isBound ? steps.find(({ _id }) => _id === step.gotoStepId) : undefined;
      if (target && hasWork(course, target)) return target;
      if (target && steps.indexOf(target) > at) return nextStep(course, steps.indexOf(target));
    } else if (hasWork(course, step)) return step;
  }
  return undefined;
}

const hasWork = (course: Course, step: WorkflowStep): boolean =>
  step.type !== 'parallel' || Boolean(step.steps?.some((branch) => branch.some((part) => holds(course, part))));

/** Opens a step for everybody whom it names. */
function openStep(course: Course, step: WorkflowStep): void {
  const { mission } = course;
  Object.assign(mission, { owner: null, ownerRef: null, ownerDisplayName: null, status: null });
  const branches = step.type === 'parallel' ? (step.steps ?? []) : null;
  if (!branches) {
    mission.workflowState = { state: 'available', ...placeOf(step), ...assignWorkflowStepGroups(course, step) };
    return;
  }
  const states = branches.map((branch) => openPart(course, branch, 0));
  // For a parallel step, each branch has its own people.
  Object.assign(mission, { workflowAssignedFieldUsers: [], workflowAssignedManagerGroups: [] });
  const assigned = { userRefs: unique(states.flatMap(({ userRefs }) => userRefs)), group: unique(states.flatMap(({ group }) => group)) }; // prettier-ignore
  mission.workflowState = {
    state: 'available',
    ...placeOf(step),
    ...assigned,
    states,
    history: branches.map(() => []),
  };
}

/** Opens the next part of a branch whose conditions hold. Without one, the branch is finished. */
function openPart(course: Course, branch: readonly WorkflowStep[], from: number): WorkflowPlace {
  const part = branch.slice(from).find((each) => holds(course, each));
  if (!part) return { state: 'completed', ...(branch.length && placeOf(branch.at(-1) as WorkflowStep)) };
  return { state: 'available', ...placeOf(part), ...assignWorkflowStepGroups(course, part) };
}

function submitPart(course: Course, step: WorkflowStep, partId?: string, comments?: string | null): void {
  const { mission } = course;
  const branches = step.steps ?? [];
  const at = branches.findIndex((branch) => branch.some(({ _id }) => _id === partId));
  const part = branches[at]?.find(({ _id }) => _id === partId);
  const state = mission.workflowState;
  // Somebody who can do none of the open parts must not finish those of others.
  if (!part || !state || openParts(step, state)[at] !== part) return;
  state.states = branchPlaces(step, state).with(at, openPart(course, branches[at], branches[at].indexOf(part) + 1));
  const entries = [...(state.history ?? []).flat(), entryOf(course, 'submit', part, comments)];
  const own = branches.map((branch) => entries.filter(({ stepId }) => branch.some(({ _id }) => _id === stepId)));
  // Entries for branches that no longer exist are kept at the end.
  const others = entries.filter((entry) => !own.flat().includes(entry));
  state.history = others.length ? [...own, others] : own;
  // A parallel step belongs to nobody alone, even if somebody had booked it.
  Object.assign(mission, { owner: null, ownerRef: null, ownerDisplayName: null, status: null });
  Object.assign(mission, { workflowAssignedFieldUsers: [], workflowAssignedManagerGroups: [] });
  if (!openParts(step, state).some(Boolean)) closeParts(course, step, comments);
}

/** Called when all branches are finished. The part that arrives last may have been done before those of others. */
function closeParts(former: Course, step: WorkflowStep, comments?: string | null): void {
  const { mission, steps } = former;
  const dates = mission.workflowState?.history?.flat().flatMap(({ date }) => (date ? new Date(date) : [])) ?? [];
  const course = { ...former, date: new Date(Math.max(...[former.date, ...dates].map(Number))) };
  record(course, 'submit', step, comments);
  Object.assign(mission.workflowHistory?.at(-1) ?? {}, { history: mission.workflowState?.history });
  record(course, 'submit', step, comments);
  submit(course, steps.indexOf(step));
}

/** Finds the people who can work on a step, and lets them read the mission. */
function assignWorkflowStepGroups({ mission, answers, actor }: Course, step: WorkflowStep): Assignees {
  const field = step.assignedToField && (answers as Record<string, { value?: unknown } | undefined>)[step.assignedToField];
  const named = field && field.value ? ([field.value].flat() as ({ _id?: string } | string | null)[]) : [];
  const fieldUsers = unique(named.map((user) => (typeof user === 'string' ? user : user?._id)));
  const managers = step.assignedToManager ? unique(actor.managerGroups ?? []) : [];
  const creator = step.assignedToCreator ? mission.creatorRef : undefined;
  Object.assign(mission, { workflowAssignedFieldUsers: fieldUsers, workflowAssignedManagerGroups: managers });
  const group = unique([...(step.assignedToGroups ?? []), ...managers]);
  const userRefs = unique([...(step.assignedToUsers ?? []).map(({ _id }) => _id), ...fieldUsers, creator]);
  letRead(mission, [actor.userId, ...group, ...userRefs]);
  return { userRefs, group };
}

function letRead(mission: WorkflowMission, ids: readonly (string | null | undefined)[]): void {
  const { groups, creator = null } = mission._acl ?? {};
  mission._acl = { groups: { r: unique([...(groups?.r ?? []), ...ids]), w: groups?.w ?? [] }, creator };
}

const peopleOf = (step?: WorkflowStep) => [
  ...(step?.assignedToGroups ?? []),
  ...(step?.assignedToUsers ?? []).map(({ _id }) => _id),
];

/** The person who completes the last step also validates the mission. */
function finishWorkflow({ mission, actor, date }: Course): void {
  const { userId, user, displayName } = actor;
  Object.assign(mission, { status: 'finished', finishedDate: date, workflowState: null });
  Object.assign(mission, {
    owner: user,
    ownerRef: userId,
    ownerDisplayName: displayName,
    validated: true,
    validatedByRef: userId,
  });
}

function sendbackWorkflow(course: Course, at: number): void {
  const { mission, steps, actor } = course;
  const stepOf = ({ stepId }: WorkflowHistoryEntry): WorkflowStep | undefined =>
    steps.slice(0, Math.max(0, at)).find(({ _id }) => _id === stepId);
  // The last completed step before this one that still exists. Steps that were given to somebody else or sent back don't count.
  const before = mission.workflowHistory?.findLast((entry) => entry.state === 'completed' && stepOf(entry));
  const target = (before && stepOf(before)) ?? steps[0];
  letRead(mission, [actor.userId, ...peopleOf(target)]);
  // A parallel step is opened for the people of all its branches.
  if (target.type === 'parallel') return openStep(course, target);
  const { user } = before ?? {};
  Object.assign(mission, { owner: user, ownerDisplayName: user ? nameOf(user) : undefined });
  if (before) mission.ownerRef = before.userRef;
  // The step belongs again to the person who had completed it.
  const userRefs = unique([mission.ownerRef]);
  Object.assign(mission, { status: 'booked', workflowState: { state: 'booked', ...placeOf(target), userRefs, group: [] } });
}

function reassignWorkflow({ mission, actor }: Course, step?: WorkflowStep, owner?: { _id: string } | null): void {
  if (!step || !owner) return;
  const { userRefs = [], group = [] } = mission.workflowState ?? {};
  Object.assign(mission, { owner, ownerRef: owner._id, ownerDisplayName: nameOf(owner), status: 'booked' });
  mission.workflowState = { state: 'booked', ...placeOf(step), userRefs: unique([...userRefs, owner._id]), group };
  letRead(mission, [actor.userId, owner._id, ...peopleOf(step)]);
}

function rejectWorkflow({ mission, steps, actor, date }: Course, step?: WorkflowStep): void {
  const { userId, user, displayName } = actor;
  const starter = mission.workflowHistory?.find(({ stepId }) => stepId === steps[0]?._id)?.userRef;
  Object.assign(mission, {
    owner: user,
    ownerRef: userId,
    ownerDisplayName: displayName,
    status: 'finished',
    finishedDate: date,
  });
  Object.assign(mission, { validated: false, validatedByRef: userId, workflowState: null });
  letRead(mission, [userId, starter, ...peopleOf(step)]);
}

function nameOf(user: object): string {
  const { firstName, lastName, username } = user as { firstName?: string; lastName?: string; username?: string };
  return [firstName, lastName].filter(Boolean).join(' ') || (username ?? '');
}
