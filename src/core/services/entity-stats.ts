/** What people have done with a record, as numbers and as what the user himself has done. */
import type { EntityStatRow } from '@contract/activity.procedures';

const OWN = { like: 'isLikedByMe', bookmark: 'isBookmarkedByMe', view: 'isViewedByMe', read: 'isReadByMe' };

/** The counts of a record, such as `likesCount`, and for each action whether the user has done it himself. */
export function statsOf(id: string, rows: readonly EntityStatRow[], userId: string | null | undefined): Record<string, unknown> {
  const about = rows.filter((row) => row._id._id === id);
  const hasDone = (action: string): boolean => about.some((row) => row._id.action === action && row.users.includes(userId ?? ''));
  return {
    likesCount: 0,
    ...Object.fromEntries(about.map(({ _id, count }) => [`${_id.action}sCount`, count])),
    ...Object.fromEntries(Object.entries(OWN).map(([action, mark]) => [mark, hasDone(action)])),
  };
}
