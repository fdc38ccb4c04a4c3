/** The missions of a campaign, one for each store, in every state that they can be in. */
import type { EntityBase } from '@contract/wire';
import type { SeedContext } from '../../backend';
import { fileAddress } from '../../media/addresses';
import { Dice } from '../dice';
import { drawingName, type DrawingKind } from '../drawings/drawing-names';
import { organisationOf, type Person, type Store } from '../organisation';
import { daysAgo, daysFrom } from '../times';
import type { Campaign } from './campaign-plan';
import { answerTo } from './form-fields';

interface Made {
  missions: EntityBase[];
  answers: EntityBase[];
  photos: EntityBase[];
}

const nameOf = (person: Person) => `${person.firstName} ${person.lastName}`;

export function missionsOf(context: SeedContext, campaign: Campaign): Made {
  const made: Made = { missions: [], answers: [], photos: [] };
  const { stores, people } = organisationOf(context);
  const staff = new Map<string, Person[]>();
  for (const person of people) if (person.store) staff.set(person.store._id, [...(staff.get(person.store._id) ?? []), person]);
  for (const store of stores) {
    const dice = new Dice(`${campaign.record._id}/${store._id}`);
    if (campaign.record['type'] === 'service' && dice.roll() > 0.12) continue;
    // The first two of the first store can sign in.
    const workers = staff.get(store._id)!.slice(0, store.number ? undefined : 2);
    const mission = missionOf(context, campaign, store, dice, dice.pick(workers));
    made.missions.push(mission);
    if (mission['status'] === 'finished') addAnswers(context, campaign, mission, store, dice, made);
  }
  return made;
}

function stateOf({ plan, number }: Campaign, store: Store, dice: Dice): 'open' | 'booked' | 'finished' {
  const hasEnded = plan.days[1] < 0;
  // People can sign in at the first store: they find work in every state.
  if (store.number === 0) return plan.days[1] < -10 ? 'finished' : (['booked', 'open', 'finished'] as const)[number % 3]!;
  const luck = dice.roll();
  if (luck < (plan.type === 'service' ? 0.5 : plan.progress)) return 'finished';
  return !hasEnded && luck < plan.progress + 0.2 ? 'booked' : 'open';
}

function missionOf(context: SeedContext, campaign: Campaign, store: Store, dice: Dice, worker: Person): EntityBase {
  const { id, today } = context;
  const { officeGroupId, signIns } = organisationOf(context);
  const { plan, record } = campaign;
  const [from, until] = plan.days;
  const isRequest = record['type'] === 'service';
  const creator = isRequest ? worker : signIns.office;
  const state = stateOf(campaign, store, dice);
  const isFinished = state === 'finished';
  const isBooked = state === 'booked';
  const finishedDate = daysAgo(
    today,
    Math.ceil(-dice.between(Math.max(from, -60), Math.min(until, 0))),
    9 + Math.floor(dice.roll() * 9),
    10,
  );
  const score = Math.round(dice.between(62, 100));
  const verdict = dice.roll();
  const due = isRequest ? undefined : daysFrom(today, until, 18);
  return {
    _id: id('mission', record._id, store.number),
    title: record['title'],
    type: record['type'],
    descriptionRef: record._id,
    language: 'all',
    locationRef: store._id,
    address: `${store.title} - ${store.street}, ${store.town}`,
    _geoloc: store.position,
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
          progress: { value: isFinished ? 100 : Math.round(dice.between(10, 80)) },
        }
      : { progress: { value: 0 } }),
    ...(isBooked && due ? { bookedUntil: due } : {}),
    ...(isFinished ? { finishedDate, score: { value: score } } : {}),
    ...(isFinished && verdict < 0.75
      ? {
          validated: verdict < 0.67,
          validatedByRef: signIns.office._id,
          validatedDate: new Date(Math.min(finishedDate.getTime() + 20 * 3_600_000, today.getTime())),
        }
      : {}),
    tags: [],
    _acl: { groups: { r: [store.groupId, officeGroupId], w: [] }, creator: creator._id },
    _ect: daysFrom(today, Math.max(from, isRequest ? -Math.ceil(dice.between(1, 20)) : from), 7),
  };
}

/** Missing while nobody has checked the mission. */
const verdictOf = ({ validated }: EntityBase) => (validated === undefined ? {} : { validated });

function addAnswers(context: SeedContext, campaign: Campaign, mission: EntityBase, store: Store, dice: Dice, made: Made): void {
  const { tenant, id } = context;
  const record: EntityBase = {
    _id: id('answers', mission._id),
    missionRef: mission._id,
    missiondescriptionRef: campaign.record._id,
    locationRef: store._id,
    address: mission['address'],
    userRef: mission['ownerRef'],
    ...verdictOf(mission),
    _geolocSave: store.position,
    _acl: mission._acl!,
    _ect: mission['finishedDate'] as Date,
  };
  made.answers.push(record);
  const colour = String(campaign.record['color']).slice(1);
  for (const field of campaign.fields) {
    let pictures = 0;
    const picture = (kind: DrawingKind) =>
      fileAddress(
        tenant._id,
        `${drawingName(kind, colour, `s${store.number}p${pictures++}${field.name.slice(-3).replace('_', '')}`)}.jpg`,
      );
    const value = answerTo(field, dice, picture);
    if (value === undefined) continue;
    record[field.name] = { value, fieldType: field.type };
    if (field.type === 'multiphotos')
      made.photos.push(...photoRows(context, record, field.name, field.title, value as string[], mission));
  }
}

function photoRows(
  { id }: SeedContext,
  answers: EntityBase,
  name: string,
  title: string,
  urls: string[],
  mission: EntityBase,
): EntityBase[] {
  return urls.map((value, multiIndex) => ({
    _id: id('photo', answers._id, name, multiIndex),
    value,
    name,
    title,
    multiIndex,
    isMulti: true,
    mediaType: 'photo',
    missionRef: mission._id,
    missiondataRef: answers._id,
    missiondescriptionRef: mission['descriptionRef'],
    locationRef: mission['locationRef'],
    address: mission['address'],
    userRef: mission['ownerRef'],
    userDisplayname: mission['ownerDisplayName'],
    ...verdictOf(mission),
    tags: [],
    flagged: false,
    _acl: mission._acl!,
    _ect: mission['finishedDate'] as Date,
  }));
}
