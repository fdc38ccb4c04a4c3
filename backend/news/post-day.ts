import type { EntityBase } from '@contract/wire';
import { instantOf } from '../query/values';

/** When a scheduled post appears; all others are out at once. */
export const dayOf = (post: Partial<EntityBase>): number =>
  post['postType'] === 'schedule' ? (instantOf(post['startDate']) ?? 0) : 0;

/** Whether its day is still to come. */
export const isAhead = (post: Partial<EntityBase>): boolean => dayOf(post) > Date.now();
