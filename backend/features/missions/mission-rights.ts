/** Who may do what with a mission, beyond reading it. */
import type { MissionRefusal } from '@contract/mission.procedures';
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Workflow } from '@models/form-definition/definition';
import { isForRole, isWorkflowOpenTo, type WorkflowMission } from '@models/form-definition/workflow-place';
import type { Backend, Caller, Database } from '../../backend';
import { forbidden, Refusal } from '../../http/errors';
import { textsIn } from '../../query/values';
import { formOf } from './mission-form';

/** Refusals have names of their own, so that the client can tell people what to do. */
export const refusal = (name: MissionRefusal, message: string) => new Refusal(409, name, message);

export const missionPaused = () => refusal('MISSIONPAUSED', 'This mission is paused');

/** A mission that the caller may see. */
export function readableMission({ records }: Backend, caller: Caller, id: string): EntityBase {
  const mission = records.get(caller, 'missions', id);
  if (!mission) throw refusal('MISSIONDOESNOTEXIST', 'This mission does not exist any more');
  return mission;
}

/** Cards are worked on only on their board: done or judged like other missions, they would leave it, with answers in another form. */
export function checkNoCard({ type }: Partial<EntityBase>): void {
  if (type === 'kanban') throw forbidden('Cards are worked on only on their board');
}

/** Refuses callers for whom a mission is not meant: it may be for some roles, and a request for the groups that answer it. */
export function checkMeantFor(database: Database, caller: Caller, mission: EntityBase): void {
  checkNoCard(mission);
  const roles = textsIn(mission['roles']);
  const role = database.collection('user').get(caller.userId)?.['role'];
  const groups = mission['type'] === 'service' ? textsIn(mission['serviceGroups']) : [];
  const isForRole = !roles.length || !role || caller.isAdmin || roles.includes(String(role));
  const isForGroup = !groups.length || caller.isAdmin || groups.some((group) => caller.groups.includes(group));
  if (!isForRole || !isForGroup) throw forbidden('This mission is meant for others');
}

/** Those of these people for whose role a mission or its campaign is meant. */
export function inRoles(database: Database, { roles }: EntityBase, people: readonly string[]): string[] {
  const isMeant = (id: string) => isForRole(textsIn(roles), database.collection('user').get(id)?.['role'] as string | undefined);
  return people.filter(isMeant);
}

/** Whether the caller may do the step at which a mission stands: he has booked it, or it is open to him. */
export function mayMove(database: Database, { userId, groups }: Caller, mission: EntityBase): boolean {
  const form = formOf(database, mission);
  const role = database.collection('user').get(userId)?.['role'] as string | undefined;
  const { steps } = (form?.['workflow'] ?? {}) as Partial<Workflow>;
  return mission['hasWorkflow'] === true && isWorkflowOpenTo(mission as WorkflowMission, steps, { userId, groups, role });
}

/** Missions that people write for themselves and each other. */
export const isOfEverybody = ({ type }: Partial<EntityBase>): boolean => type === 'todo' || type === 'kanban';

export const isOfAnother = ({ userId }: Pick<Caller, 'userId'>, { ownerRef }: Partial<EntityBase>): boolean =>
  Boolean(ownerRef) && ownerRef !== userId;

/** Whether a mission has been done, or somebody else has done a step of it. */
export function hasGoneOn({ userId }: Pick<Caller, 'userId'>, mission: EntityBase): boolean {
  const { workflowHistory = [], workflowState } = mission as WorkflowMission;
  const steps = [...workflowHistory, ...(workflowState?.history ?? [])].flat();
  return mission['status'] === 'finished' || steps.some(({ userRef }) => userRef && userRef !== userId);
}

/**
 * Whether the caller may fill in a mission: he has booked it, or it is shared with him; on boards, everybody may who may change the card.
 */
export function mayFillIn(caller: Pick<Caller, 'userId' | 'groups'>, mission: EntityBase): boolean {
  const isShared = textsIn(mission['sharedWithUsersRef']).includes(caller.userId);
  const isOfBoard = isOfEverybody(mission) && mission._acl?.groups.w.some((id) => caller.groups.includes(id)) === true;
  return isShared || mission['ownerRef'] === caller.userId || isOfBoard;
}

/** Whether the caller comes by a link that lets him fill in this one mission, once. */
export const isOpenedBy = ({ link }: Caller, mission?: EntityBase): boolean =>
  link?.editable === true && link.collectionName === 'missions' && link.id === mission?._id && mission['status'] !== 'finished';

export function checkMayFillIn(caller: Caller, mission: EntityBase): void {
  checkNoCard(mission);
  if (isOpenedBy(caller, mission)) return;
  if (mission['type'] === 'todo') throw forbidden('A to-do has tasks, and no answers');
  if (!caller.isAdmin && !mayFillIn(caller, mission)) throw forbidden('Somebody else fills this mission in');
}

/** Whether the caller may judge a mission. Visits are judged by fewer people than others. */
export const mayJudge = ({ isAdmin, roles }: Caller, mission?: Partial<EntityBase>): boolean =>
  isAdmin || hasPermission(roles, mission?.['type'] === 'visit' ? 'canValidateVisit' : 'canValidate');

export function checkMayValidate(caller: Caller, mission: EntityBase): void {
  checkNoCard(mission);
  if (!mayJudge(caller, mission)) throw forbidden();
}

/** Whether the caller may write on the photos of a mission: whoever took them may, and those who judge missions. */
export const mayAnnotate = (caller: Caller, mission: EntityBase): boolean =>
  mission['ownerRef'] === caller.userId || mayJudge(caller);

export function checkMayAssign(database: Database, caller: Caller, mission: EntityBase): void {
  checkMeantFor(database, caller, mission);
  if (!caller.isAdmin && !hasPermission(caller.roles, 'canAssign')) throw forbidden();
}

export const nameOfUser = (user: EntityBase | undefined): string =>
  [user?.['firstName'], user?.['lastName']].filter(Boolean).join(' ') || String(user?.['username'] ?? '');

export const displayNameOf = (database: Database, userId: string): string => nameOfUser(database.collection('user').get(userId));
