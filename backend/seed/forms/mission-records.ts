/** The missions of a campaign, one for each store, in every state that they can be in. */
import type { EntityBase } from '@contract/wire';
import type { Workflow } from '@models/form-definition/definition';
import type { SeedContext } from '../../backend';
import { Dice } from '../dice';
import { placeIn } from '../locations';
import { organisationOf, type Person, type Store } from '../organisation';
import { atStore, daysAgo, daysFrom } from '../times';
import type { Campaign } from './campaign-plan';
import { addAnswers, type Made } from './answer-records';
import { verdictBy } from './further-missions';
import { workflowMembers } from './workflow-records';

/** Why missions are sent back. */
const REASONS = [
  { unvalidatedReason: 'The photos are blurred. Please take them again by daylight.', unvalidatedReasonKey: 'REJECTBLURRED' },
  { unvalidatedReason: 'Part of the shelf is missing.', unvalidatedReasonKey: 'REJECTINCOMPLETE' },
];

const nameOf = (person: Person) => `${person.firstName} ${person.lastName}`;

/** The missions of a campaign with their answers. `round` says how many rounds ago they were done. */
export function missionsOf(context: SeedContext, campaign: Campaign, round = 0): Made {
  const made: Made = { missions: [], answers: [], photos: [] };
  const { stores, people } = organisationOf(context);
  const staff = new Map<string, Person[]>();
  for (const person of people) if (person.store) staff.set(person.store._id, [...(staff.get(person.store._id) ?? []), person]);
  for (const store of stores.slice(0, campaign.plan.stores)) {
    // The seed joins campaign and store, so extra draws for one store do not shift those of the
    // next. Within a store the same dice passes on to `missionOf` and `addAnswers`, and there the
    // order of draws matters.
    const dice = new Dice(`${campaign.record._id}/${store._id}`);
    // Only about one store in eight has made a given request. Other campaigns skip the draw
    // altogether, because the type is tested first.
    if (campaign.record['type'] === 'service' && dice.roll() > 0.12) continue;
    // Both people who can sign in for the first store work there.
    const workers = staff.get(store._id)!.slice(0, store.number ? undefined : 2);
    const worker = dice.pick(workers);
    const mission = missionOf(context, campaign, store, dice, worker);
    made.missions.push(mission);
    const isUnderWay = Boolean((mission['workflowHistory'] as unknown[] | undefined)?.length);
    // A request has answers from the start, since its sender filled in the form, and so has a
    // process in which somebody has already acted. Other open or booked missions get none here.
    if (mission['status'] === 'finished' || isUnderWay || mission['isService'])
      addAnswers(campaign, mission, made, { context, dice, store, worker, round });
  }
  return made;
}

/**
 * The checks go from the special to the general, and the draw comes last. With a progress of 0.55,
 * a draw of 0.5 is finished, 0.6 is booked and 0.8 is open. Once the campaign has ended, nothing
 * is booked any more, and 0.6 is open as well.
 */
function stateOf({ plan, number }: Campaign, store: Store, dice: Dice): 'open' | 'booked' | 'finished' {
  const hasEnded = plan.days[1] < 0;
  if (plan.progress === 1 && !hasEnded) return 'finished';
  // The first store, for which people can sign in, has missions in every state.
  if (store.number === 0) return plan.days[1] < -10 ? 'finished' : (['booked', 'open', 'finished'] as const)[number % 3]!;
  const luck = dice.roll();
  if (luck < (plan.type === 'service' ? 0.5 : plan.progress)) return 'finished';
  return !hasEnded && luck < plan.progress + 0.2 ? 'booked' : 'open';
}

function missionOf(context: SeedContext, campaign: Campaign, store: Store, dice: Dice, worker: Person): EntityBase {
  const { id, today } = context;
  const { officeGroupId, signIns, stores } = organisationOf(context);
  const { plan, record } = campaign;
  const [from, until] = plan.days;
  const isRequest = record['type'] === 'service';
  const creator = isRequest ? worker : signIns.office;
  const steps = (record['workflow'] as Workflow | undefined)?.steps;
  // With a workflow, three stores out of four stay open, so that their missions stand at one of
  // the first three steps. `stateOf` is not called for them and takes no draw.
  const state = steps && store.number % 4 < 3 ? 'open' : stateOf(campaign, store, dice);
  const isFinished = state === 'finished';
  const isBooked = state === 'booked';
  // In the first store nothing is answered yet in missions that are under way, so their progress is 0: people sign in there and look.
  const hasNoDrafts = store._id === stores[0]!._id;
  // Turns a draw on the negative day scale into whole days ago. For days [-2, 5] the range is -2
  // to 0, and -1.4 becomes 2 days ago. Rounding up cannot pass the first day, and long campaigns
  // reach back 60 days at most.
  const finishedDays = Math.ceil(-dice.between(Math.max(from, -60), Math.min(until, 0)));
  const finishedDate = atStore(context, store, daysAgo(today, finishedDays, 9 + Math.floor(dice.roll() * 9), 10));
  const score = Math.round(dice.between(62, 100));
  // Below 0.67 the finished mission is accepted, from there to 0.75 it is sent back with a reason,
  // and above that nobody has judged it yet. The judgement falls 20 hours after the end, but not
  // later than today.
  const verdict = dice.roll();
  const due = isRequest ? undefined : daysFrom(today, until, 18);
  // The id depends on campaign and store number alone, which allows one mission per store;
  // `pastAuditsOf` passes a record with another id for each round to keep its missions apart. For
  // a request the roles are turned round: the worker creates it and head office owns it. Its
  // creation lies up to 20 days back instead of on the first day, which may be 200 days ago.
  return {
    _id: id('mission', record._id, store.number),
    title: record['title'],
    type: record['type'],
    descriptionRef: record._id,
    language: 'all',
    ...placeIn(context, store),
    creatorRef: creator._id,
    creatorDisplayName: nameOf(creator),
    validFrom: daysFrom(today, from, 0),
    priority: dice.pick([1, 2, 2, 3]),
    ...(due ? { duedate: due } : {}),
    ...(isRequest ? { isService: true, serviceGroups: [officeGroupId] } : {}),
    ...(isBooked || isFinished
      ? {
          status: isFinished ? 'finished' : 'booked',
          ownerRef: isRequest ? signIns.office._id : worker._id,
          ownerDisplayName: nameOf(isRequest ? signIns.office : worker),
          progress: { value: isFinished ? 100 : Math.round(dice.between(10, 80)) * (hasNoDrafts ? 0 : 1) },
        }
      : { progress: { value: 0 } }),
    ...(isBooked && due ? { bookedUntil: due } : {}),
    ...(isFinished ? { finishedDate, score: { value: score, isPercentage: true } } : {}),
    ...(isFinished && verdict < 0.75
      ? {
          validated: verdict < 0.67,
          ...verdictBy(signIns.office),
          ...(verdict < 0.67 ? {} : dice.pick(REASONS)),
          validatedDate: new Date(Math.min(finishedDate.getTime() + 20 * 3_600_000, today.getTime())),
        }
      : {}),
    ...(steps ? workflowMembers(context, steps, isFinished ? steps.length : 1 + (store.number % 3), store, worker) : {}),
    tags: [],
    _acl: { groups: { r: [store.groupId, officeGroupId], w: [] }, creator: creator._id },
    _ect: daysFrom(today, Math.max(from, isRequest ? -Math.ceil(dice.between(1, 20)) : from), 7),
  };
}
