/** Lessons and duels of the past year: a little more every month. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { stakeIdOf } from '../features/learning/stakes';
import { Dice } from './dice';
import { campaignPlansOf } from './forms/campaigns';
import { type Person, organisationOf } from './organisation';
import { DUELS } from './texts/learning';
import { daysAgo } from './times';

/**
 * How far back the loops go, both ends included. howBusy also uses it for its slope, so a longer
 * span flattens the growth.
 */
const DAYS = 400;
/** Lessons and duels on a usual day of the latest weeks. */
const LESSONS = 6;
/**
 * The chance of a duel on a usual day, not a count: there is at most one a day.
 */
const BATTLES = 0.7;
const BATTLE = 'battle';
/**
 * Shown on the plan as battlePoints and moved between the players as the amount, so both stay the
 * same.
 */
const STAKE = 20;

/**
 * The duels are built once and then split over three collections, because courses and stakes refer
 * to the ids of the plans.
 */
export const seed: Seed = (context) => {
  const duels = duelsOf(context);
  return {
    plans: duels.plans,
    courses: duels.courses,
    pointtransactions: duels.stakes,
    lessondatas: lessonsOf(context),
  };
};

/** The people who take the courses and ask the questions. */
export const learnersOf = (context: SeedContext): Person[] =>
  organisationOf(context).people.filter(({ job, store }) => store && ['store', 'seller'].includes(job));

/** How much people learn on a day: nobody does on a Sunday, few do in August, and a year ago half as many did. */
function howBusy(date: Date, days: number): number {
  // A factor of zero, so that whatever is multiplied by it vanishes on Sundays.
  const week = date.getDay() === 0 ? 0 : 1;
  // Today gives 1 and 400 days ago gives 1 - 400 / 800 = 0.5. A weekday in August 200 days ago
  // gives 0.5 * 0.75 = 0.375.
  return week * (date.getMonth() === 7 ? 0.5 : 1) * (1 - days / (2 * DAYS));
}

function lessonsOf(context: SeedContext): EntityBase[] {
  const { id, today } = context;
  const { officeGroupId, regionGroupId } = organisationOf(context);
  // Campaign ids are built from the position in the list of plans, so the lesson is looked up by
  // its index. The list must hold a plan of type 'lesson'; without one the index would be -1 and
  // the reference would point nowhere.
  const lesson = id(
    'campaign',
    campaignPlansOf(context).findIndex(({ type }) => type === 'lesson'),
  );
  const learners = learnersOf(context);
  const dice = new Dice(`${context.tenant.domain}/lessons`);
  const records: EntityBase[] = [];
  for (let days = DAYS; days >= 0; days--) {
    // On a usual day now this is 3 to 9 lessons, and 400 days ago 2 to 5. The dice are thrown on
    // Sundays too, though the count is then 0.
    const count = Math.round(dice.between(0.5, 1.5) * LESSONS * howBusy(daysAgo(today, days), days));
    for (let number = 0; number < count; number++) {
      const learner = dice.pick(learners);
      // Right answers out of ten. With 7 the learner gets 70 points and has 3 wrong ones.
      const right = Math.round(dice.between(4, 10));
      // The day and the number within it make the id unique. As a day has at most 9 lessons, the
      // number ends at 8, and the last two arguments of daysAgo stay within 17 and 56.
      records.push({
        _id: id('lesson', days, number),
        missiondescriptionRef: lesson,
        userRef: learner._id,
        ownerRef: learner._id,
        points: right * 10,
        satisfactoryCount: right,
        unsatisfactoryCount: 10 - right,
        nonapplicableCount: 0,
        _acl: { groups: { r: [officeGroupId, regionGroupId(learner.region!), learner._id], w: [] }, creator: learner._id },
        _ect: daysAgo(today, days, 9 + (number % 9), 7 * number),
      });
    }
  }
  return records;
}

/** Each duel is a plan of its own, and each player has a course in it. */
function duelsOf(context: SeedContext): Record<'plans' | 'courses' | 'stakes', EntityBase[]> {
  const { id, today } = context;
  const { companyGroupId } = organisationOf(context);
  const learners = learnersOf(context);
  const dice = new Dice(`${context.tenant.domain}/duels`);
  const plans: EntityBase[] = [];
  const courses: EntityBase[] = [];
  const stakes: EntityBase[] = [];
  for (let days = DAYS; days >= 0; days--) {
    const date = daysAgo(today, days, 12, 20);
    // Outside August, 200 days ago, the bound is 0.7 * 0.75 = 0.525. The throw is made before the
    // people are picked, so a day without a duel uses up just one throw.
    if (dice.roll() > BATTLES * howBusy(date, days)) continue;
    const first = dice.pick(learners);
    // The first player is taken out before the second draw, so nobody plays against himself.
    const second = dice.pick(learners.filter(({ _id }) => _id !== first._id));
    const planRef = id('duel', days);
    // Scores run from 1 to 5. Both courses carry this whole list as their results, so each
    // player's record shows the other's score as well.
    const both = [first, second].map(({ _id }) => ({ ownerRef: _id, score: Math.round(dice.between(1, 5)), duration: 90 }));
    const [one, other] = both.map(({ score }) => score) as [number, number];
    const shared = { _ect: date, _acl: { groups: { r: [companyGroupId], w: [] }, creator: first._id } };
    plans.push({ _id: planRef, type: BATTLE, title: dice.pick(DUELS), battlePoints: STAKE, isActive: true, ...shared });
    // `side` is 0 or 1, so `1 - side` finds the opponent. With scores of 4 and 2 the lower is 2: 4
    // exceeds it and wins, 2 does not and loses.
    both.forEach(({ ownerRef, score, duration }, side) =>
      courses.push({
        _id: id('duel', days, side),
        type: BATTLE,
        planRef,
        ownerRef,
        creatorRef: first._id,
        ...shared,
        battleScore: score,
        battleDuration: duration,
        battleQuestions: 5,
        battleResults: both,
        opponentRef: both[1 - side]!.ownerRef,
        battleStatus: score > Math.min(one, other) ? 'won' : 'lost',
      }),
    );
    // In the edition for stores, nobody has enough points to lose.
    if (one === other || context.tenant.edition !== 'quelm') continue;
    // Reached only by a decided duel in the edition 'quelm'. The winner gets 20 and the loser -20,
    // so the two amounts cancel out.
    for (const { ownerRef: userRef, score } of both) {
      const amount = score > Math.min(one, other) ? STAKE : -STAKE;
      // The id is derived from plan and player by the helper of the learning feature, so one
      // player has one stake in a duel.
      stakes.push({ _id: stakeIdOf(planRef, userRef), userRef, planRef, amount, status: 'done', _ect: date });
    }
  }
  return { plans, courses, stakes };
}
