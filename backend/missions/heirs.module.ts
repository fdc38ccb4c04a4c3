/** When people leave, what waited for them waits for others: for those whom the step names besides, else for administrators. */
import type { PushNotification } from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import type { Workflow, WorkflowStep } from '@models/form-definition/definition';
import {
  branchPlaces,
  isForRole,
  openParts,
  type WorkflowMission,
  type WorkflowPlace,
} from '@models/form-definition/workflow-place';
import type { Backend, BackendModule, Database } from '../backend';
import { forEach } from '../clocks';
import { archiveName } from '../database/names';
import { notify } from '../outbox/notify';
import { findForm } from './mission-form';
import { released } from './renewal';

type MovingMission = WorkflowMission & EntityBase;

const ADMINISTRATORS = ['admin', 'clientadmin'];
const SYSTEM = { userId: '', operation: 'inherit' };

export const heirsModule: BackendModule = {
  name: 'heirs',
  start(backend) {
    const { database } = backend;
    const missions = database.collection('missions');
    // It may have been sent back to somebody who has left long ago.
    database.onChange('missions', ({ after }) => (after?.['workflowState'] ? passToHeirs(backend, after._id) : undefined));
    database.onChange('user', async ({ before, after }) => {
      if (!before || after) return;
      await forEach(backend, missions.find({ hasWorkflow: true }, before._tenantRef), ({ _id }) => passToHeirs(backend, _id));
      await letGo(database, before);
    });
  },
};

/** What somebody has begun is open to the others in the store. What was for this person alone goes into the archive. */
async function letGo(database: Database, { _id, _tenantRef }: EntityBase): Promise<void> {
  const missions = database.collection('missions');
  const left = missions
    .find({ ownerRef: _id, type: { inq: ['mission', 'poll', 'service'] } }, _tenantRef)
    .filter(({ status, hasWorkflow }) => status !== 'finished' && hasWorkflow !== true);
  const isPersonal = ({ publishOnUsers, bookedFromRef }: EntityBase) => publishOnUsers === true || Boolean(bookedFromRef);
  const personal = left.filter(isPersonal).map((mission) => mission._id);
  await database.move(personal, 'missions', archiveName('missions'), SYSTEM);
  await missions.put(left.filter((mission) => mission['status'] === 'booked' && !isPersonal(mission)).map(released), SYSTEM);
}

async function passToHeirs(backend: Backend, id: string): Promise<void> {
  const mission = backend.database.collection('missions').get(id) as MovingMission | undefined;
  const passed = mission?.workflowState && mission.status !== 'finished' && inherited(backend, mission);
  if (!passed) return;
  await backend.database.collection('missions').put([passed.mission as EntityBase], SYSTEM);
  const notification: PushNotification = {
    title: '%ITSYOURTURN%',
    body: `%WORKFLOW${(mission.type ?? '').toUpperCase()}NOTIFY%`,
    useServerTranslations: true,
    data: { entityType: 'Mission', entityId: mission._id, iconName: 'mission' },
    pendingBadgePath: 'pendingBadges.activity',
  };
  const store = backend.database.collection('locations').get(String(mission['locationRef']));
  const params = { missionName: mission['title'], storeName: store?.['title'] ?? '' };
  await notify(backend, { tenantId: String(mission._tenantRef), userIds: passed.heirs, notification, params });
}

/** The mission with its new people; nothing when those it has can go on with it. */
function inherited(backend: Backend, mission: MovingMission): { mission: MovingMission; heirs: string[] } | undefined {
  const { database } = backend;
  const isLeft = Boolean(mission.ownerRef) && !database.collection('user').get(String(mission.ownerRef));
  if (mission.ownerRef && !isLeft) return undefined;
  const form = findForm(database, mission['descriptionRef']);
  const { steps = [] } = (form?.['workflow'] ?? {}) as Partial<Workflow>;
  const state = mission.workflowState!;
  const step = steps.find(({ _id }) => _id === state.stepId);
  if (!step) return undefined;

  const heirs = new Set<string>();
  const pass = <Place extends WorkflowPlace>(place: Place, part: WorkflowStep): Place => {
    const people = peopleOf(backend, mission, place, part);
    if (people?.length === 0) {
      const userRefs = backend.accounts.usersOfGroups(String(mission._tenantRef), ADMINISTRATORS);
      for (const id of userRefs) heirs.add(id);
      return { ...place, userRefs, isInherited: true };
    }
    if (isLeft) for (const id of people ?? []) heirs.add(id);
    return place;
  };
  const parts = openParts(step, state);
  const workflowState = parts.length
    ? { ...state, states: branchPlaces(step, state).map((place, at) => (parts[at] ? pass(place, parts[at]) : place)) }
    : pass({ ...state, state: 'available' as const }, step);
  if (!isLeft && !heirs.size) return undefined;
  const { groups, creator = null } = mission._acl ?? {};
  const _acl = { groups: { r: [...new Set([...(groups?.r ?? []), ...heirs])], w: groups?.w ?? [] }, creator };
  const released = isLeft && { status: undefined, ownerRef: undefined, ownerDisplayName: undefined };
  return { mission: { ...mission, ...released, workflowState, _acl }, heirs: [...heirs] };
}

/** Who of those that a step names is still there. Nothing when it has passed on already, or names nobody at all. */
function peopleOf({ accounts, database }: Backend, mission: MovingMission, place: WorkflowPlace, part: WorkflowStep) {
  const { assignedToUsers = [], assignedToGroups = [], assignedToField, assignedToManager, assignedToCreator, roles } = part;
  const creator = assignedToCreator && mission.creatorRef ? [mission.creatorRef] : [];
  const named = [...assignedToUsers.map(({ _id }) => _id), ...assignedToGroups, ...creator, ...(place.userRefs ?? []), ...(place.group ?? [])]; // prettier-ignore
  const isMeant = named.length || assignedToField || assignedToManager || assignedToCreator;
  if (place.isInherited || !isMeant) return undefined;
  const users = database.collection('user');
  const people = accounts.usersOfGroups(String(mission._tenantRef), named);
  return people.filter((id) => isForRole(roles, users.get(id)?.['role'] as string | undefined));
}
