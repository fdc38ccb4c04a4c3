/** Merges the changes of two people who have edited the same record. */
import { isDeepEqual, isEmptyValue } from './objects';

type Part = Record<string, unknown> & { _id?: unknown };

export interface Merged<T> {
  value: T;
  /** Both have changed the same thing; my change was kept. */
  isClash: boolean;
}

const isSame = (one: unknown, other: unknown): boolean => isDeepEqual(one, other) || (isEmptyValue(one) && isEmptyValue(other));
const isPart = (value: unknown): value is Part => typeof value === 'object' && value !== null && '_id' in value;
const isParts = (value: unknown): value is Part[] => Array.isArray(value) && value.every(isPart);

/** Parts with ids, and lists of them, are merged one by one. Any other value, such as a drawing of steps, is taken as a whole. */
export function mergeEdits<T>(before: T, mine: T, theirs: T): Merged<T> {
  let isClash = false;

  const merge = (old: unknown, own: unknown, other: unknown): unknown => {
    if (isSame(old, other) || isSame(own, other)) return own;
    if (isSame(old, own)) return other;
    if (isParts(own) && isParts(other) && (isParts(old) || isEmptyValue(old))) return mergeLists(old || [], own, other);
    if (isPart(old) && isPart(own) && isPart(other)) {
      const names = [...new Set([...Object.keys(own), ...Object.keys(other)])];
      return Object.fromEntries(names.map((name) => [name, merge(old[name], own[name], other[name])]));
    }
    isClash = true;
    return own;
  };

  const mergeLists = (old: readonly Part[], own: Part[], other: Part[]): Part[] => {
    const byId = (list: readonly Part[]) => new Map(list.map((part) => [part._id, part]));
    const [known, mineById, theirsById] = [byId(old), byId(own), byId(other)];
    /** The merged part, or undefined when one of us has removed it. */
    const settle = (id: unknown): Part | undefined => {
      const [was, here, there] = [known.get(id), mineById.get(id), theirsById.get(id)];
      if (here && there) return merge(was, here, there) as Part;
      if (!was) return here ?? there;
      // One of us has removed the part, and the other has changed it.
      if (!isSame(was, here ?? there)) isClash = true;
      return here && !isSame(was, here) ? here : undefined;
    };
    const orderOf = (list: readonly Part[]): unknown[] => list.flatMap(({ _id }) => (known.has(_id) ? [_id] : []));
    const hasMoved = !isDeepEqual(
      orderOf(own),
      orderOf(old).filter((id) => mineById.has(id)),
    );
    const [lead, follower] = hasMoved ? [own, other] : [other, own];
    const order: unknown[] = lead.map(({ _id }) => _id);
    // Parts that only the other list has are put behind the neighbour that they have there.
    for (const [at, { _id }] of follower.entries()) {
      if (!order.includes(_id)) order.splice(order.indexOf(follower[at - 1]?._id) + 1, 0, _id);
    }
    return order.flatMap<Part>((id) => settle(id) ?? []);
  };

  return { value: merge(before, mine, theirs) as T, isClash };
}
