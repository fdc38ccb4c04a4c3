/** The missions of a paused campaign are hidden, and come back as they were. */
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../backend';

export const pauseMissions = ({ database }: Backend, userId: string, missions: EntityBase[]) =>
  database.collection('missions').put(
    missions.map((mission) => ({ ...mission, status: 'archived', pausedStatus: mission['status'] ?? 'open' })),
    { userId, operation: 'pause' },
  );

export const resumeMissions = ({ database }: Backend, userId: string, missions: EntityBase[]) =>
  database.collection('missions').put(
    missions
      .filter(({ status, pausedStatus }) => status === 'archived' && pausedStatus)
      .map(({ pausedStatus, ...mission }) => ({ ...mission, status: pausedStatus === 'open' ? undefined : pausedStatus })),
    { userId, operation: 'resume' },
  );
