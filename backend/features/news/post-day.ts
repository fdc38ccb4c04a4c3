import type { EntityBase } from '@contract/wire';
import { instantOf } from '../../query/values';

/** When a planned post appears; 0 for all others, which appear at once. */
export const dayOf = (post: Partial<EntityBase>): number =>
  post['postType'] === 'schedule' ? (instantOf(post['startDate']) ?? 0) : 0;

/** Whether the post is planned for a later time. */
export const isAhead = (post: Partial<EntityBase>): boolean => dayOf(post) > Date.now();
