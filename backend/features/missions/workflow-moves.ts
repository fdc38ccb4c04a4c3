/**
 * Moves missions in their workflow. A client sends the mission as it would be after a move: this only tells which move was
 * made. What follows from it, and in whose name, is worked out here by the same rules.
 */
import type { EntityBase } from '@contract/wire';
import type { Workflow, WorkflowStep } from '@models/form-definition/definition';
import { moveWorkflow, startWorkflow, type WorkflowActor, type WorkflowMove } from '@models/form-definition/workflow-moves';
import {
  actionsOf,
  currentStep,
  openParts,
  openPartsFor,
  type WorkflowHistoryEntry,
  type WorkflowMission,
} from '@models/form-definition/workflow-place';
import { managersOf } from '../../accounts/managers';
import type { Caller, Database } from '../../backend';
import { forbidden, invalid } from '../../http/errors';
import { isObject } from '../../query/paths';
import { doneAt } from './done-at';
import { formOf } from './mission-form';
import { displayNameOf } from './mission-rights';
import { sessionAt, withoutEndless } from './mission-scores';
import { businessCard } from '../../rights/visible-part';

type Sent = Record<string, unknown>;

/**
 * From the state in a sent history entry to the move that leads to it.
 */
const MOVES = { completed: 'submit', sentback: 'sendback', reassigned: 'reassign', rejected: 'reject' } as const;

const stepsOf = (form: EntityBase | undefined): WorkflowStep[] => ((form?.['workflow'] ?? {}) as Partial<Workflow>).steps ?? [];
export const standsAtBranches = (database: Database, mission: EntityBase): boolean =>
  Boolean(mission['workflowState']) &&
  currentStep(mission as WorkflowMission, stepsOf(formOf(database, mission)))?.type === 'parallel';
/**
 * The value comes from a client: what is no list becomes an empty one, and entries that are no
 * objects are dropped.
 */
const entriesOf = (value: unknown) => (Array.isArray(value) ? value.filter(isObject) : []) as unknown as WorkflowHistoryEntry[];
const branchesOf = (value: unknown): WorkflowHistoryEntry[][] => (Array.isArray(value) ? value.map(entriesOf) : []);

/**
 * The result is computed from the stored mission. Of what was sent, `moveOf` takes the kind of
 * move, the finished part, the comments and the new owner; the answers come separately.
 */
export function movedMission(database: Database, caller: Caller, before: EntityBase, sent: Sent, answers: object): EntityBase {
  const steps = stepsOf(formOf(database, before));
  const mission = before as WorkflowMission;
  const step = currentStep(mission, steps);
  const actor = actorOf(database, caller, before);
  const move = moveOf(database, caller, before, sent);
  if (step?.type === 'parallel') {
    // With no part open any more, the step itself can be submitted, and there is no part to
    // compare. Until then the move has to name a part that is open for this actor, so a submit
    // without a part is refused.
    const isDone = !openParts(step, mission.workflowState).some(Boolean);
    const isOwn = isDone || openPartsFor(mission, step, actor).some(({ _id }) => _id === move.partId);
    if (move.type !== 'submit' || !isOwn) throw forbidden('This part is for others');
  } else if (!actionsOf(step).includes(move.type)) throw forbidden('This step does not end like that');
  // The date comes from `doneAt`, not from the history that was sent.
  return plain(moveWorkflow(mission, steps, withoutEndless(answers), { ...move, date: doneAt(database, caller, before) }, actor));
}

/** Begins a process: whoever does that has done its first step. */
export function begunMission(database: Database, caller: Caller, mission: EntityBase, answers: object): EntityBase {
  const form = formOf(database, mission);
  const [actor, date] = [actorOf(database, caller, mission), doneAt(database, caller, form)];
  return plain(startWorkflow(mission as WorkflowMission, stepsOf(form), withoutEndless(answers), actor, date));
}

/** The mission without joined records and without empty fields. */
function plain({ owner: _, ...mission }: WorkflowMission): EntityBase {
  // Null becomes undefined, while 0, false and empty strings stay as they are.
  return Object.fromEntries(Object.entries(mission).map(([name, value]) => [name, value ?? undefined])) as EntityBase;
}

/**
 * Finds the move by comparing what was sent with the stored state: first a newly finished branch
 * part, then the last entry of the mission's history. Throws if neither tells of a known move.
 */
function moveOf(database: Database, caller: Caller, before: EntityBase, sent: Sent): WorkflowMove {
  const former = (before as WorkflowMission).workflowState;
  const state = isObject(sent['workflowState']) ? sent['workflowState'] : {};
  const last = entriesOf(sent['workflowHistory']).at(-1);
  // While other branches are open, a finished branch stands in the history of the step; after the last one, in that of the mission.
  const branches = former && state['stepId'] === former.stepId ? branchesOf(state['history']) : branchesOf(lastBranches(sent));
  // Parts that the stored state has already. If it holds an entry for a, and the sent branches
  // hold a and b, then b is the part just finished. Without a stored history the set is empty.
  const known = new Set(former?.history?.flat().map(({ stepId }) => stepId));
  const part = branches.flat().find(({ stepId }) => !known.has(stepId));
  // Without the check for `states`, a mission that is past its branches would be misread:
  // `lastBranches` still finds their entries, none of them is known, and an old part would pass
  // for a new one.
  if (former?.states && part?.stepId) return { type: 'submit', partId: part.stepId, comments: textOf(part.comments) };
  // `hasOwn` keeps a sent state such as "constructor" from finding an inherited property and
  // passing for a move.
  const type = last && Object.hasOwn(MOVES, last.state) ? MOVES[last.state] : undefined;
  if (!type) throw invalid('The mission does not say what was done with it');
  const comments = textOf(last?.comments);
  if (type !== 'reassign') return { type, comments };
  // The new owner is read from the sent mission, but has to be a user of the caller's tenant. For
  // an unknown id the tenant is undefined, so it fails the same comparison.
  const user = database.collection('user').get(String(sent['ownerRef']));
  if (user?._tenantRef !== caller.tenantId) throw invalid('There is no such user');
  return { type, comments, assignedUser: businessCard(user) };
}

/**
 * Searched from the end, since a process may have passed several steps with branches; entries
 * without a `history` of their own are skipped.
 */
const lastBranches = (sent: Sent): unknown => entriesOf(sent['workflowHistory']).findLast(({ history }) => history)?.history;
const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

/** The caller as the rules of workflows know people. */
function actorOf(database: Database, caller: Caller, mission: EntityBase): WorkflowActor {
  const { userId, groups } = caller;
  // A caller without a user record still acts, with an id but without a role.
  const user = database.collection('user').get(userId) ?? { _id: userId };
  return {
    userId,
    groups,
    role: user['role'] as string | undefined,
    managerGroups: managersOf(database, user),
    user: businessCard(user),
    displayName: displayNameOf(database, userId),
    session: sessionAt(database, caller, mission),
  };
}
