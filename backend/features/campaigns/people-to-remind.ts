/** Whom a reminder of a campaign reaches: those who can still do something of it. */
import type { EntityBase } from '@contract/wire';
import type { Workflow } from '@models/form-definition/definition';
import type { Backend, Caller, Database } from '../../backend';
import { findForm } from '../missions/mission-form';
import { answerersOf, isHisTurn } from '../missions/mission-notices';
import { inRoles } from '../missions/mission-rights';
import { instantOf, textsIn, without } from '../../query/values';
import { forEach } from '../../work/clocks';
import { missionsOf } from './audience';

const CLOSED = ['finished', 'archived', 'scheduled'];

export async function peopleToRemind(backend: Backend, { userId }: Caller, campaigns: EntityBase[]): Promise<string[]> {
  const stores = backend.database.collection('locations');
  const people = new Set<string>();
  for (const campaign of campaigns) {
    const missions = ofLastRound(campaign, await missionsToLookAt(backend, campaign));
    // A poll that may be answered several times is answered again in each round.
    const counts = ({ status, bookedFromRef }: EntityBase, { _id }: EntityBase) =>
      status === 'finished' && (campaign['allowMultiple'] !== true || bookedFromRef === _id);
    // Rests for others, as a campaign may be in thousands of stores.
    await forEach(backend, missions, async (mission) => {
      const { status, locationRef, ownerRef, type, serviceGroups } = mission;
      // Archived stores are no longer among the others. Only what they have asked of people elsewhere goes on.
      const isOver = Boolean(locationRef) && !textsIn(serviceGroups).length && !stores.get(String(locationRef));
      if (CLOSED.includes(String(status)) || isOver) return;
      if (mission['autoRenewOnBooking'] === true && (await isDoneAsCopy(backend, mission))) return;
      const found = ownerRef ? [String(ownerRef)] : peopleFor(backend, mission);
      const isPoll = type === 'poll' && !ownerRef;
      const answered = new Set(
        isPoll ? missions.filter((other) => counts(other, mission)).map((other) => other['ownerRef']) : [],
      );
      for (const id of found) if (!answered.has(id)) people.add(id);
    });
  }
  people.delete(userId);
  return [...people];
}

/** The open missions, and those finished ones that tell who has done his part: over the years, all of them are too many. */
async function missionsToLookAt({ database }: Backend, campaign: EntityBase): Promise<EntityBase[]> {
  const open = await missionsOf(database, campaign, { status: { neq: 'finished' } });
  if (campaign['type'] !== 'poll' && campaign['recurrenceType'] !== 'recurring') return open;
  const begun = ofLastRound(campaign, open).reduce((first, { _ect }) => Math.min(first, instantOf(_ect) ?? 0), Date.now());
  const since = campaign['recurrenceType'] === 'recurring' && { _ect: { gte: new Date(begun) } };
  return [...open, ...(await missionsOf(database, campaign, { status: 'finished', ...since }))];
}

/** A mission that stays open when somebody takes it is done as his copy. */
async function isDoneAsCopy(
  { database }: Backend,
  { _id, _tenantRef, descriptionRef, locationRef }: EntityBase,
): Promise<boolean> {
  const place = { descriptionRef: String(descriptionRef), ...(locationRef ? { locationRef: String(locationRef) } : {}) };
  const copies = { ...place, status: 'finished', bookedFromRef: _id };
  return (await database.collection('missions').readLatest(copies, _tenantRef, 1)).length > 0;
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
  const { type, locationRef, hasWorkflow, workflowState, _acl } = mission;
  const readers = (others: readonly string[] = []): string[] =>
    accounts.usersOfGroups(String(mission._tenantRef), without(textsIn(_acl?.groups.r), others));
  if (workflowState) return readers().filter((id) => isHisTurn(backend, mission, id));
  if (type === 'service') return inRoles(database, mission, answerersOf(backend, mission));
  if (!locationRef) return inRoles(database, withBeginners(database, mission), readers());
  // The first step may also be for people from outside the store.
  const ofStore = textsIn(database.collection('locations').get(String(locationRef))?._acl?.groups.r);
  const guests = hasWorkflow === true ? inRoles(database, withBeginners(database, mission), readers(ofStore)) : [];
  return [...peopleAt(backend, String(locationRef), mission), ...guests];
}

/** The work with the roles of those who can begin it: where it has steps, the first one names them. */
export function withBeginners(database: Database, work: EntityBase): EntityBase {
  const form = findForm(database, work['descriptionRef']) ?? work;
  const [first] = (work['hasWorkflow'] === true && (form['workflow'] as Partial<Workflow> | undefined)?.steps) || [];
  return first ? { ...work, roles: first.roles } : work;
}

/** Who does the work of a store: the people who work there, else those who travel and have the store among theirs. */
export function peopleAt({ accounts, database }: Backend, storeId: string, given: EntityBase): string[] {
  const tenantId = String(given._tenantRef);
  const work = withBeginners(database, given);
  const own = database.collection('user').find({ locationRef: storeId }, tenantId);
  const staff = inRoles(
    database,
    work,
    own.map(({ _id }) => _id),
  );
  if (staff.length) return staff;
  const stores = database.collection('locations');
  const store = stores.get(storeId);
  const groups = textsIn(store?.['group']);
  // Stores also name groups that see all of them, such as head office. Work that is for no role is for those who see this store alone.
  const ofStore = textsIn(work['roles']).length ? [] : groups.filter((id) => stores.holding('group', [id]).length === 1);
  const meant = [ofStore, groups].find(({ length }) => length) ?? textsIn(store?._acl?.groups.r);
  return inRoles(database, work, accounts.usersOfGroups(tenantId, meant));
}
