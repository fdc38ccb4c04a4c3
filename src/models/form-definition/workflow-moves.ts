/** What becomes of a mission when a step of its workflow is handed on, sent back, given to somebody else or rejected. */
import { evaluateConditionList, type ConditionSession } from '@design-system/foundation/helpers/conditions/condition-list';
import { deepCopy } from '@design-system/foundation/helpers/objects';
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
  /** The part of a parallel step that was done. */
  partId?: string;
  comments?: string | null;
  /** Who goes on with a step that is given to somebody else. */
  assignedUser?: { _id: string } | null;
}

/** Whoever makes the move. */
export interface WorkflowActor extends WorkflowUser {
  managerGroups?: readonly string[];
  displayName?: string;
  /** As histories show them. */
  user: object | null;
  /** What conditions ask of the session. */
  session?: ConditionSession | null;
}

interface Course {
  /** Changed in place. */
  mission: WorkflowMission;
  steps: readonly WorkflowStep[];
  answers: object;
  actor: WorkflowActor;
  date: Date;
}
type Assignees = Required<Pick<WorkflowPlace, 'userRefs' | 'group'>>;

const unique = (ids: readonly (string | null | undefined)[]): string[] => [...new Set(ids.filter((id) => typeof id === 'string' && id))] as string[]; // prettier-ignore
const placeOf = ({ _id, title }: WorkflowStep) => ({ stepId: _id, stepTitle: title, userRef: null });

/** Answers a changed copy: the mission itself stays as it is until the move is stored. */
export function moveWorkflow<M extends WorkflowMission>(
  mission: M,
  steps: readonly WorkflowStep[],
  answers: object,
  { type, partId, comments, assignedUser }: WorkflowMove,
  actor: WorkflowActor,
): M {
  const moved = deepCopy(mission);
  const course: Course = { mission: moved, steps, answers, actor, date: new Date() };
  const step = currentStep(moved, steps);
  if (step?.type === 'parallel' && type === 'submit') {
    // Where a workflow begins with it, those of its branches begin.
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

/** To begin is to complete the first step. */
export function startWorkflow<M extends WorkflowMission>(
  mission: M,
  steps: readonly WorkflowStep[],
  answers: object,
  actor: WorkflowActor,
): M {
  return moveWorkflow({ ...mission, workflowState: null, workflowHistory: [] }, steps, answers, { type: 'submit' }, actor);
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
  // Those who could begin see what becomes of it.
  if (at === 0 && steps[0] && (mission.type === 'mission' || !next)) assignWorkflowStepGroups(course, steps[0]);
  if (next) openStep(course, next);
  else finishWorkflow(course);
}

const holds = ({ answers, actor }: Course, { conditions }: WorkflowStep): boolean =>
  evaluateConditionList(conditions, answers, answers, '.value', actor.session);

/** A jump needs a condition that holds. A parallel step in which nothing is to do is passed over. */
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

/** Open to all whom the step names. */
function openStep(course: Course, step: WorkflowStep): void {
  const { mission } = course;
  Object.assign(mission, { owner: null, ownerRef: null, ownerDisplayName: null, status: null });
  const branches = step.type === 'parallel' ? (step.steps ?? []) : null;
  if (!branches) {
    mission.workflowState = { state: 'available', ...placeOf(step), ...assignWorkflowStepGroups(course, step) };
    return;
  }
  const states = branches.map((branch) => openPart(course, branch, 0));
  // Each branch names its own people.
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

/** The next part of a branch whose conditions hold; after the last one the branch is through. */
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
  // Whoever can do none of the parts does not skip those of the others.
  if (!part || !state || openParts(step, state)[at] !== part) return;
  state.states = branchPlaces(step, state).with(at, openPart(course, branches[at], branches[at].indexOf(part) + 1));
  const entries = [...(state.history ?? []).flat(), entryOf(course, 'submit', part, comments)];
  const own = branches.map((branch) => entries.filter(({ stepId }) => branch.some(({ _id }) => _id === stepId)));
  // What was done in branches that are gone stands behind them.
  const others = entries.filter((entry) => !own.flat().includes(entry));
  state.history = others.length ? [...own, others] : own;
  // Nobody has the whole step, whoever booked it.
  Object.assign(mission, { owner: null, ownerRef: null, ownerDisplayName: null, status: null });
  Object.assign(mission, { workflowAssignedFieldUsers: [], workflowAssignedManagerGroups: [] });
  if (!openParts(step, state).some(Boolean)) closeParts(course, step, comments);
}

/** All branches are through. */
function closeParts(course: Course, step: WorkflowStep, comments?: string | null): void {
  const { mission, steps } = course;
  record(course, 'submit', step, comments);
  Object.assign(mission.workflowHistory?.at(-1) ?? {}, { history: mission.workflowState?.history });
  record(course, 'submit', step, comments);
  submit(course, steps.indexOf(step));
}

/** Finds who may take a step, and lets them read the mission. */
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

/** Whoever does the last step has validated it. */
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
  // Not a step that is passed over by now, not who gave it away, nor who did it before the one who did it last.
  const before = mission.workflowHistory?.findLast((entry) => entry.state === 'completed' && stepOf(entry));
  const target = (before && stepOf(before)) ?? steps[0];
  letRead(mission, [actor.userId, ...peopleOf(target)]);
  // Nobody does all branches alone.
  if (target.type === 'parallel') return openStep(course, target);
  const { user } = before ?? {};
  Object.assign(mission, { owner: user, ownerDisplayName: user ? nameOf(user) : undefined });
  if (before) mission.ownerRef = before.userRef;
  // Given back, it is open to its owner again.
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
