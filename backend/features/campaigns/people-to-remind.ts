/** Whom a reminder of a campaign reaches: those who can still do something of it. */
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller } from '../../backend';
import { answerersOf } from '../missions/mission-notices';
import { inRoles, mayMove } from '../missions/mission-rights';
import { instantOf, textsIn } from '../../query/values';
import { missionsOf } from './audience';

const CLOSED = ['finished', 'archived', 'scheduled'];

export function peopleToRemind(backend: Backend, { userId }: Caller, campaigns: EntityBase[]): string[] {
  const stores = backend.database.collection('locations');
  const people = campaigns.flatMap((campaign) => {
    const missions = ofLastRound(campaign, missionsToLookAt(backend, campaign));
    // Archived stores are no longer among the others.
    const isAtWork = ({ locationRef }: EntityBase): boolean => !locationRef || stores.get(String(locationRef)) !== undefined;
    const open = missions.filter((mission) => !CLOSED.includes(String(mission.status)) && isAtWork(mission));
    return open.flatMap((mission) => {
      if (mission['ownerRef']) return [String(mission['ownerRef'])];
      const found = peopleFor(backend, mission);
      if (mission['type'] !== 'poll') return found;
      // A poll that may be answered several times is answered again in each round.
      const counts = ({ status, bookedFromRef }: EntityBase) =>
        status === 'finished' && (campaign['allowMultiple'] !== true || bookedFromRef === mission._id);
      const answered = new Set(missions.filter(counts).map(({ ownerRef }) => ownerRef));
      return found.filter((id) => !answered.has(id));
    });
  });
  return [...new Set(people)].filter((id) => id !== userId);
}

/** The open missions, and those finished ones that tell who has done his part: over the years, all of them are too many. */
function missionsToLookAt({ database }: Backend, campaign: EntityBase): EntityBase[] {
  const open = missionsOf(database, campaign, { status: { neq: 'finished' } });
  if (campaign['type'] !== 'poll' && campaign['recurrenceType'] !== 'recurring') return open;
  const rounds = ofLastRound(campaign, open).map(({ _ect }) => instantOf(_ect) ?? 0);
  const since = campaign['recurrenceType'] === 'recurring' && { _ect: { gte: new Date(Math.min(Date.now(), ...rounds)) } };
  return [...open, ...missionsOf(database, campaign, { status: 'finished', ...since })];
}

/**
 * Each round of a recurring campaign makes a mission for each place, or one poll for all. What was left undone in the rounds before is past.
 */
function ofLastRound({ recurrenceType, publishOnUsers }: EntityBase, missions: EntityBase[]): EntityBase[] {
  if (recurrenceType !== 'recurring') return missions;
  const placeOf = ({ locationRef, aisleRef, ownerRef }: EntityBase) =>
    JSON.stringify([locationRef, aisleRef, publishOnUsers === true && ownerRef]);
  const last = new Map<string, EntityBase>();
  // Answers to a poll are copies of it. They belong to its round.
  for (const mission of missions) {
    if (mission['bookedFromRef'] || mission['status'] === 'scheduled') continue;
    const other = last.get(placeOf(mission));
    if (!other || (instantOf(other._ect) ?? 0) <= (instantOf(mission._ect) ?? 0)) last.set(placeOf(mission), mission);
  }
  const ids = new Set([...last.values()].map(({ _id }) => _id));
  return missions.filter(({ _id, bookedFromRef }) => ids.has(String(bookedFromRef ?? _id)));
}

/** The people for whom a mission is that nobody has begun, or whose next step waits for somebody. */
function peopleFor(backend: Backend, mission: EntityBase): string[] {
  const { accounts, database } = backend;
  const { type, locationRef, workflowState, _acl } = mission;
  const readers = (): string[] => accounts.usersOfGroups(String(mission._tenantRef), textsIn(_acl?.groups.r));
  if (workflowState) {
    const isNext = (id: string): boolean => {
      const person = accounts.callerOfUser(id);
      return person !== undefined && mayMove(database, person, mission);
    };
    return inRoles(database, mission, readers()).filter(isNext);
  }
  if (type === 'service') return inRoles(database, mission, answerersOf(backend, mission));
  return locationRef ? peopleAt(backend, String(locationRef), mission) : inRoles(database, mission, readers());
}

/** Who does the work of a store: the people who work there, else those who travel and have the store among theirs. */
export function peopleAt({ accounts, database }: Backend, storeId: string, work: EntityBase): string[] {
  const tenantId = String(work._tenantRef);
  const own = database.collection('user').find({ locationRef: storeId }, tenantId);
  const staff = inRoles(
    database,
    work,
    own.map(({ _id }) => _id),
  );
  if (staff.length) return staff;
  const store = database.collection('locations').get(storeId);
  const groups = textsIn(store?.['group']);
  const readers = accounts.usersOfGroups(tenantId, groups.length ? groups : textsIn(store?._acl?.groups.r));
  return inRoles(database, work, readers);
}
