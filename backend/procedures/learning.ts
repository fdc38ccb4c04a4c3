/** People take courses and leave them, do lessons, and challenge each other to duels. */
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller, ProcedureTable } from '../backend';
import { mayPublish } from '../features/campaigns/campaign-rights';
import { forbidden, invalid, notFound } from '../http/errors';
import { changeBattle, createBattle, finishBattle } from '../features/learning/battles';
import { takeAttempt } from '../features/learning/attempts';
import { creatorOf, enrol, enrolByGroups } from '../features/learning/enrolment';
import { rankedFor } from '../features/learning/ranking';
import { isBattle } from '../features/learning/stakes';
import { textsIn } from '../query/values';
import { readTest } from '../rights/rights';

const MOST_PLANS = 200;

export const procedures = {
  // Enrols learners in one or more courses. The checks on plans, learners and creator all come
  // before enrol, so a refusal leaves nothing half done.
  courseCreate: async (params, { backend, caller }) => {
    const { planIds, userIds, creatorRef = caller.userId } = params;
    if (planIds.length > MOST_PLANS) throw invalid('These are too many courses at once');
    // An id that is named twice counts once. One plan that cannot be read refuses the whole call.
    const plans = [...new Set(planIds)].map((id) => planOf(backend, caller, id));
    // Whoever enrols only himself needs no right to assign; reading the plan is enough.
    const isOwn = userIds.every((id) => id === caller.userId);
    if (!isOwn && !plans.every((plan) => mayEnrolOthers(caller, plan))) throw forbidden('Others assign this course');
    // Another person can be named as creator only if he is the creator of every one of these
    // plans.
    if (creatorRef !== caller.userId && !plans.every((plan) => creatorOf(plan) === creatorRef)) {
      throw forbidden('People assign courses in their own name');
    }
    const people = backend.database.collection('user');
    // Ids that are unknown or belong to another tenant are dropped without a refusal.
    const learners = userIds.filter((id) => people.get(id)?._tenantRef === caller.tenantId);
    return enrol(backend, plans, learners, creatorRef, caller.userId);
  },

  // Takes people out of a course, chosen either one by one or by group.
  courseDelete: async (params, { backend, caller }) => {
    const { planId, userIds, groupIds } = params;
    // Refuses both lists together as well as neither. An empty list counts as given.
    if (!userIds === !groupIds) throw invalid('Either learners or groups leave a course');
    const { database } = backend;
    const plan = database.collection('plans').get(planId);
    if (plan?._tenantRef !== caller.tenantId || isBattle(plan)) throw notFound('There is no such course');
    const ownerRef = { inq: userIds ?? withoutOtherGroup(backend, plan, groupIds ?? []) };
    const courses = await database.collection('courses').read({ planRef: planId, ownerRef }, caller.tenantId);
    // Without the right to assign, a caller can remove only courses of his own that he also took
    // himself. A single other one among them refuses the whole call.
    const isChosen = ({ ownerRef, creatorRef }: EntityBase): boolean => ownerRef === caller.userId && creatorRef === ownerRef;
    if (!mayEnrolOthers(caller, plan) && !courses.every(isChosen)) throw forbidden('Others have assigned this course');
    await database.collection('courses').delete(
      courses.map(({ _id }) => _id),
      { userId: caller.userId, operation: 'leave' },
    );
    // The plan is read again after the deletion, so that the answer does not rest on the copy from
    // before it.
    const { list, groups } = (database.collection('plans').get(planId)?.['users'] ?? {}) as Record<string, unknown>;
    return { _id: planId, users: { list: textsIn(list), groups: textsIn(groups) } };
  },

  lessonFinish: (params, { backend, caller }) => takeAttempt(backend.database, caller, params),

  getLearnerRanks: (params, { backend, caller }) => rankedFor(backend, caller, params),

  courseAutoCreate: (params, { backend, caller }) => enrolByGroups(backend, caller.tenantId, params.userIds),

  battleCreate: (params, { backend, caller }) => createBattle(backend, caller, params),

  changeBattleStatus: (params, { backend, caller }) => changeBattle(backend, caller, params),

  saveBattleResult: (params, { backend, caller }) => finishBattle(backend, caller, params),
} satisfies ProcedureTable;

/** The plan with this id, if the caller may read it, and so take it. */
function planOf({ database }: Backend, caller: Caller, id: string): EntityBase {
  // Missing, a duel or not readable: the refusal is the same, so it does not tell which of them it
  // was.
  const plan = database.collection('plans').get(id);
  if (!plan || isBattle(plan) || !readTest(database, caller, 'plans')(plan)) throw notFound('There is no such course');
  return plan;
}

/**
 * Either the role allows it for any plan, or the caller may publish this one.
 */
const mayEnrolOthers = (caller: Caller, plan: EntityBase): boolean =>
  hasPermission(caller.roles, 'canAssignCourse') || mayPublish(caller, plan);

/** People in these groups who belong to none of the groups that the plan still has. */
function withoutOtherGroup({ accounts }: Backend, plan: EntityBase, groupIds: string[]): string[] {
  const tenantId = plan._tenantRef ?? '';
  // Somebody in groups A and B keeps the course when A leaves and the plan still names B.
  const staying = new Set(accounts.usersOfGroups(tenantId, textsIn(plan['group'])));
  return accounts.usersOfGroups(tenantId, groupIds).filter((id) => !staying.has(id));
}
