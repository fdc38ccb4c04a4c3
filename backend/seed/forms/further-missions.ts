/** Missions beside those of campaigns: to-dos and visits, and missions that are assigned, shared or to be done again. */
import type { EntityBase } from '@contract/wire';
import type { SeedContext } from '../../backend';
import { Dice } from '../dice';
import { placeIn } from '../locations';
import { organisationOf, type Person } from '../organisation';
import { atStore, daysAgo, daysFrom } from '../times';
import { campaignPlansOf } from './campaigns';
import { personOf } from './form-fields';

/**
 * An upper limit: with fewer stores there are only as many to-dos as stores.
 */
const TODOS = 40;
const VISITS = 120;
const REPUBLISHED = 8;
/** In the store of the people who can sign in, this campaign is under way. */
const SHARED_CAMPAIGN = 3;

// prettier-ignore
const TASKS: Record<string, string[]> = {
  'After the window check': ['Clean the glass from outside', 'Move the garland to the left', 'Replace the lamp', 'Send a new photo'],
  'Before the inspection': ['Check the first-aid box', 'Clear the emergency exit', 'Sign the cleaning plan', 'Test the emergency light', 'File last month’s readings', 'Tell the team'],
  'Shelf labels': ['Print the missing labels', 'Put them up'],
  'New colleague': ['Order a name badge', 'Show the back door', 'Plan the first week'],
};
const NOTES = [
  'Good team spirit. The stock room needs a plan.',
  'The window brings people in; the table behind it is half empty.',
  'Talked about the holidays. Two people are missing in the week of the sale.',
  'All points of the last visit are done.',
];
/**
 * Repeated entries weigh the pick: with even chances, three visits in five are regular ones.
 */
const VISIT_TYPES = ['VISITREGULAR', 'VISITREGULAR', 'VISITREGULAR', 'VISITOPENING', 'VISITTRAINING'];

const nameOf = (person: Person) => `${person.firstName} ${person.lastName}`;

export function todosOf(context: SeedContext): EntityBase[] {
  const { id, today } = context;
  const { stores, people, signIns, officeGroupId } = organisationOf(context);
  const dice = new Dice(`${context.tenant.domain}/todos`);
  const titles = Object.keys(TASKS);
  // Numbers 0 and 1 of each eight belong to the people who can sign in, the rest to the store with
  // the same number. Forty to-dos thus give ten to the first store, five for each of the two. All
  // share one Dice, so an additional roll shifts the values that follow it.
  return Array.from({ length: Math.min(TODOS, stores.length) }, (_, number) => {
    // The people who can sign in have some missions of each kind.
    const isOwn = number % 8 < 2;
    const store = isOwn ? stores[0]! : stores[number]!;
    // Stores are compared as objects, not by id, so both lists must come from the same
    // organisation. A store without people would leave no owner, and building the to-do would
    // fail.
    const owner = isOwn ? (number % 8 ? signIns.store : signIns.seller) : people.find((person) => person.store === store)!;
    const title = titles[number % titles.length]!;
    const tasks = TASKS[title]!;
    // There are four titles, and they rotate in step with this test: index 3, 'New colleague', is
    // the one that is finished. Adding a title breaks that pairing.
    const isFinished = number % 4 === 3;
    // Rolls below 1 keep an open to-do short of its last task: 0.5 of six tasks makes 3 done, and
    // 0.99 makes 5.
    const done = isFinished ? tasks.length : Math.floor(dice.roll() * tasks.length);
    // Open to-dos may be up to two days overdue, finished ones were due up to twelve days ago.
    const duedate = daysFrom(today, Math.round(dice.between(isFinished ? -12 : -2, 9)), 18);
    const finishedDate = daysAgo(today, 1 + Math.floor(dice.roll() * 14), 16, 5);
    // Tasks are ticked from the top, so the first ones are done and the rest carry nulls. An open
    // to-do can have ticked tasks with a date, too.
    const values = tasks.map((text, at) => ({
      text: { value: text },
      user: { value: personOf(owner) },
      ...(at === 0 ? { hasphoto: { value: true } } : {}),
      finished: at < done ? { value: true, date: finishedDate } : { value: null, date: null },
    }));
    const creator = signIns.region;
    // An open to-do has no status at all instead of an empty one. Progress is rounded down: one
    // task of three gives 33, and 100 needs all of them.
    return {
      _id: id('todo', number),
      title,
      type: 'todo',
      language: 'all',
      ...placeIn(context, store),
      ownerRef: owner._id,
      ownerDisplayName: nameOf(owner),
      creatorRef: creator._id,
      creatorDisplayName: nameOf(creator),
      ...(isFinished ? { status: 'finished', finishedDate } : {}),
      progress: { value: Math.floor((100 * done) / tasks.length) },
      duedate,
      bookedUntil: duedate,
      isCalendar: true,
      todo: { title, user: personOf(owner), duedate, priority: dice.pick([1, 2, 3]), values },
      tags: [],
      _ect: daysFrom(today, -16, 9),
      _acl: { groups: { r: [store.groupId, officeGroupId, owner._id, creator._id], w: [] }, creator: creator._id },
    };
  });
}

export function visitsOf(context: SeedContext): EntityBase[] {
  const { id, today } = context;
  const { stores, people, signIns, officeGroupId } = organisationOf(context);
  const dice = new Dice(`${context.tenant.domain}/visits`);
  return Array.from({ length: VISITS }, (_, number) => {
    const store = stores[number % stores.length]!;
    // The first region lead found for the store's region makes the visit; a region without one
    // falls to the lead who can sign in.
    const visitor = people.find(({ job, region }) => job === 'region' && region === store.region) ?? signIns.region;
    // Spreads the visits evenly, newest first: number 0 is today, number 60 is 44 days ago and
    // number 119 is 87 days ago. The hour runs from 9 to 15.
    const finishedDate = atStore(context, store, daysAgo(today, Math.floor((number * 88) / VISITS), 9 + (number % 7), 0));
    // The thirteen newest visits, up to eight days old, still wait for a verdict.
    const isJudged = number > 12;
    return {
      _id: id('visit', number),
      type: 'visit',
      status: 'finished',
      progress: { value: 100 },
      ...placeIn(context, store),
      ownerRef: visitor._id,
      ownerDisplayName: nameOf(visitor),
      creatorRef: visitor._id,
      finishedDate,
      startTime: finishedDate,
      endTime: new Date(finishedDate.getTime() + 3_600_000 * (1 + (number % 3))),
      visitType: dice.pick(VISIT_TYPES),
      visitDescription: dice.pick(NOTES),
      tags: [],
      _ect: finishedDate,
      ...(isJudged ? { validated: true, ...verdictBy(signIns.office), validatedDate: finishedDate } : {}),
      _acl: { groups: { r: [store.groupId, officeGroupId, visitor._id], w: [] }, creator: visitor._id },
    };
  });
}

/** Some missions that were sent back are open again, and some others are shared by several people. */
export function returnedAndShared(context: SeedContext, missions: EntityBase[]): EntityBase[] {
  // Existing missions are changed in place, while the new ones are only returned, so the caller
  // has to add them to its own list.
  const { id, today } = context;
  const { signIns } = organisationOf(context);
  const office = signIns.office;
  const ownStore = organisationOf(context).stores[0]!._id;
  // Taken from one campaign only, so that all others stay as they were planned.
  const chosen = id('campaign', 5);
  const plain = missions.filter(({ type, descriptionRef }) => type === 'mission' && descriptionRef === chosen);

  // A mission without a status has not been taken by anybody. Those of the first store are left
  // out, and the three chosen go to the seller, the store and the seller again.
  const open = plain.filter(({ status, locationRef }) => !status && locationRef !== ownStore).slice(0, 3);
  for (const [number, mission] of open.entries()) {
    const owner = number % 2 ? signIns.store : signIns.seller;
    Object.assign(mission, {
      status: 'booked',
      isAssigned: true,
      assignedByRef: signIns.region._id,
      progress: { value: 0 },
      ownerRef: owner._id,
      ownerDisplayName: nameOf(owner),
    });
  }
  // The same number picks the plan here and makes the campaign id below, so both must follow the
  // order of the plans. Only the last page is shared.
  const title = Object.keys(campaignPlansOf(context)[SHARED_CAMPAIGN]!.pages).at(-1);
  const shared = missions.filter(({ descriptionRef }) => descriptionRef === id('campaign', SHARED_CAMPAIGN));
  const booked = shared.filter(({ status, locationRef }) => status === 'booked' && locationRef === ownStore);
  for (const mission of booked) {
    // The partner is the other one of the two, so nobody shares a mission with themselves.
    const partner = mission['ownerRef'] === signIns.seller._id ? signIns.store : signIns.seller;
    const sharedWith = [[personOf(partner), [{ _id: title, name: title, title }]]];
    Object.assign(mission, { priority: 1, hasBeenShared: true, sharedWithUsersRef: [partner._id], sharedWith });
  }
  // Compared with false strictly, because a mission that nobody has judged has no value here and
  // must not be sent out again.
  return plain
    .filter(({ validated }) => validated === false)
    .slice(0, REPUBLISHED)
    .map((mission) => {
      const { finishedDate: _, score: __, extraScores: ___, validated: ____, ...open } = mission;
      // Drops whatever tells of the first round, by the start of its name: ownerRef goes, and so
      // do ownerDisplayName and validatedByRef. The reason for the refusal goes as well, which is
      // why it is read from the old mission below.
      const fresh = Object.entries(open).filter(([name]) => !/^(status|owner|validated|unvalidated|booked)/.test(name));
      return {
        ...(Object.fromEntries(fresh) as EntityBase),
        _id: id('again', mission._id),
        originalId: mission._id,
        originalUnvalidatedReason: mission['unvalidatedReason'],
        republishCount: 1,
        republishedWithAnswers: true,
        progress: { value: 0 },
        _ect: daysFrom(today, -1, 17),
        creatorRef: office._id,
      };
    });
}

/**
 * Says who judged, but neither the result nor the time; callers set validated and validatedDate
 * themselves.
 */
export const verdictBy = (judge: Person) => ({
  validatedByRef: judge._id,
  validatedBy: nameOf(judge),
  validatedByUser: { _id: judge._id, firstName: judge.firstName, lastName: judge.lastName, imageData: judge.imageData },
});
