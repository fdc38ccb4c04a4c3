/** Ranks learners by their points. */
import type { LearnerRank } from '@contract/learning.procedures';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller } from '../../backend';
import { instantOf } from '../../query/values';
import { censusOf } from '../../records/census';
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
  const sum = (name: 'courses' | 'pointtransactions', person: string, isMeant: (record: EntityBase) => boolean) =>
    inTurns(
      censusOf(database, name).each(caller.tenantId, {}, isMeant, ({ [person]: id }, _, amount) => {
        if (amount) points.set(id, (points.get(id) ?? 0) + amount);
      }),
    );
  await sum('courses', 'ownerRef', () => true);
  // Points that are at stake in open battles still count.
  await sum('pointtransactions', 'userRef', ({ status }) => status === 'done');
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
