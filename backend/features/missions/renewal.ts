/** Missions that come again: the next one of a campaign that is always open, and a rejected one that has to be done again. */
import type { EntityBase } from '@contract/wire';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { Backend, Database } from '../../backend';
import { paused } from '../campaigns/pauses';
import { nextNumber } from '../campaigns/publication';
import { forEach } from '../../work/clocks';
import { newId, stableId } from '../../database/ids';
import { archiveName } from '../../database/names';
import { withoutFields } from '../../query/fields';
import { isObject } from '../../query/paths';
import { instantOf, textsIn } from '../../query/values';
import { withReaders } from '../../rights/readers';
import { inTurns } from '../../work/turns';
import { formOf } from './mission-form';
import { placeOf } from './mission-place';
import { hasTicks, withoutLeft } from './todo-tasks';

const PLACES = ['missions', archiveName('missions')];

const OF_ITS_OWNER = {
  status: undefined,
  ownerRef: undefined,
  ownerDisplayName: undefined,
  bookedUntil: undefined,
  isCalendar: undefined,
  sharedWith: undefined,
  sharedWithUsersRef: undefined,
  isAssigned: undefined,
  assignedByRef: undefined,
  needsRebooking: undefined,
  assigneeOwnerRef: undefined,
  assigneeOwnerDisplayName: undefined,
  partsDoneByRef: undefined,
  guestsRef: undefined,
};

/**
 * A mission on which nobody works any more. One that was published for a person stays with that person. Those with whom it was shared no
 * longer read it.
 */
export const released = (mission: EntityBase): EntityBase => {
  const { _acl, publishOnUsers, workflowState, needsRebooking, sharedWithUsersRef, partsDoneByRef, guestsRef } = mission;
  // While somebody else checks the answers, the mission is his.
  const [owner, name] = needsRebooking ? ['assigneeOwnerRef', 'assigneeOwnerDisplayName'] : ['ownerRef', 'ownerDisplayName'];
  const stays = publishOnUsers === true && !workflowState && { ownerRef: mission[owner], ownerDisplayName: mission[name] };
  const guests = textsIn(guestsRef ?? [sharedWithUsersRef, partsDoneByRef].flat());
  return { ...(_acl && guests.length ? withReaders(mission, guests, []) : mission), ...OF_ITS_OWNER, ...stays };
};

/** Whether a mission was published for somebody who has left: nobody else could go on with it. */
export function isForNobody({ database }: Backend, mission: EntityBase): boolean {
  const { ownerRef } = released(mission);
  return Boolean(ownerRef) && !database.collection('user').get(String(ownerRef));
}

/** What people add to a task when they do it. */
const DONE = ['imageData', 'userComments'];

export const OF_ITS_END = {
  _ect: undefined,
  finishedDate: undefined,
  score: undefined,
  extraScores: undefined,
  validated: undefined,
  validatedDate: undefined,
  validatedByRef: undefined,
  validatedBy: undefined,
  validatedByUser: undefined,
  rating: undefined,
  unvalidatedReason: undefined,
  unvalidatedReasonKey: undefined,
  submissionIds: undefined,
  isOwnedSinceEnd: undefined,
  progress: { value: 0 },
};

/**
 * The mission that follows a finished one: a campaign that is always open has an open mission in each of its stores, as long as it runs.
 */
export function nextOf(backend: Backend, mission: EntityBase): EntityBase[] {
  const { database } = backend;
  const form = formOf(database, mission);
  const isOver = form && (form['archived'] === true || !database.collection('missiondescriptions').get(form._id));
  // A mission that stays open when somebody books it may be sent without being booked.
  const isKept = mission['autoRenew'] === true || mission['autoRenewOnBooking'] === true;
  const comesAgain = isKept || (form && isAlwaysOpen(mission, form));
  if (!comesAgain || isOver || isForNobody(backend, mission) || isStillOpen(backend, mission)) return [];
  const undated = { duedate: undefined, scheduledByRef: undefined, originalId: undefined, originalUnvalidatedReason: undefined };
  const next = again(backend, mission, form, [...DONE, 'duedate', 'reminderdate']);
  return [
    { ...next, ...undated, republishedWithAnswers: undefined, republishCount: undefined, _id: stableId('next', mission._id) },
  ];
}

/** After a pause, opens the missions that are missing: what was finished meanwhile has no next one. For each place, the last one counts. */
export async function makeUpFor(backend: Backend, { _id, _tenantRef }: EntityBase): Promise<void> {
  const missions = backend.database.collection('missions');
  const endOf = (mission?: EntityBase): number => instantOf(mission?.['finishedDate']) ?? 0;
  const last = new Map<string, EntityBase>();
  // Those of some years are too many to be held at once.
  const note = (mission: EntityBase) => {
    const place = JSON.stringify(['locationRef', ...sameIn(mission)].map((name) => mission[name]));
    if (endOf(mission) >= endOf(last.get(place))) last.set(place, mission);
  };
  await inTurns(missions.each({ descriptionRef: _id, status: 'finished' }, _tenantRef, note));
  await forEach(backend, last.values(), async (mission) => {
    const next = nextOf(backend, mission);
    // Somebody may have deleted the mission that followed.
    const isNew = next.every((each) => !missions.latestVersion(each._id));
    if (next.length && isNew) await missions.put(next, { userId: '', operation: 'next' });
  });
}

/** Whether the mission is one of a campaign that is always open: not one that people begin by themselves, nor a to-do from an answer. */
const isAlwaysOpen = ({ type, originalMissionId }: EntityBase, form: EntityBase): boolean =>
  form['recurrenceType'] === 'permanent' &&
  form['type'] === type &&
  traitsOf({ type: type as string }).hasStores === true &&
  !form['hasWorkflow'] &&
  !originalMissionId;

const sameIn = ({ publishOnUsers }: EntityBase): string[] => [
  ...['type', 'aisleRef', 'originalMissionId'],
  ...(publishOnUsers === true ? ['ownerRef'] : []),
];

/** Whether the store still has such an open mission: a rejected one may have come back, and some stay open when they are booked. */
function isStillOpen({ database }: Backend, mission: EntityBase): boolean {
  const { _id, _tenantRef, descriptionRef, locationRef } = mission;
  const same = [...sameIn(mission), ...(mission['autoRenewOnBooking'] === true ? ['autoRenewOnBooking'] : [])];
  const open = { descriptionRef: String(descriptionRef), locationRef: String(locationRef), status: { neq: 'finished' } };
  const ofPlace = database.collection('missions').find(open, _tenantRef);
  const isAlike = (other: EntityBase) => same.every((name) => other[name] === mission[name]);
  return ofPlace.some((other) => other._id !== _id && isAlike(other));
}

/** The missions that repeat a rejected one. Those that were booked with an older version name the last round of their campaign there, too. */
const repeating = ({ _id, _acl }: EntityBase) => ({
  originalId: _id,
  republishCount: { gt: 0 },
  '_acl.creator': _acl?.creator ?? null,
});

/** Whether a mission was rejected and published again. What has become of the next one since does not matter, unless it was deleted. */
export const isRepeated = (database: Database, mission: EntityBase, places = PLACES): boolean =>
  places.some((name) => database.collection(name).latest(repeating(mission), mission._tenantRef, 1).length > 0);

/** The missions that repeat a rejected one, and that nobody has begun yet. A repeated process has the steps of the rejected one. */
export function unbegunRepeats(database: Database, mission: EntityBase): string[] {
  const stepsOf = ({ workflowHistory }: EntityBase): number => [workflowHistory ?? []].flat().length;
  const isUnbegun = (next: EntityBase): boolean => {
    const status = next['status'] === 'archived' ? next['pausedStatus'] : (next['status'] ?? 'open');
    return status === 'open' && stepsOf(next) <= stepsOf(mission) && !hasTicks(next['todo']);
  };
  const repeats = database.collection('missions').find(repeating(mission), mission._tenantRef);
  return repeats.filter(isUnbegun).map(({ _id }) => _id);
}

/**
 * The rejected mission, to be done again. A to-do stays with its owner. A mission that is rejected twice comes back once; a poll never
 * does, since it is still there. In a paused campaign the mission waits with the others.
 */
export function republished(backend: Backend, mission: EntityBase, withTheAnswers = false): EntityBase[] {
  const { database } = backend;
  const missions = database.collection('missions');
  if (mission['type'] === 'poll' || isRepeated(database, mission, ['missions']) || isForNobody(backend, mission)) return [];
  const _id = stableId('republished', mission._id);
  const { ownerRef, ownerDisplayName } = mission;
  const form = formOf(database, mission);
  const back = again(backend, mission, form, withTheAnswers ? [] : DONE);
  return [
    {
      ...(form?.['archived'] === true ? paused(back) : back),
      ...(mission['type'] === 'todo' && !mission['isOwnedSinceEnd'] && { ownerRef, ownerDisplayName }),
      // Somebody may have made another record with this id.
      _id: missions.get(_id) ? newId() : _id,
      originalId: mission._id,
      autoRenewOnBooking: undefined,
      originalUnvalidatedReason: mission['unvalidatedReason'],
      republishedWithAnswers: withTheAnswers,
      republishCount: Number(mission['republishCount'] ?? 0) + 1,
    },
  ];
}

/** The mission to be done once more. The tasks of a to-do are open again, without the fields in `left`. */
function again(backend: Backend, mission: EntityBase, form: EntityBase | undefined, left: readonly string[]): EntityBase {
  const { todo, locationRef, hasWorkflow, originalMissionId } = mission;
  const store = backend.database.collection('locations').get(String(locationRef));
  return {
    ...released(mission),
    // The store may have moved since. In a process, people may have said where it is done.
    ...(store && !hasWorkflow && placeOf(store)),
    ...OF_ITS_END,
    // Whoever gives the new mission back leaves it to others.
    bookedFromRef: undefined,
    ...(!originalMissionId && nextNumber(backend, form)),
    ...(isObject(todo) && {
      todo: withoutLeft(backend.database, { ...withoutFields(todo, left), values: openTasks(todo['values'], left) }),
    }),
  };
}

/** Opens the tasks again. One that belonged to nobody no longer belongs to whoever ticked it. */
function openTasks(tasks: unknown, left: readonly string[]): unknown {
  if (!Array.isArray(tasks)) return tasks;
  return tasks.filter(isObject).map(({ user, ...task }) => ({
    ...withoutFields(task, left),
    ...(isObject(user) && user['selfAssigned'] !== true && { user }),
    finished: { value: null },
  }));
}
