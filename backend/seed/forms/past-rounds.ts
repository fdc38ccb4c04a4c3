/** What the stores did in earlier months: campaigns come back, and requests never end. */
import type { EntityBase } from '@contract/wire';
import type { SeedContext } from '../../backend';
import { Dice } from '../dice';
import type { Made } from './answer-records';
import type { Campaign } from './campaign-plan';

const ROUNDS = 26;
const DAYS = 15;
const DATES = ['finishedDate', 'validatedDate', 'duedate', 'validFrom', 'date', '_ect'] as const;

/** Each round repeats the latest's answers in some of the stores: more of them from time to time, few in August. */
export function pastRoundsOf(context: SeedContext, { record, plan }: Campaign, { missions, answers }: Made): Made {
  const past: Made = { missions: [], answers: [], photos: [] };
  if (!plan.recurring && plan.type !== 'service') return past;
  const answersOf = new Map(answers.map((answer) => [answer['missionRef'], answer]));
  const finished = missions.filter(({ status }) => status === 'finished');
  for (let round = 1; round <= ROUNDS; round++) {
    const dice = new Dice(`${record._id}/${round}`);
    for (const mission of finished) {
      // Not everybody works on the same day of the month.
      const days = round * DAYS + Math.floor(dice.between(-6, 7));
      const earlier = movedBack(mission, days);
      const isHoliday = (earlier['finishedDate'] as Date).getMonth() === 7;
      if (dice.roll() > (isHoliday ? 0.25 : 0.8 - round * 0.015)) continue;
      const _id = context.id('mission', mission._id, round);
      const { unvalidatedReason: _, unvalidatedReasonKey: __, ...accepted } = earlier;
      past.missions.push({ ...accepted, _id, validated: true });
      const answer = answersOf.get(mission._id);
      if (answer)
        past.answers.push({ ...movedBack(answer, days), _id: context.id('answers', _id), missionRef: _id, validated: true });
    }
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
