/** The missions of a paused campaign are hidden, and come back as they were. */
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../../backend';

export const PAUSED = { status: 'archived' };

export const paused = (mission: EntityBase, isPausedAlone?: boolean): EntityBase => ({
  ...mission,
  ...PAUSED,
  pausedStatus: mission['status'] ?? 'open',
  isPausedAlone,
});

export const pauseMissions = ({ database }: Backend, userId: string, missions: EntityBase[], areAlone?: boolean) =>
  database.collection('missions').put(
    missions.map((mission) => paused(mission, areAlone)),
    { userId, operation: 'pause' },
  );

/** Missions that were paused one by one do not come back with their campaign, only with `areAlone`. */
export const resumeMissions = ({ database }: Backend, userId: string, missions: EntityBase[], areAlone?: boolean) =>
  database.collection('missions').put(
    missions
      .filter(
        ({ status, pausedStatus, isPausedAlone }) => status === PAUSED.status && pausedStatus && (areAlone || !isPausedAlone),
      )
      .map(({ pausedStatus, isPausedAlone: _, ...mission }) => ({
        ...mission,
        status: pausedStatus === 'open' ? undefined : pausedStatus,
      })),
    { userId, operation: 'resume' },
  );
