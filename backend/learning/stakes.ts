import { stableId } from '../database/ids';

/** What one player puts at stake in a battle is one record. */
export const stakeIdOf = (planId: string, userId: string): string => stableId('stake', planId, userId);
