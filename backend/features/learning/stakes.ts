import type { EntityBase } from '@contract/wire';
import { stableId } from '../../database/ids';

/** The type of the plans and courses that are duels. */
export const BATTLE = 'battle';
export const isBattle = ({ type }: Partial<EntityBase>): boolean => type === BATTLE;

/** The id of the record for what one player puts at stake in a duel. */
export const stakeIdOf = (planId: string, userId: string): string => stableId('stake', planId, userId);
