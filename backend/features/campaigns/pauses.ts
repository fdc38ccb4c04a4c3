/** The missions of a paused campaign are hidden, and come back as they were. */
import type { EntityBase } from '@contract/wire';
import type { Backend, Change, Database, EntityInput } from '../../backend';
import { isObject } from '../../query/paths';
import { instantOf, textsIn } from '../../query/values';
import { changeEach } from '../../records/change-each';
import { findForm } from '../missions/mission-form';

/** Campaigns whose missions are still to follow them into a pause, or out of it. They go when that is done, so a restart only interrupts it. */
export const PAUSES = 'pausesUnderWay';

export const paused = (mission: EntityBase, isPausedAlone?: boolean): EntityBase => ({
  ...mission,
  status: 'archived',
  pausedStatus: mission['status'] ?? 'open',
  pausedDate: new Date(),
  isPausedAlone,
});

const resumed = ({ pausedStatus, pausedDate, isPausedAlone: _, ...mission }: EntityBase): EntityBase => ({
  ...mission,
  ...dueLater(mission, pausedDate),
  status: pausedStatus === 'open' ? undefined : pausedStatus,
});

/** What became due during the pause was not possible: it gets the time that it had left. The tasks of a to-do have dates of their own. */
function dueLater({ duedate, todo }: EntityBase, pausedDate: unknown): Record<string, unknown> {
  const [since, now] = [instantOf(pausedDate) ?? Infinity, Date.now()];
  const later = (date: unknown): unknown => {
    const due = instantOf(date) ?? 0;
    return due >= since && due < now ? new Date(now + due - since) : date;
  };
  const laterTask = (task: unknown): unknown =>
    isObject(task) && isObject(task['duedate'])
      ? { ...task, duedate: { ...task['duedate'], value: later(task['duedate']['value']) } }
      : task;
  return {
    duedate: later(duedate),
    ...(isObject(todo) && {
      todo: {
        ...todo,
        duedate: later(todo['duedate']),
        ...(Array.isArray(todo['values']) && { values: todo['values'].map(laterTask) }),
      },
    }),
  };
}

const isUnfinished = ({ status }: EntityBase) => status !== 'finished' && status !== 'archived';
const isPaused = ({ status, pausedStatus }: EntityBase) => status === 'archived' && Boolean(pausedStatus);

/** Missions that are paused one by one do not come back with their campaign, nor with their store. */
export const pauseAlone = ({ database }: Backend, userId: string, missions: EntityBase[]) =>
  database.collection('missions').put(
    missions.flatMap((mission) =>
      isUnfinished(mission) ? paused(mission, true) : mission['isStoreClosed'] ? { ...mission, isPausedAlone: true } : [],
    ),
    { userId, operation: 'pause' },
  );

/** Those of a closed store go on when it is back. */
export const resumeAlone = ({ database }: Backend, userId: string, missions: EntityBase[]) =>
  database.collection('missions').put(
    missions
      .filter(isPaused)
      .map((mission) => (mission['isStoreClosed'] ? { ...mission, isPausedAlone: undefined } : resumed(mission))),
    { userId, operation: 'resume' },
  );

/**
 * What is paused already rests as well: then it does not go on before the store is back. A request to people elsewhere, such as for a
 * repair, does not rest: they see to it meanwhile.
 */
export const restWithStore = (mission: EntityBase): EntityBase | false =>
  (isUnfinished(mission) || isPaused(mission)) &&
  !textsIn(mission['serviceGroups']).length &&
  !mission['isStoreClosed'] && { ...(isPaused(mission) ? mission : paused(mission)), isStoreClosed: true };

/** With its store, a mission goes on unless somebody has paused it or its campaign, which may be in the archive since. */
export function backWithStore(database: Database, { isStoreClosed, ...mission }: EntityBase): EntityBase | false {
  const campaign = findForm(database, mission['descriptionRef']);
  const isPausedAnyway = mission['isPausedAlone'] === true || campaign?.['archived'] === true;
  return isStoreClosed === true && (isPausedAnyway ? mission : resumed(mission));
}

/** Marks campaigns as paused or not, and then takes their missions along: so none is missed that is made meanwhile. */
export async function pauseCampaigns(backend: Backend, userId: string, campaigns: EntityBase[], archived?: true): Promise<void> {
  const marked = campaigns.map((campaign) => ({ ...campaign, archived }));
  await backend.database.collection('missiondescriptions').put(marked, { userId, operation: 'pause' });
  await Promise.all(campaigns.map(({ _id }) => followPause(backend, _id)));
}

/** However a pause has ended: by "Resume", or in the campaign's editor. */
export const pauseAfter = ({ before, after, by }: Change): EntityInput | undefined =>
  after && (by.operation === 'pause' || (before?.['archived'] === true && after['archived'] !== true))
    ? { _id: after._id, _tenantRef: after._tenantRef, userRef: by.userId }
    : undefined;

/** Pauses the missions of a campaign or lets them go on, as the campaign stands, without the to-dos that follow from its answers. */
export async function followPause({ database }: Backend, id: string): Promise<void> {
  const [forms, missions, pauses] = [database.collection('missiondescriptions'), database.collection('missions'), database.collection(PAUSES)]; // prettier-ignore
  const note = pauses.get(id);
  const campaign = forms.get(id);
  if (note && campaign) {
    const isPause = campaign['archived'] === true;
    const where = { descriptionRef: id, status: isPause ? { neq: 'finished' } : 'archived' };
    const by = { userId: String(note['userRef'] ?? ''), operation: isPause ? 'pause' : 'resume' };
    await changeEach(missions, missions.parts(where, campaign._tenantRef), by, (mission) => {
      // Whoever pauses the campaign or ends the pause meanwhile sees to the rest.
      const isOver = (forms.get(id)?.['archived'] === true) !== isPause;
      if (isOver || mission['originalMissionId']) return undefined;
      if (isPause) return isUnfinished(mission) && paused(mission);
      return isPaused(mission) && !mission['isPausedAlone'] && !mission['isStoreClosed'] && resumed(mission);
    });
  }
  if (note && pauses.get(id) === note) await pauses.delete([id]);
}
