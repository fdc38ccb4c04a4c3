/**
 * When people leave, or get another role or other groups, the steps of processes that wait for them pass to the others whom the step names,
 * also to those whom a change of the form names later. Where there is nobody, they pass to administrators.
 */
import { isDeepStrictEqual } from 'node:util';
import type { EntityBase, Where } from '@contract/wire';
import type { Workflow, WorkflowStep } from '@models/form-definition/definition';
import {
  branchPlaces,
  isForRole,
  openParts,
  type WorkflowMission,
  type WorkflowPlace,
} from '@models/form-definition/workflow-place';
import { managersOf } from '../../accounts/managers';
import type { Backend, BackendModule, Database } from '../../backend';
import { forEach } from '../../work/clocks';
import { archiveName } from '../../database/names';
import { textsIn, without } from '../../query/values';
import { changeEach } from '../../records/change-each';
import { rest } from '../../work/turns';
import { paused, resumeAlone } from '../campaigns/pauses';
import { findForm } from './mission-form';
import { sayTurn } from './mission-notices';
import { plannedVisits } from './mission-place';
import { released } from './renewal';
import { withoutLeft } from './todo-tasks';

type MovingMission = WorkflowMission & EntityBase;

const ADMINISTRATORS = ['admin', 'clientadmin'];
const UNDER_WAY = { status: { neq: 'finished' } };
const SYSTEM = { userId: '', operation: 'inherit' };

export const heirsModule: BackendModule = {
  name: 'heirs',
  start(backend) {
    const { database } = backend;
    const missions = database.collection('missions');
    // A mission may have been sent back to somebody who left long ago. The missions of a copied company call nobody.
    database.onChange('missions', ({ after, by }) =>
      after?.['workflowState'] && by.operation !== 'copyTenant' ? passToHeirs(backend, after._id) : undefined,
    );
    const passAll = async (where: Where, tenantId: string): Promise<void> => {
      const found: Found = new Map();
      for await (const some of missions.parts({ ...where, hasWorkflow: true, ...UNDER_WAY }, tenantId))
        await forEach(backend, some, ({ _id }) => passToHeirs(backend, _id, found));
    };
    // The changed form may name other people for a step.
    database.onChange('missiondescriptions', async ({ before, after }) => {
      if (!before || !after || isDeepStrictEqual(before['workflow'], after['workflow'])) return;
      await passAll({ descriptionRef: after._id }, String(after._tenantRef));
    });
    database.onChange('user', async ({ before, after }) => {
      if (before || !after) return;
      const resting = { ownerRef: after._id, ...plannedVisits(), isPausedAlone: true };
      for await (const visits of missions.parts(resting, after._tenantRef)) await resumeAlone(backend, '', visits);
    });
    /** The companies in which people have just moved, with those who have left: of many at once, heirs are looked for together. */
    const moving = new Map<string, Set<string>>();
    database.onChange('user', async ({ before, after }) => {
      if (!before || (after && !hasMoved(before, after))) return;
      const tenantId = String(before._tenantRef);
      const left = moving.get(tenantId) ?? new Set<string>();
      if (!after) left.add(before._id);
      if (moving.has(tenantId)) return;
      moving.set(tenantId, left);
      await rest();
      moving.delete(tenantId);
      await passAll({}, tenantId);
      await forEach(backend, left, (id) => letGo(database, id, tenantId));
      if (left.size) await letOthersDo(database, [...left], tenantId);
      if (left.size) await letGoOfCards(database, [...left], tenantId);
      if (left.size) await returnTasks(database, [...left], tenantId);
    });
  },
};

/** Whether somebody has another role, or is no longer in a group: these name people for steps. */
const hasMoved = (before: EntityBase, after: EntityBase): boolean =>
  before['role'] !== after['role'] || without(textsIn(before._acl?.groups.r), textsIn(after._acl?.groups.r)).length > 0;

/**
 * Missions that the person has begun are open to the others in the store again, and so are to-dos that others have given him. What was for this
 * person alone goes into the archive. Visits that are planned rest until he is back: later they would count as made. Work that waited for this
 * person's check goes back to whoever did it, and needs no check any more.
 */
async function letGo(database: Database, _id: string, tenantId: string): Promise<void> {
  const missions = database.collection('missions');
  const where = { ownerRef: _id, type: { inq: ['mission', 'poll', 'service', 'todo'] }, ...UNDER_WAY };
  const isPersonal = ({ publishOnUsers, bookedFromRef }: EntityBase) => publishOnUsers === true || Boolean(bookedFromRef);
  const isLeft = (mission?: EntityBase) =>
    mission?.['ownerRef'] === _id && mission['status'] !== 'finished' && mission['hasWorkflow'] !== true;
  const personal: string[] = [];
  await changeEach(missions, missions.parts(where, tenantId), SYSTEM, (mission) => {
    const { type, status, pausedStatus } = mission;
    // A to-do that he has written for himself stays his.
    const isOwn = type === 'todo' && (mission['creatorRef'] ?? mission._acl?.creator) === _id;
    if (!isLeft(mission) || isOwn) return undefined;
    const maker = mission['needsRebooking'] === true && database.collection('user').get(String(mission['assigneeOwnerRef']));
    if (maker) {
      const its = { ownerRef: maker._id, ownerDisplayName: mission['assigneeOwnerDisplayName'] };
      return { ...mission, ...its, needsRebooking: undefined, assigneeOwnerRef: undefined, assigneeOwnerDisplayName: undefined };
    }
    if (isPersonal(mission)) return void personal.push(mission._id);
    // Paused missions stay paused, and are open to all when they go on.
    const isPaused = status === 'archived' && Boolean(pausedStatus);
    // To-dos belong to their owner without being booked.
    if (type !== 'todo' && (isPaused ? pausedStatus : status) !== 'booked') return undefined;
    return { ...released(mission), ...(isPaused && { status, pausedStatus: 'open' }) };
  });
  const left = personal.filter((id) => isLeft(missions.get(id)));
  await database.move(left, 'missions', archiveName('missions'), SYSTEM);
  const planned = missions.parts({ ownerRef: _id, ...plannedVisits() }, tenantId);
  await changeEach(missions, planned, SYSTEM, (visit) =>
    visit['isStoreClosed'] === true ? { ...visit, isPausedAlone: true } : paused(visit, true),
  );
}

/** Others may plan what these people have planned, and do the tasks that they were given. */
async function letOthersDo(database: Database, left: string[], tenantId: string): Promise<void> {
  const missions = database.collection('missions');
  const tasks = { type: 'todo', 'todo.values.user.value._id': { inq: left } };
  const where = { or: [{ scheduledByRef: { inq: left } }, tasks], ...UNDER_WAY };
  await changeEach(missions, missions.parts(where, tenantId), SYSTEM, (mission) => {
    if (mission['status'] === 'finished') return undefined;
    const scheduledByRef = left.includes(String(mission['scheduledByRef'])) ? undefined : mission['scheduledByRef'];
    return { ...mission, scheduledByRef, todo: withoutLeft(database, mission['todo']) };
  });
}

/** The others on their boards see which cards are nobody's now. A card names its person in its answers, too. */
async function letGoOfCards(database: Database, left: string[], tenantId: string): Promise<void> {
  const [missions, answers] = [database.collection('missions'), database.collection('missiondatas')];
  const cards: string[] = [];
  const where = { ownerRef: { inq: left }, type: 'kanban', ...UNDER_WAY };
  await changeEach(missions, missions.parts(where, tenantId), SYSTEM, (card) => {
    if (card['status'] === 'finished' || !left.includes(String(card['ownerRef']))) return undefined;
    cards.push(card._id);
    return { ...card, ownerRef: undefined, ownerDisplayName: undefined };
  });
  const theirs = answers.parts({ missionRef: { inq: cards } }, tenantId);
  await changeEach(answers, theirs, SYSTEM, (its) => ({ ...its, userRef: undefined }));
}

/** A task in a list of the team that nobody else was to do is also for whoever has given it. */
async function returnTasks(database: Database, left: string[], tenantId: string): Promise<void> {
  const [memos, people] = [database.collection('memos'), database.collection('user')];
  await changeEach(memos, memos.parts({ usersRef: { inq: left }, done: { neq: true } }, tenantId), SYSTEM, (memo) => {
    const usersRef = textsIn(memo['usersRef']);
    const giver = people.get(String(memo['creatorRef'] ?? memo._acl?.creator));
    const isLeft = memo['done'] !== true && !usersRef.some((id) => people.get(id));
    return isLeft && giver ? { ...memo, usersRef: [...usersRef, giver._id] } : undefined;
  });
}

/** The people whom steps name. Many missions wait at the same steps. */
type Found = Map<string, string[]>;

async function passToHeirs(backend: Backend, id: string, found: Found = new Map()): Promise<void> {
  const mission = backend.database.collection('missions').get(id) as MovingMission | undefined;
  const passed = mission?.workflowState && mission.status !== 'finished' && inherited(backend, mission, found);
  if (!passed) return;
  await backend.database.collection('missions').put([passed.mission as EntityBase], SYSTEM);
  await sayTurn(backend, {}, mission, passed.heirs);
}

/** The mission with the people to whom it passes; nothing when those whom it has can go on with it. */
function inherited(
  backend: Backend,
  mission: MovingMission,
  found: Found,
): { mission: MovingMission; heirs: string[] } | undefined {
  const { database } = backend;
  const isLeft = Boolean(mission.ownerRef) && !database.collection('user').get(String(mission.ownerRef));
  if (mission.ownerRef && !isLeft) return undefined;
  const form = findForm(database, mission['descriptionRef']);
  const { steps = [] } = (form?.['workflow'] ?? {}) as Partial<Workflow>;
  const state = mission.workflowState!;
  const step = steps.find(({ _id }) => _id === state.stepId);
  if (!step) return undefined;

  const { groups, creator = null } = mission._acl ?? {};
  const readers = new Set(groups?.r);
  const heirs = new Set<string>();
  const peopleOf = (ids: readonly string[], roles?: readonly string[]): string[] => {
    const key = JSON.stringify([ids, roles]);
    const people =
      found.get(key) ??
      backend.accounts
        .usersOfGroups(String(mission._tenantRef), ids)
        .filter((id) => isForRole(roles, database.collection('user').get(id)?.['role'] as string | undefined));
    found.set(key, people);
    return people;
  };
  /** The whole company may ask for something. What somebody has asked for in a store concerns his colleagues there. */
  const colleaguesIn = (ids: string[], { roles }: WorkflowStep): string[] => {
    const { locationRef } = mission;
    const isThere = (id: string): boolean => database.collection('user').get(id)?.['locationRef'] === locationRef;
    const colleagues = locationRef ? peopleOf(ids, roles).filter(isThere) : [];
    return colleagues.length ? colleagues : ids;
  };
  /** The managers that whoever did the step before has today, or the store where he has left, too. */
  const managersNow = (): string[] => {
    const { workflowHistory = [], _tenantRef, locationRef } = mission;
    const since = workflowHistory.findIndex(({ stepId }) => stepId === step._id);
    const before = workflowHistory.at(since > 0 ? since - 1 : -1)?.userRef;
    return managersOf(database, database.collection('user').get(String(before)) ?? { _id: '', _tenantRef, locationRef });
  };
  const pass = <Place extends WorkflowPlace>(place: Place, part: WorkflowStep): Place => {
    const named = namedIn(mission, place, part);
    const roles = place.isInherited ? undefined : part.roles;
    const isNobodys = !peopleOf(named, roles).length;
    const managers = isNobodys && part.assignedToManager ? managersNow() : [];
    const userRefs = managers.length ? managers : isNobodys ? peopleOf(ADMINISTRATORS) : [];
    const isNew = (id: string): boolean => isLeft || !readers.has(id);
    const unknown = named.filter(isNew);
    const fresh = part.type === 'start' ? colleaguesIn(unknown, part).filter(isNew) : unknown;
    for (const id of isNobodys ? userRefs : peopleOf(fresh, roles)) heirs.add(id);
    for (const id of [...fresh, ...userRefs]) readers.add(id);
    return isNobodys ? { ...place, userRefs, isInherited: true } : place;
  };
  const parts = openParts(step, state);
  const workflowState = parts.length
    ? { ...state, states: branchPlaces(step, state).map((place, at) => (parts[at] ? pass(place, parts[at]) : place)) }
    : pass({ ...state, state: 'available' as const }, step);
  if (!isLeft && !heirs.size) return undefined;
  const _acl = { groups: { r: [...readers], w: groups?.w ?? [] }, creator };
  const isPaused = mission.status === 'archived';
  const status = isPaused ? { pausedStatus: 'open' } : { status: undefined };
  const ownerless = isLeft && { ...status, ownerRef: undefined, ownerDisplayName: undefined };
  return { mission: { ...mission, ...ownerless, workflowState, _acl }, heirs: [...heirs] };
}

/** The people and groups whom a step names, and those who were found when the mission came to it. */
function namedIn({ creatorRef }: MovingMission, place: WorkflowPlace, part: WorkflowStep): string[] {
  const { assignedToUsers = [], assignedToGroups = [], assignedToCreator } = part;
  const creator = assignedToCreator && creatorRef ? [creatorRef] : [];
  return [...assignedToUsers.map(({ _id }) => _id), ...assignedToGroups, ...creator, ...(place.userRefs ?? []), ...(place.group ?? [])]; // prettier-ignore
}
