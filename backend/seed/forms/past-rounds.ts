/** What the stores did in earlier months: campaigns that come again, and requests. */
import type { EntityBase } from '@contract/wire';
import type { SeedContext } from '../../backend';
import { Dice } from '../dice';
import { organisationOf } from '../organisation';
import type { Made } from './answer-records';
import type { Campaign, CampaignPlan } from './campaign-plan';
import { missionsOf } from './mission-records';

const ROUNDS = 26;
/** The days of a campaign that has ended, so that everybody has done it. */
const ENDED: CampaignPlan['days'] = [-30, -11];
const DAYS = 15;
const DATES = ['finishedDate', 'validatedDate', 'duedate', 'validFrom', 'date', '_ect'] as const;

/**
 * Each earlier round repeats the answers of the latest one in some of the stores. These become more with time, and few take part in August.
 */
export function pastRoundsOf(context: SeedContext, { record, plan }: Campaign, { missions, answers }: Made): Made {
  const past: Made = { missions: [], answers: [], photos: [] };
  if (!plan.recurring && plan.type !== 'service') return past;
  const { signIns, stores } = organisationOf(context);
  const answersOf = new Map(answers.map((answer) => [answer['missionRef'], answer]));
  const finished = missions.filter(({ status }) => status === 'finished');
  for (let round = 1; round <= ROUNDS; round++) {
    const dice = new Dice(`${record._id}/${round}`);
    for (const mission of finished) {
      // The stores work on different days of the month.
      const days = round * DAYS + Math.floor(dice.between(-6, 7));
      const earlier = movedBack(mission, days);
      const isHoliday = (earlier['finishedDate'] as Date).getMonth() === 7;
      // The people who can sign in take turns, and have never missed a round.
      const isOwn = plan.recurring && mission['locationRef'] === stores[0]!._id;
      const worker = isOwn ? [signIns.store, signIns.seller][round % 2] : undefined;
      if (dice.roll() > (isHoliday ? 0.25 : 0.8 - round * 0.015) && !worker) continue;
      const _id = context.id('mission', mission._id, round);
      const { unvalidatedReason: _, unvalidatedReasonKey: __, ...accepted } = earlier;
      const owner = worker && { ownerRef: worker._id, ownerDisplayName: `${worker.firstName} ${worker.lastName}` };
      past.missions.push({ ...accepted, ...owner, _id, validated: true });
      const answer = answersOf.get(mission._id);
      const own = { _id: context.id('answers', _id), missionRef: _id, validated: true, ...(worker && { userRef: worker._id }) };
      if (answer) past.answers.push({ ...movedBack(answer, days), ...own });
    }
  }
  return past;
}

const AUDITS = 3;
const QUARTER = 91;

/** The audits of earlier quarters, in all stores. They have answers of their own, since each store has got better or worse since. */
export function pastAuditsOf(context: SeedContext, { plan, record, ...campaign }: Campaign): Made {
  const past: Made = { missions: [], answers: [], photos: [] };
  if (!plan.form?.['audit']) return past;
  for (let round = 1; round <= AUDITS; round++) {
    const earlier = {
      ...campaign,
      plan: { ...plan, days: ENDED, progress: 1 },
      record: { ...record, _id: context.id('audit', round) },
    };
    const { missions, answers } = missionsOf(context, earlier, round);
    const back = (one: EntityBase): EntityBase => movedBack(one, round * QUARTER - 20);
    for (const { unvalidatedReason: _, unvalidatedReasonKey: __, ...mission } of missions.map(back))
      past.missions.push({ ...mission, descriptionRef: record._id, validated: true });
    past.answers.push(...answers.map((one) => ({ ...back(one), missiondescriptionRef: record._id, validated: true })));
  }
  return past;
}

function movedBack(record: EntityBase, days: number): EntityBase {
  const moved = { ...record };
  for (const name of DATES) {
    const date = record[name];
    if (date instanceof Date) moved[name] = new Date(date.getTime() - days * 86_400_000);
  }
  return moved;
}
