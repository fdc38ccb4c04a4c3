/** Whom a reminder of a campaign reaches: those who can still do something of it. */
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller } from '../backend';
import { inRoles, mayMove } from '../missions/mission-rights';
import { answerersOf } from '../missions/request-notice';
import { idsOf } from '../rights/readers';
import { missionsOf } from './audience';

const CLOSED = ['finished', 'archived', 'scheduled'];

export function peopleToRemind(backend: Backend, { userId }: Caller, campaigns: EntityBase[]): string[] {
  const people = campaigns.flatMap((campaign) => {
    const missions = missionsOf(backend.database, campaign);
    const open = missions.filter(({ status }) => !CLOSED.includes(String(status)));
    return open.flatMap((mission) => {
      if (mission['ownerRef']) return [String(mission['ownerRef'])];
      const found = inRoles(backend.database, mission, peopleFor(backend, mission));
      if (mission['type'] !== 'poll') return found;
      // Some polls are answered again in each round.
      const counts = ({ status, bookedFromRef }: EntityBase) =>
        status === 'finished' && (campaign['allowMultiple'] !== true || bookedFromRef === mission._id);
      const answered = new Set(missions.filter(counts).map(({ ownerRef }) => ownerRef));
      return found.filter((id) => !answered.has(id));
    });
  });
  return [...new Set(people)].filter((id) => id !== userId);
}

/** Of a mission that nobody has begun, or whose next step waits for somebody. */
function peopleFor(backend: Backend, mission: EntityBase): string[] {
  const { accounts, database } = backend;
  const { type, locationRef, workflowState, _acl } = mission;
  const tenantId = String(mission._tenantRef);
  const membersOf = (groups: unknown) => accounts.usersOfGroups(tenantId, idsOf(groups));
  if (workflowState) {
    const isNext = (id: string): boolean => {
      const person = accounts.callerOfUser(id);
      return person !== undefined && mayMove(database, person, mission);
    };
    return membersOf(_acl?.groups.r).filter(isNext);
  }
  if (type === 'service') return answerersOf(backend, mission);
  if (!locationRef) return membersOf(_acl?.groups.r);
  const staff = database.collection('user').find({ locationRef }, tenantId);
  // Some stores are in the hands of people who travel.
  return staff.length ? staff.map(({ _id }) => _id) : membersOf(database.collection('locations').get(String(locationRef))?.group);
}
