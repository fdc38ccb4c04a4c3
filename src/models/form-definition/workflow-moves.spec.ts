/*
 * Plays missions through small workflows and checks where they stand, who may act next and what
 * the history tells. Steps, groups and users share their names, so a move such as "decide
 * sendback" names both the actor and the step meant. The table of cases goes through play, which
 * starts a mission with the first move and feeds each result into the next. The later tests use
 * play as well, mostly to bring a mission to some point before they change its steps, its answers
 * or the person who looks at it.
 */
import type { WorkflowStep } from './definition';
import { moveWorkflow, startWorkflow, type WorkflowActor, type WorkflowMove } from './workflow-moves';
import { isWorkflowOpenTo, newTurn, readingStep, stepFor, type WorkflowMission } from './workflow-place';

/**
 * By default the only group is named like the user, which is what opens the steps made by the next
 * helper to this actor.
 */
const actor = (userId: string, groups = [userId]): WorkflowActor => ({
  userId,
  groups,
  user: { _id: userId, firstName: userId },
});
/**
 * The rest is spread last, so a case can replace the group that is otherwise taken from the id.
 */
const step = (_id: string, rest: Partial<WorkflowStep> = {}): WorkflowStep => ({ _id, assignedToGroups: [_id], ...rest });
/**
 * Holds when the answer to "verdict" equals the value. The cast lets the short form stand wherever
 * conditions are expected.
 */
const when = (value: string) => [{ type: 'field', field: { name: 'verdict' }, operator: 'eq', value }] as never;
/**
 * The id is the type, so a list can hold one "goto" and one "endif" before ids repeat. Without
 * conditions the jump is expected to be passed over.
 */
const jump = (type: 'goto' | 'endif', gotoStepId?: string, conditions?: never): WorkflowStep => ({
  _id: type,
  type,
  gotoStepId,
  conditions,
});

const plain = [step('ask', { type: 'start' }), step('decide'), step('order')];
/**
 * With the verdict "yes", "paint" is left out and the first branch is done after "light" alone.
 * With "no", it has two parts like the second branch, so "ask|floor|light|clean" still leaves the
 * mission at "work".
 */
const branches = [
  [step('light'), step('paint', { conditions: when('no') })],
  [step('floor'), step('clean')],
];
const parallel = [step('ask', { type: 'start' }), step('work', { type: 'parallel', steps: branches }), step('check')];

/** Moves are written as "decide sendback": somebody in the group "decide" sends the mission back. */
type Case = [name: string, steps: WorkflowStep[], verdict: string, moves: string, stands: string, histories: string];
// prettier-ignore
const cases: Case[] = [
  ['is handed on', plain, 'yes', 'ask', 'decide available', 'ask'],
  ['is finished with its last step', plain, 'yes', 'ask|decide|order', 'finished by order: true', 'ask decide order'],
  ['with one step is finished at once', plain.slice(0, 1), 'yes', 'ask', 'finished by ask: true', 'ask'],
  ['goes back to whoever did the step before', plain, 'yes', 'ask|decide|order sendback', 'decide booked decide', 'ask decide order:sentback'],
  ['goes back to whoever was given the step and did it', plain, 'yes', 'ask|decide reassign you|you|order sendback', 'decide booked you', 'ask decide:reassigned decide order:sentback'],
  ['goes back to who did it last', plain, 'yes', 'ask|decide|order sendback|decide reassign you|you|order sendback', 'decide booked you', 'ask decide order:sentback decide:reassigned decide order:sentback'],
  ['is given to somebody else', plain, 'yes', 'ask|decide reassign you', 'decide booked you', 'ask decide:reassigned'],
  ['is rejected', plain, 'yes', 'ask|decide reject', 'finished by decide: false', 'ask decide:rejected'],
  ['leaves out a step whose conditions fail', [plain[0], step('decide', { conditions: when('no') }), plain[2]], 'yes', 'ask', 'order available', 'ask'],
  ['is finished when nothing is left to do', [plain[0], step('decide', { conditions: when('no') })], 'yes', 'ask', 'finished by ask: true', 'ask'],
  ['jumps', [plain[0], jump('goto', 'order', when('yes')), ...plain.slice(1)], 'yes', 'ask', 'order available', 'ask'],
  ['does not jump without a condition', [plain[0], jump('goto', 'order'), ...plain.slice(1)], 'yes', 'ask', 'decide available', 'ask'],
  ['passes over a jump to nowhere', [plain[0], jump('goto', 'gone', when('yes')), ...plain.slice(1)], 'yes', 'ask', 'decide available', 'ask'],
  ['goes back over a jump', [plain[0], jump('goto', 'order', when('no')), plain[1]], 'yes', 'ask|decide sendback', 'ask booked ask', 'ask decide:sentback'],
  ['goes back over a step that was left out', [plain[0], step('decide', { conditions: when('no') }), plain[2]], 'yes', 'ask|order sendback', 'ask booked ask', 'ask order:sentback'],
  ['ends early', [plain[0], jump('endif', undefined, when('yes')), plain[1]], 'yes', 'ask', 'finished by ask: true', 'ask'],
  ['does not end without a condition', [plain[0], jump('endif'), plain[1]], 'yes', 'ask', 'decide available', 'ask'],
  ['waits for all branches', parallel, 'yes', 'ask|light|floor', 'work available', 'ask'],
  ['goes on after the last branch', parallel, 'yes', 'ask|floor|light|clean', 'check available', 'ask work work'],
  ['does all parts whose conditions hold', parallel, 'no', 'ask|floor|light|clean', 'work available', 'ask'],
  ['is finished with its branches', parallel.slice(0, 2), 'yes', 'ask|light|floor|clean', 'finished by clean: true', 'ask work work'],
  ['loses nobody\'s part when a stranger submits', parallel, 'yes', 'ask|check', 'work available', 'ask'],
  ['begins with its branches', parallel.slice(1), 'yes', 'ask|light|floor|clean', 'check available', 'work work'],
  ['passes over branches without work', [parallel[0], step('work', { type: 'parallel', steps: [[branches[0][1]]] }), parallel[2]], 'yes', 'ask', 'check available', 'ask'],
  ['opens all branches again when it is sent back', parallel, 'yes', 'ask|light|floor|clean|check sendback', 'work available', 'ask work work check:sentback'],
];

/**
 * The answers stay the same for the whole play, so conditions give the same result at each move. A
 * test that needs other answers later calls moveWorkflow itself.
 */
function play(steps: WorkflowStep[], verdict: string, moves: string): WorkflowMission {
  const answers = { verdict: { value: verdict } };
  const start: WorkflowMission = { type: 'service', creatorRef: 'ask' };
  return moves.split('|').reduce((mission, move, at) => {
    // "decide reassign you" gives the actor, the type and the new assignee; "decide" alone is a
    // submission.
    const [who, type = 'submit', to] = move.split(' ');
    // The first move begins the workflow, so only its actor counts.
    if (!at) return startWorkflow(mission, steps, answers, actor(who));
    // The part is looked up anew for each move, because the one before may have led the actor to
    // another. Somebody without a step sends no part id, as "check" does while the branches are
    // still open.
    const partId = stepFor(mission, steps, actor(who))?._id;
    const given = { type, partId, assignedUser: to ? { _id: to, firstName: to } : null } as WorkflowMove;
    return moveWorkflow(mission, steps, answers, given, actor(who));
  }, start);
}

describe('A mission with a workflow', () => {
  it.each(cases)('%s', (_, steps, verdict, moves, stands, histories) => {
    const { status, ownerRef, validated, workflowState: state, workflowHistory = [] } = play(steps, verdict, moves);
    // A finished mission is told by its last owner and the validation, any other by step, state
    // and owner. Empty members drop out: "decide available" has no owner, "decide booked you" has
    // one.
    const found = status === 'finished' ? `finished by ${ownerRef}: ${validated}` : [state?.stepId, state?.state, ownerRef];
    expect([found].flat().filter(Boolean).join(' ')).toBe(stands);
    // Completed entries show the step id alone, others add their state, as in "order:sentback".
    // The two branches of "work" show up as "work work" once both are done, and not at all before.
    const told = workflowHistory.map((each) => each.stepId + (each.state === 'completed' ? '' : `:${each.state}`));
    expect(told.join(' ')).toBe(histories);
  });

  // prettier-ignore
  it.each<[string, WorkflowStep[][], string, string, string]>([
    ['an earlier branch is taken away', [branches[1]], 'ask', 'floor|clean', 'check'],
    ['a branch is put before them', [[step('new')], ...branches], 'ask|floor', 'light|clean|new', 'check'],
    ['the part is taken away at which one stands', [branches[0], [branches[1][1]]], 'ask|light', 'floor', 'check'],
    ['the last open branch is taken away', [branches[0]], 'ask|light', 'floor', 'check'],
  ])('goes on to the next step when %s', (_, left, before, after, stands) => {
    // The mission was played with the old branches and now goes on with the new ones, so its
    // stored state may name parts that no longer exist or lack parts that were added.
    const steps = parallel.with(1, { ...parallel[1], steps: left });
    const mission = after.split('|').reduce((moving, who) => {
      expect(isWorkflowOpenTo(moving, steps, actor(who))).toBe(true);
      // The answers are empty here, so the condition of "paint" does not hold and "light"
      // completes its branch.
      return moveWorkflow(moving, steps, {}, { type: 'submit', partId: stepFor(moving, steps, actor(who))?._id }, actor(who));
    }, play(parallel, 'yes', before));
    expect([mission.status, mission.workflowState?.stepId]).toEqual([null, stands]);
  });

  // prettier-ignore
  it.each<[string, Partial<WorkflowStep>, Partial<WorkflowActor>, string, boolean]>([
    ['somebody chosen in the form', { assignedToField: 'boss' }, {}, 'chosen', true],
    ['the managers of whoever moved it', { assignedToManager: true }, { managerGroups: ['bosses'] }, 'bosses', true],
    ['whoever began it', { assignedToCreator: true }, {}, 'ask', true],
    ['nobody, when it names nobody', {}, {}, 'ask', false],
    ['nobody of another role', { assignedToCreator: true, roles: ['manager'] }, {}, 'ask', false],
  ])('is open to %s, alone and in a branch', (_, rest, more, who, isOpen) => {
    // Written without the step helper, which would add a group named "next" and so an assignee
    // that the case doesn't mention.
    const next = { _id: 'next', ...rest };
    const answers = { boss: { value: { _id: 'chosen' } } };
    // The same step is tried on its own and as the first part of a branch, beside another branch
    // that is open to somebody else.
    for (const steps of [[plain[0], next], [plain[0], { _id: 'both', type: 'parallel' as const, steps: [[next], [step('other')]] }]]) {
      // The additions belong to the actor who starts: "bosses" are the managers of "ask", not of
      // the user who is checked afterwards.
      const mission = startWorkflow({ creatorRef: 'ask' }, steps, answers, { ...actor('ask'), ...more });
      // The role matters in the last case only: "ask" did create the mission, but the step wants a
      // manager and finds a seller.
      const user = { userId: who, groups: [who], role: 'seller' };
      expect([isWorkflowOpenTo(mission, steps, user), stepFor(mission, steps, user)?._id === 'next' && isOpen]).toEqual([isOpen, isOpen]);
      expect(isWorkflowOpenTo(mission, steps, { userId: 'stranger', groups: [] })).toBe(false);
    }
  });

  // prettier-ignore
  it.each<[string, string, string]>([
    ['the next one', 'ask', 'light floor'],
    ['only who follows in a branch', 'ask|floor', 'clean'],
    ['nobody while others still work', 'ask|light', ''],
    ['the step after all branches', 'ask|floor|light|clean', 'check'],
    ['whoever it is given to', 'ask|floor|light|clean|check reassign you', 'you'],
    ['nobody once it is finished', 'ask|floor|light|clean|check', ''],
  ])('calls %s', (_, moves, called) => {
    // The same moves without the last one, so that newTurn can compare both states. For
    // "ask|floor" that is "ask". A single move leaves an empty text, which falls back to "ask",
    // and null is passed instead of that mission below.
    const before = play(parallel, 'yes', moves.split('|').slice(0, -1).join('|') || 'ask');
    const { userRefs, group } = newTurn(play(parallel, 'yes', moves), moves === 'ask' ? null : before);
    expect([...group, ...userRefs].join(' ')).toBe(called);
  });

  it.each([
    ['light', 'light'],
    ['floor', 'floor'],
    ['ask', 'work'],
  ])('shows %s what the step "%s" shows, whether that is done or not', (who, shown) => {
    // "floor" has handed in its part and "light" has not, yet both see their own. "ask" has no
    // part in the branches and gets the whole parallel step.
    expect(readingStep(play(parallel, 'yes', 'ask|floor'), parallel, actor(who))?._id).toBe(shown);
  });

  it('is there again for whoever gives back what was sent back', () => {
    const steps = [{ _id: 'ask', type: 'start' as const }, plain[1]];
    const { workflowState, workflowHistory } = play(steps, 'yes', 'ask|decide sendback');
    // Creator and owner are left out and the start step names nobody, so only the state and the
    // history can tell that it is the turn of "ask".
    const given = { workflowState, workflowHistory, status: null, ownerRef: null };
    expect(['ask', 'decide'].map((userId) => isWorkflowOpenTo(given, steps, actor(userId)))).toEqual([true, false]);
  });

  it('does not go back to a step that other answers leave out since it was done', () => {
    const steps = [plain[0], step('decide', { conditions: when('yes') }), plain[2]];
    // Both later steps send it back, so the mission stands at "ask" again while its history still
    // has "decide" as done.
    const before = play(steps, 'yes', 'ask|decide|order sendback|decide sendback');
    const answers = { verdict: { value: 'no' } };
    const sent = moveWorkflow(before, steps, answers, { type: 'submit' }, actor('ask'));
    // With the verdict "no", "decide" no longer applies. Sending back from "order" must therefore
    // reach "ask", although the history names "decide" in between.
    const returned = moveWorkflow(sent, steps, answers, { type: 'sendback' }, actor('order'));
    expect([sent, returned].map(({ workflowState }) => workflowState?.stepId)).toEqual(['order', 'ask']);
  });

  it('ends at a step that the campaign has lost since, for whoever it had come to', () => {
    const before = play(plain, 'yes', 'ask|decide');
    // The mission stands at "order", which the shortened list lacks. It stays open to the group it
    // had come to, and their submission finishes it.
    const [left, order] = [plain.slice(0, 2), actor('order')];
    expect([isWorkflowOpenTo(before, left, order), isWorkflowOpenTo(before, left, actor('decide'))]).toEqual([true, false]);
    expect(moveWorkflow(before, left, {}, { type: 'submit' }, order)).toMatchObject({ status: 'finished', ownerRef: 'order' });
  });

  it('lets the starter read what became of it, and changes nothing by itself', () => {
    const before = play(plain, 'yes', 'ask|decide');
    // A deep copy, since a comparison with the same object would also pass if moveWorkflow had
    // changed nested members.
    const copy = structuredClone(before);
    const after = moveWorkflow(before, plain, {}, { type: 'reject' }, actor('order'));
    expect(before).toEqual(copy);
    // The starter keeps the right to read through the group "ask", even after somebody else has
    // rejected the mission.
    expect(after._acl?.groups.r).toContain('ask');
  });
});
