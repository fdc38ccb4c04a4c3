/** Ranks learners by their points. */
import type { LearnerRank } from '@contract/learning.procedures';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller } from '../../backend';
import { instantOf } from '../../query/values';
import { aggregateFor } from '../../records/aggregations';
import { matching } from '../../records/matches';
import { inTurns } from '../../work/turns';

/** So many of the first are named, and so many before and after the caller: a chain has more learners than anybody reads. */
const [FIRST, AROUND] = [500, 20];

export async function rankedFor(
  { database, accounts }: Backend,
  caller: Caller,
  { tags, groups }: { tags: string[]; groups: string[] },
): Promise<LearnerRank[]> {
  const where = {
    _id: { inq: accounts.usersOfGroups(caller.tenantId, ['academy']) },
    ...(tags.length && { tags: { inq: tags } }),
    ...(groups.length && { '_acl.groups.r': { inq: groups } }),
  };
  const people = await inTurns(matching(database, caller, 'user', { where }));
  const points = new Map<unknown, number>();
  const sum = async (collectionName: string, owner: string, field: string, fits = {}): Promise<void> => {
    const options = [{ $group: { _id: `$${owner}`, points: { $sum: `$${field}` } } }];
    const sums = await aggregateFor(database, caller, { collectionName, where: fits, options, includeCount: false });
    for (const each of sums as { _id: string; points: number }[]) points.set(each._id, (points.get(each._id) ?? 0) + each.points);
  };
  await sum('courses', 'ownerRef', 'earnedPoints');
  // Points that are at stake in open battles still count.
  await sum('pointtransactions', 'userRef', 'amount', { status: 'done' });
  const pointsOf = ({ _id }: EntityBase): number => points.get(_id) ?? 0;
  const age = ({ _ect }: EntityBase): number => instantOf(_ect) ?? 0;
  // Of two people with the same points, the older account comes first.
  const sorted = people.sort((a, b) => pointsOf(b) - pointsOf(a) || age(a) - age(b) || (a._id < b._id ? -1 : 1));
  const own = sorted.findIndex(({ _id }) => _id === caller.userId);
  return sorted.flatMap((user, at) => {
    if (at >= FIRST && (own < 0 || Math.abs(at - own) > AROUND)) return [];
    const { _id, username, firstName, lastName, imageData } = user;
    return { _id, user: { _id, username, firstName, lastName, imageData }, points: pointsOf(user), rank: at + 1 };
  });
}
