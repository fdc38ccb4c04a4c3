/** Requests from processes, one for every step at which they can stand. */
import type { EntityBase } from '@contract/wire';
import type { Workflow } from '@models/form-definition/definition';
import { moveWorkflow, startWorkflow, type WorkflowActor, type WorkflowMove } from '@models/form-definition/workflow-moves';
import { stepFor, type WorkflowHistoryEntry, type WorkflowMission } from '@models/form-definition/workflow-place';
import type { SeedContext } from '../../backend';
import { Dice } from '../dice';
import { placeIn } from '../locations';
import { leadersOf, organisationOf, type Person } from '../organisation';
import { daysAgo } from '../times';
import { addAnswers, type Made } from './answer-records';
import type { Campaign } from './campaign-plan';
import { personOf } from './form-fields';
import { verdict } from './processes';

/**
 * The first eight requests go through each course once in the first store. The others, 8 to 24,
 * each take the store with their own number, so there must be at least 25 stores, and those must
 * have a seller.
 */
const REQUESTS = 25;
/** How many requests come from the first store, so that the people who can sign in find work at every step. */
const OF_FIRST_STORE = 8;
/** Who has done what since the request was made. */
const COURSES: [who: 'manager' | 'region' | 'office' | 'starter', type?: WorkflowMove['type']][][] = [
  [],
  [['manager']],
  [['manager', 'sendback']],
  [['manager'], ['region']],
  [['manager'], ['region'], ['office']],
  [['manager'], ['region'], ['office'], ['starter']],
  [['manager', 'reject']],
  [],
];

export function requestsOf(context: SeedContext, campaign: Campaign): Made {
  const { id, today } = context;
  const { stores, people, managers, signIns, officeGroupId } = organisationOf(context);
  const made: Made = { missions: [], answers: [], photos: [] };
  const { _id: descriptionRef, title } = campaign.record;
  const { steps } = campaign.record['workflow'] as Workflow;
  for (let number = 0; number < REQUESTS; number++) {
    const store = stores[number < OF_FIRST_STORE ? 0 : number]!;
    const starter =
      number < OF_FIRST_STORE ? signIns.seller : people.find((person) => person.store === store && person.job === 'seller')!;
    const region = people.find(({ job, region: own }) => job === 'region' && own === store.region) ?? signIns.region;
    const workers = { starter, manager: managers.get(store._id)!, region, office: signIns.office };
    const actorOf = (person: Person): WorkflowActor => ({
      userId: person._id,
      groups: [person._id, id('role', person.job)],
      managerGroups: leadersOf(context, person),
      user: personOf(person),
      displayName: `${person.firstName} ${person.lastName}`,
    });
    const dice = new Dice(`${descriptionRef}/${number}`);
    // Gives ages from 2 to 20 days in a scattered order: request 3 is 17 days old, request 4 only
    // 3.
    const age = 2 + ((number * 5) % 19);
    const raised = {
      _id: id('request', descriptionRef, number),
      title,
      type: 'service',
      descriptionRef,
      hasWorkflow: true,
      language: 'all',
      creatorRef: starter._id,
      creatorDisplayName: `${starter.firstName} ${starter.lastName}`,
      progress: { value: 0 },
      tags: [],
      ...placeIn(context, store),
      _acl: { groups: { r: [officeGroupId, starter._id], w: [] }, creator: starter._id },
      _ect: daysAgo(today, age, 10),
    };
    const course = COURSES[number % COURSES.length]!;
    const isRefused = course.some(([, type]) => type === 'reject');
    // The moves are played with a yes, even for a request that will be refused, because another
    // answer meets the condition that ends the event process early. The refusal is written into
    // the stored answers afterwards.
    const answers = { [verdict.name]: { value: 'Yes' } };
    let mission = startWorkflow(raised as WorkflowMission, steps, answers, actorOf(starter));
    // An entry without a type is a plain submit. The courses fit the longer process, so the loop
    // stops as soon as a request is finished.
    for (const [who, type = 'submit'] of course) {
      if (mission.status === 'finished') break;
      const actor = actorOf(workers[who]);
      const comments = type === 'submit' ? null : 'On that day we count the stock. What about the week after?';
      // Each move returns the mission for the next one, and `stepFor` has to look at that latest
      // state. In the parallel step it finds the part that belongs to this actor, so region and
      // head office each complete their own.
      mission = moveWorkflow(mission, steps, answers, { type, comments, partId: stepFor(mission, steps, actor)?._id }, actor);
    }
    // One day passes with each step until today is reached: at an age of 3 the steps fall 3, 2, 1,
    // 0 and 0 days ago. The hour rises too, which keeps the order when two steps share a day.
    const record = dated(mission as EntityBase, (step) => daysAgo(today, Math.max(0, age - step), 11 + step, 10));
    delete record['owner'];
    made.missions.push(record);
    addAnswers(campaign, record, made, { context, dice, store, worker: starter });
    // This must directly follow `addAnswers`, as the last record is taken to be that of this
    // request. Both changes below reach `made`, because it holds the same objects. Days off have
    // neither question, so their title and answers stay as they are.
    const given = made.answers.at(-1)!;
    if (isRefused && given[verdict.name]) given[verdict.name] = { value: 'No', fieldType: verdict.type };
    const plan = (given['missiontitle'] as { value?: string } | undefined)?.value;
    if (plan) record['title'] = `${String(title)} - ${plan}`;
  }
  return made;
}

/** Moves get the current time, so those of the demo are dated back to the days before. */
function dated(mission: EntityBase, dateOf: (step: number) => Date): EntityBase {
  const { history: branches = [] } = (mission['workflowState'] ?? {}) as { history?: WorkflowHistoryEntry[][] };
  // The step number is the position in this joined list, so entries of parallel branches are dated
  // after those of the main history. Parts nested in an entry take its date.
  const entries = [...((mission['workflowHistory'] ?? []) as WorkflowHistoryEntry[]), ...branches.flat()];
  for (const [step, entry] of entries.entries()) {
    entry.date = dateOf(step);
    for (const part of entry.history?.flat() ?? []) part.date = entry.date;
  }
  if (mission['finishedDate']) mission['finishedDate'] = entries.at(-1)?.date;
  return mission;
}
