/** Duels of the seller who can sign in with his colleagues: one in each state. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { stakeIdOf } from '../features/learning/stakes';
import { lessonsOf } from './courses';
import { learnersOf } from './learning';
import { organisationOf } from './organisation';
import { COURSES } from './texts/courses';
import { daysAgo } from './times';

/**
 * A planned duel. In the pairs, place 0 is the seller and place 1 the colleague, the same order as
 * in the players passed to recordsOf.
 */
interface Battle {
  /** The state of the duel for the seller, and for his colleague. */
  states: [string, string];
  /**
   * Whether the seller is the creator; otherwise the colleague is.
   */
  isOwn: boolean;
  /**
   * Age of the duel in days. It serves as the time of creation and of the last change.
   */
  days: number;
  /**
   * Position in COURSES, which gives title, colour and questions.
   */
  course: number;
  /**
   * The stake: the winner's transaction adds it, any other one subtracts it.
   */
  points: number;
  /** Right answers and seconds of each side that has played. */
  own?: [number, number];
  /**
   * Left out as long as the colleague has not played, which keeps his entry out of the results.
   */
  theirs?: [number, number];
}

/**
 * States and results have to agree: a side that is waiting, or whose duel is won or lost, needs a
 * result, and one that is pending or accepted has none. Nothing checks this.
 */
const BATTLES: Battle[] = [
  { states: ['pending', 'accepted'], isOwn: false, days: 1, course: 0, points: 20 },
  { states: ['pending', 'waiting'], isOwn: false, days: 2, course: 4, points: 10, theirs: [3, 71] },
  { states: ['accepted', 'pending'], isOwn: true, days: 1, course: 3, points: 10 },
  { states: ['waiting', 'pending'], isOwn: true, days: 3, course: 1, points: 15, own: [4, 58] },
  { states: ['won', 'lost'], isOwn: true, days: 8, course: 0, points: 20, own: [5, 72], theirs: [3, 94] },
  { states: ['lost', 'won'], isOwn: false, days: 15, course: 7, points: 10, own: [2, 80], theirs: [4, 66] },
];

export const seed: Seed = (context) => {
  // Lists that recordsOf fills by name. A new kind of record needs its list here too, or the push
  // below fails on undefined.
  const empty = { plans: [], courses: [], battledescriptions: [], pointtransactions: [] } as Record<string, EntityBase[]>;
  // The other edition gets the lists too, but without records.
  if (context.tenant.edition !== 'quelm') return empty;
  const { seller } = organisationOf(context).signIns;
  // Opponents come from the seller's own region, and he can't be his own opponent.
  const colleagues = learnersOf(context).filter(({ _id, region }) => _id !== seller._id && region === seller.region);
  BATTLES.forEach((battle, number) => {
    // Steps of three give each duel another colleague. The last one, number 5, takes place 15, so
    // the region needs at least sixteen learners beside the seller.
    const parts = recordsOf(context, battle, number, [seller._id, colleagues[number * 3]!._id]);
    for (const [name, records] of Object.entries(parts)) empty[name]!.push(...(records as EntityBase[]));
  });
  return empty;
};

/**
 * Builds what belongs to one duel: the plan, its questions, and for both players a course and a
 * transaction. All of them hang together by planRef.
 */
function recordsOf(context: SeedContext, battle: Battle, number: number, players: [string, string]) {
  const { id, today } = context;
  const { companyGroupId } = organisationOf(context);
  const { title, color } = COURSES[battle.course]!;
  const [planRef, creatorRef] = [id('battle', number), players[battle.isOwn ? 0 : 1]];
  const _ect = daysAgo(today, battle.days, 11);
  const shared = { _ect, _lmt: _ect };
  const lessons = lessonsOf(context, COURSES[battle.course]!, battle.course);
  // The questions are the slides of the second and the fourth lesson, so a course used here needs
  // at least four lessons.
  const slides = [lessons[1]!, lessons[3]!].flatMap((quiz) => quiz['slides'] as unknown[]);
  // One entry for each side that has played, with right answers as score and seconds as duration.
  // Both players' courses carry the same list.
  const results = [battle.own, battle.theirs].flatMap((result, side) =>
    result ? [{ ownerRef: players[side]!, score: result[0], duration: result[1] }] : [],
  );
  // The transactions are done once both have played. Until then both sides show the stake as a
  // minus; in the first duel that is -20 for each. In the one that was won 5 to 3, the seller has
  // +20 and his colleague -20.
  const isOver = results.length === 2;
  return {
    plans: [
      {
        _id: planRef,
        type: 'battle',
        title,
        color,
        battlePoints: battle.points,
        isActive: true,
        ...shared,
        textsRef: [],
        _acl: { groups: { r: [companyGroupId], w: [] }, creator: null },
      },
    ],
    battledescriptions: [
      {
        _id: id('battle-questions', number),
        title,
        order: 1,
        plansRef: [planRef],
        slides,
        ...shared,
        _acl: { groups: { r: players, w: [] }, creator: null },
      },
    ],
    courses: players.map((ownerRef, side) => {
      // Side 0 is the seller. Without a result the course gets neither score nor duration.
      const result = side ? battle.theirs : battle.own;
      return {
        _id: id('battle', number, side),
        type: 'battle',
        planRef,
        ownerRef,
        opponentRef: players[1 - side],
        creatorRef,
        battleStatus: battle.states[side],
        battleQuestions: slides.length,
        battleResults: results,
        ...shared,
        ...(result && { battleScore: result[0], battleDuration: result[1] }),
        _acl: { groups: { r: [], w: [] }, creator: creatorRef },
      };
    }),
    pointtransactions: players.map((userRef, side) => ({
      _id: stakeIdOf(planRef, userRef),
      userRef,
      planRef,
      status: isOver ? 'done' : 'pending',
      ...shared,
      amount: battle.states[side] === 'won' ? battle.points : -battle.points,
    })),
  };
}
