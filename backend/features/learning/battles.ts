/**
 * Duels: two colleagues answer the same questions and put points at stake. A duel is a plan of its own, of which each of the
 * two has a course: the own side. What changes both sides and the stakes is decided and remembered in one go, before anybody
 * else is heard, so that two results in the same second make one winner.
 */
import { randomUUID } from 'node:crypto';
import { hasPermission } from '@contract/permissions';
import type { ParamsOf } from '@contract/procedures';
import type { EntityBase } from '@contract/wire';
import { getSlideFields } from '@helpers/conditions/field-value';
import { expectedOf, isAnswerCorrect } from '@helpers/conditions/quiz-answers';
import { isQuizLesson } from '@helpers/lessons';
import { isEmptyValue } from '@helpers/objects';
import type { FormField } from '@models/form-definition/definition';
import type { Backend, Caller, Database, EntityInput } from '../../backend';
import { newId, stableId } from '../../database/ids';
import { archiveName } from '../../database/names';
import { forbidden, invalid, notFound } from '../../http/errors';
import { sayIn } from '../../outbox/dictionary';
import { notify } from '../../outbox/notify';
import { isObject } from '../../query/paths';
import { textsIn } from '../../query/values';
import { BATTLE, isBattle, stakeIdOf } from './stakes';

/**
 * One player's outcome. Both sides of a duel carry the same list of these, in the order in which
 * the players finished.
 */
interface Result {
  ownerRef: string;
  score: number;
  duration: number;
}
type Page = { condition?: unknown; items?: FormField[] | null };

const MOST_QUESTIONS = 10;
/** The least time for a question: nobody reads and answers it faster. */
const LEAST_SECONDS = 1;
/**
 * A challenged player may play straight from 'pending'; he need not move to 'toplay' first.
 */
const PLAYABLE = ['accepted', 'pending', 'toplay'];
/**
 * 'waiting' is the state of a player who has handed in his result while the other has not, so the
 * duel is still open but he cannot play again.
 */
const OPEN = [...PLAYABLE, 'waiting'];
/** The states that a player may set himself. Every other state follows from the results. */
const NEXT: Partial<Record<string, string[]>> = { pending: ['toplay', 'declined'], toplay: ['declined'], accepted: ['deleted'] };

const resultsIn = (side: EntityBase): Result[] => (side['battleResults'] ?? []) as Result[];

/** The points that somebody can put at stake: those of his courses, and what duels have brought him or still hold. */
export function bettablePointsOf(database: Database, { userId, tenantId }: Pick<Caller, 'userId' | 'tenantId'>): number {
  // A missing or non-numeric field counts as 0, so that one odd record does not turn the sum into
  // NaN.
  const sum = (records: EntityBase[], field: string) =>
    records.reduce((total, record) => total + (Number(record[field]) || 0), 0);
  // The own sides of duels lie in the same collection, so they are filtered out here; duels count
  // through their transactions instead.
  const courses = database.collection('courses').find({ ownerRef: userId }, tenantId).filter((course) => !isBattle(course)); // prettier-ignore
  if (!courses.length) return 0;
  // A pending stake is stored as a negative amount and therefore lowers the sum at once. With 200
  // earned points and a pending stake of 50, 150 are left for another duel.
  const transactions = database.collection('pointtransactions').find({ userRef: userId }, tenantId);
  return Math.round(sum(courses, 'earnedPoints') + sum(transactions, 'amount'));
}

/**
 * Checks both players and the stake, then writes the plan, the questions, two sides and two
 * stakes. The checks run without an await up to the write, so the points they were based on cannot
 * change in between through another request.
 */
export async function createBattle(
  backend: Backend,
  caller: Caller,
  { challengeId = newId(), opponentRef, planRef, battlePoints }: ParamsOf<'battleCreate'>,
): Promise<EntityBase> {
  const { database, accounts } = backend;
  // The id follows from the request itself, so a request repeated with the same challengeId leads
  // to the same duel. Without a challengeId a fresh one is made, and the call starts a new duel.
  const planId = stableId(BATTLE, caller.userId, challengeId, opponentRef, planRef, battlePoints);
  const known = sidesOf(database, planId, caller.tenantId).find(({ ownerRef }) => ownerRef === caller.userId);
  // This has to come before the checks below. With 100 points and a stake of 60, the first request
  // leaves 40, and its repetition would otherwise be refused for too high a stake.
  if (known) return answer(backend, caller, known._id);
  if (!caller.isAdmin && !hasPermission(caller.roles, 'canCreateBattles')) throw forbidden('You cannot challenge anybody');
  const isColleague = database.collection('user').get(opponentRef)?._tenantRef === caller.tenantId;
  // Yields false for a stranger or for the caller himself, otherwise what the accounts know of the
  // opponent; his roles and points are checked with it below.
  const opponent = isColleague && opponentRef !== caller.userId && accounts.callerOfUser(opponentRef, caller.tenantId);
  if (!opponent) throw notFound('There is no such colleague');
  if (!opponent.isAdmin && !hasPermission(opponent.roles, 'canCreateBattles')) throw invalid('%BATTLENOOPPONENT%');
  const course = database.collection('plans').get(planRef);
  // A duel cannot be built on another duel, and the challenger must have the course himself. The
  // opponent need not have it.
  if (
    !course ||
    isBattle(course) ||
    !database.collection('courses').find({ planRef, ownerRef: caller.userId }, caller.tenantId).length
  ) {
    throw notFound('You do not have this course');
  }
  const { questions, lessonIds } = questionsOf(database, course);
  if (!questions.length) throw invalid('%BATTLENOQUESTIONS%');
  // Zero is allowed, for a duel without a stake. Negative numbers must be refused, since the stake
  // is negated below and would then add points.
  if (!Number.isInteger(battlePoints) || battlePoints < 0) throw invalid('A stake is a whole number');
  if (battlePoints > bettablePointsOf(database, caller)) throw invalid('%BATTLESTAKETOOHIGH%');
  // The opponent must be able to lose the stake, else points would come from nothing.
  if (battlePoints > bettablePointsOf(database, opponent)) throw invalid('%BATTLEOPPONENTSTAKE%');

  // The order matters: index 0 is the challenger, index 1 the opponent. The states, the
  // opponentRef of each side and the answer at the end rely on it.
  const players = [caller.userId, opponentRef];
  const { title, color, background } = course;
  const shared = { _tenantRef: caller.tenantId };
  // Without a creator in its access list nobody can change the stake later.
  const plan = {
    _id: planId,
    ...shared,
    type: BATTLE,
    title,
    color,
    background,
    battlePoints,
    isActive: true,
    textsRef: [planRef, ...lessonIds],
    _acl: { groups: { r: course._acl?.groups?.r ?? [], w: [] }, creator: null },
  };
  // The challenger's side starts as 'accepted', the opponent's as 'pending'. Both name the
  // challenger as creator, and 1 - at picks the other player.
  const sides = players.map((ownerRef, at) => ({
    _id: newId(),
    ...shared,
    type: BATTLE,
    planRef: planId,
    ownerRef,
    opponentRef: players[1 - at],
    creatorRef: caller.userId,
    battleStatus: at ? 'pending' : 'accepted',
    battleQuestions: questions.length,
    battleResults: [],
    _acl: { groups: { r: [], w: [] }, creator: caller.userId },
  }));
  // Both stakes are taken off at the start. The id is made from plan and player, so that
  // returnStakes can delete them without a search. The "|| 0" turns the -0 of a duel without a
  // stake into a plain 0.
  const stakes = players.map((userRef) => ({
    _id: stakeIdOf(planId, userRef),
    ...shared,
    userRef,
    planRef: planId,
    amount: -battlePoints || 0,
    status: 'pending',
    _acl: { groups: { r: [], w: [] }, creator: null },
  }));
  // Both players share this one copy of the questions, and marked() reads it again. Later changes
  // to the lessons therefore do not alter a running duel.
  const description = {
    ...shared,
    title,
    order: 1,
    plansRef: [planId],
    _acl: { groups: { r: players, w: [] }, creator: null },
    slides: questions.map((question) => ({ _id: newId(), title: '', items: [question] })),
  };
  await database.putTogether(
    { plans: [plan], battledescriptions: [description], courses: sides, pointtransactions: stakes } as Record<
      string,
      EntityInput[]
    >,
    { userId: caller.userId, operation: 'challenge' },
  );
  // Not awaited: a failed notification is logged inside tell and does not undo the duel.
  tell(backend, plan as EntityBase, opponentRef, caller.userId, 'BATTLECHALLENGE');
  return answer(backend, caller, sides[0]!._id);
}

/** Some questions out of the quizzes of a course, each once. Questions that depend on another answer are left out. */
function questionsOf(database: Database, plan: EntityBase): { questions: FormField[]; lessonIds: string[] } {
  const found = new Map<string, FormField>();
  const lessonIds: string[] = [];
  // Each translated lesson has keys of its own, also for the same question.
  const say = sayIn(database, plan._tenantRef);
  for (const id of textsIn(plan['missiondescriptionsRef'])) {
    const lesson = database.collection('missiondescriptions').get(id);
    // Scorm lessons are left out even where isQuizLesson would accept them.
    if (!lesson || !isQuizLesson(lesson['lessonType'] as string) || lesson['lessonType'] === 'scorm') continue;
    // The lesson is noted even if none of its questions is picked; these ids end up in the
    // textsRef of the duel's plan.
    lessonIds.push(id);
    for (const { condition, items } of (lesson['slides'] ?? []) as Page[]) {
      // A page with a condition contributes none of its questions.
      for (const field of isEmptyValue(condition) ? (items ?? []) : []) {
        const { type, title, description, sentence } = field as FormField & { sentence?: unknown };
        // A question without an expected answer could not be marked, so it is skipped like one
        // with a condition.
        if (!isEmptyValue(field.condition) || isEmptyValue(expectedOf(field))) continue;
        found.set(say(JSON.stringify([type, title, description, sentence])), field);
      }
    }
  }
  // The random number is drawn once per question and kept, which gives the sort a consistent
  // order; a comparison that rolled anew would not.
  const rolled = [...found.values()].map((field) => ({ field, roll: Math.random() }));
  const questions = rolled.sort((one, other) => one.roll - other.roll).slice(0, MOST_QUESTIONS);
  // Questions of copied lessons share their names, by which the answers are found. Only answers under a UUID count.
  const names = new Set<unknown>();
  // The first question keeps its name, and later ones with the same name get a new one. They are
  // copied, so that the field of the lesson's record stays untouched.
  const named = questions.map(({ field }) => {
    const isTaken = names.has(field.name);
    names.add(field.name);
    return isTaken ? { ...field, name: randomUUID() } : field;
  });
  return { questions: named, lessonIds };
}

export async function changeBattle(
  backend: Backend,
  caller: Caller,
  { courseId, status }: ParamsOf<'changeBattleStatus'>,
): Promise<EntityBase> {
  const { database } = backend;
  const side = database.collection('courses').get(courseId);
  if (!side || !isBattle(side) || side._tenantRef !== caller.tenantId) throw notFound('There is no such battle');
  if (side['ownerRef'] !== caller.userId) throw forbidden('This is the battle of somebody else');
  const before = String(side['battleStatus']);
  // The client asks again when the answer was lost.
  if (before === status) return answer(backend, caller, courseId);
  // Results are written to both sides, so this is also true when just the opponent has played. The
  // challenger can thus no longer withdraw once either has finished.
  const hasBegun = resultsIn(side).length > 0;
  if (!NEXT[before]?.includes(status) || (status === 'deleted' && hasBegun)) throw invalid('%BATTLENOTAVAILABLE%');
  const by = { userId: caller.userId, operation: status };
  // Getting ready concerns the player's own side alone. Declining or deleting ends the duel for
  // both, so it changes both sides and gives the stakes back.
  if (status === 'toplay') await database.collection('courses').put([{ ...side, battleStatus: status }], by);
  else {
    const planId = String(side['planRef']);
    const sides = sidesOf(database, planId, side._tenantRef).map((each) => ({ ...each, battleStatus: status }));
    await Promise.all([database.collection('courses').put(sides, by), returnStakes(database, planId, sides)]);
  }
  return answer(backend, caller, courseId);
}

/** Ends the duels of somebody who has left: the stakes go back, and his opponents hear of it. */
export async function endBattlesOf(backend: Backend, { _id, _tenantRef }: EntityBase): Promise<void> {
  const { database } = backend;
  // Duels that are won, lost, declined or deleted keep their state and their stakes.
  const open = database.collection('courses').find({ ownerRef: _id, battleStatus: { inq: OPEN } }, _tenantRef).filter(isBattle); // prettier-ignore
  for (const planId of new Set(open.map(({ planRef }) => String(planRef)))) {
    const sides = sidesOf(database, planId, _tenantRef);
    const ended = sides.map((side) => ({ ...side, battleStatus: 'declined' }));
    await Promise.all([
      database.collection('courses').put(ended, { userId: _id, operation: 'leave' }),
      returnStakes(database, planId, sides),
    ]);
    const plan = database.collection('plans').get(planId);
    for (const { ownerRef } of sides) if (plan && ownerRef !== _id) tell(backend, plan, String(ownerRef), _id, 'BATTLELEFT');
  }
}

/**
 * Adds the caller's result and, if it is the second one, settles the duel. Nothing is awaited
 * between reading the sides and starting the write; an await in that stretch would let two results
 * overlook each other.
 */
export async function finishBattle(
  backend: Backend,
  caller: Caller,
  { planId, answers, ...played }: ParamsOf<'saveBattleResult'>,
): Promise<EntityBase> {
  const { database } = backend;
  const sides = sidesOf(database, planId, caller.tenantId);
  const own = sides.find(({ ownerRef }) => ownerRef === caller.userId);
  const plan = database.collection('plans').get(planId);
  if (!own || !plan) throw notFound('There is no such battle');
  const known = resultsIn(own);
  // A result sent twice is answered like the first time, and the first one stands.
  if (known.some(({ ownerRef }) => ownerRef === caller.userId)) return answer(backend, caller, own._id);
  if (!PLAYABLE.includes(String(own['battleStatus']))) throw invalid('%BATTLENOTAVAILABLE%');
  if (!Number.isInteger(played.score) || played.score < 0 || played.duration < 0)
    throw invalid('This is no result of the battle');
  // The answers are marked here against the stored questions, and the client's score can lower the
  // outcome but not raise it: 8 claimed and 5 right give 5.
  const { right, given } = marked(database, plan, answers);
  // Whoever gives up has no right answers, whatever he answered until then.
  const score = Math.min(played.score, right);
  // With a score of 0 the reported time stays as it is, so that giving up remains no points in no
  // time. Otherwise 6 given answers reported in 2 seconds count as 6 seconds.
  const duration = Math.max(played.duration, score && given * LEAST_SECONDS);
  const battleResults = [...known, { ownerRef: caller.userId, score, duration }];
  const isOver = battleResults.length === sides.length;
  const winner = isOver ? winnerOf(battleResults) : undefined;
  // The later spread wins: 'waiting' is replaced by 'won' or 'lost' once both have played. In a
  // draw there is no winner, so both sides become 'lost' while the stakes go back.
  const after = sides.map((side) => ({
    ...side,
    battleResults,
    ...(side === own && { battleScore: score, battleDuration: duration, battleStatus: 'waiting' }),
    ...(isOver && { battleStatus: side['ownerRef'] === winner ? 'won' : 'lost' }),
  }));
  const by = { userId: caller.userId, operation: 'play' };
  if (isOver && !winner)
    await Promise.all([database.collection('courses').put(after, by), returnStakes(database, planId, sides)]);
  else await database.putTogether({ courses: after, ...(winner && { pointtransactions: moved(database, plan, winner) }) }, by);
  const other = sides.find((side) => side !== own);
  if (isOver && other) tell(backend, plan, String(other['ownerRef']), caller.userId, 'BATTLERESULT');
  return answer(backend, caller, own._id);
}

/** How many answers are right, and how many were given, whatever the client says of them. */
function marked(database: Database, plan: EntityBase, given: Record<string, unknown>): { right: number; given: number } {
  const [description] = database.collection('battledescriptions').find({ plansRef: plan._id }, plan._tenantRef);
  const fields = getSlideFields<FormField>((description?.['slides'] ?? []) as Page[]);
  const entries = fields.flatMap((field) => {
    // Object.hasOwn keeps a question whose name matches an inherited property, such as
    // "constructor", from finding an answer that nobody gave.
    const entry = Object.hasOwn(given, field.name) ? given[field.name] : undefined;
    return isObject(entry) && !isEmptyValue(entry['value']) ? { field, value: entry['value'] } : [];
  });
  const right = entries.filter(({ field, value }) => isAnswerCorrect(value, expectedOf(field), field));
  return { right: right.length, given: entries.length };
}

/** The winner; nobody when both were equally good. Whoever has given up (no points in no time) cannot win. */
function winnerOf([one, other]: Result[]): string | undefined {
  if (!one || !other) return undefined;
  const hasGivenUp = ({ score, duration }: Result) => Number(!score && !duration);
  // Negative means the first is better. Giving up counts first, then the higher score, then the
  // shorter time: 7 points against 9 gives 2, so the other wins; 7 each in 40 and 55 seconds gives
  // -15, so the first wins.
  const order = hasGivenUp(one) - hasGivenUp(other) || other.score - one.score || one.duration - other.duration;
  return order ? (order < 0 ? one : other).ownerRef : undefined;
}

/** The stakes after the duel: the loser's goes to the winner. */
function moved(database: Database, { _id, _tenantRef, battlePoints }: EntityBase, winner: string): EntityBase[] {
  const stakes = database.collection('pointtransactions').find({ planRef: _id }, _tenantRef);
  // With a stake of 50 both records stood at -50. The winner's becomes 50 and the loser's stays,
  // so together they make zero.
  return stakes.map((stake) => ({
    ...stake,
    status: 'done',
    amount: stake['userRef'] === winner ? Number(battlePoints) : stake['amount'],
  }));
}

const sidesOf = (database: Database, planRef: string, tenantId: string | undefined): EntityBase[] =>
  database.collection('courses').find({ planRef, type: BATTLE }, tenantId);

function returnStakes(database: Database, planId: string, sides: readonly EntityBase[]): Promise<unknown> {
  // Deleting the negative records is what frees the points again; no balancing entry is written.
  return database.collection('pointtransactions').delete(sides.map(({ ownerRef }) => stakeIdOf(planId, String(ownerRef))));
}

const answer = ({ records }: Backend, caller: Caller, id: string): EntityBase =>
  records.get(caller, 'courses', id, { include: ['plan', 'opponent'] })!;

function tell(backend: Backend, plan: EntityBase, userId: string, senderId: string, kind: string): void {
  // The sender may have left, as in endBattlesOf, so his name is also looked up in the archive;
  // the current record comes first.
  const sender = ['user', archiveName('user')].flatMap((each) => backend.database.collection(each).get(senderId) ?? [])[0];
  const { title, battlePoints } = plan;
  const name = [sender?.['firstName'], sender?.['lastName']].filter(Boolean).join(' ') || sender?.['username'];
  notify(backend, {
    tenantId: plan._tenantRef ?? '',
    userIds: [userId],
    senderId,
    params: { name, title, smart_count: battlePoints },
    notification: {
      mode: 'notification',
      title: `%${kind}TITLE%`,
      body: `%${kind}BODY%`,
      important: true,
      useServerTranslations: true,
      data: { type: BATTLE, entityType: 'battles', entityId: plan._id, sentDate: new Date() },
      pendingBadgePath: 'pendingBadges.courses.battle',
    },
  }).catch((error: unknown) => backend.app.log.error(error));
}
