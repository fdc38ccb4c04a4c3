/**
 * Counts the missions of one campaign, and goes on counting when one of them changes. They are counted apart for each circle of readers, so
 * that everybody gets the numbers of those that he may read.
 */
import type { EntityBase } from '@contract/wire';
import { namedIn } from '../../database/named-readers';
import { modelOf } from '../../rights/listed-readers';

export type Place = 'open' | 'booked' | 'scheduled' | 'archived' | 'toValidate' | 'validated' | 'rejected';

/** The numbers of some missions. */
export interface Sum {
  counts: Record<Place, number>;
  requests: number;
  stores: Set<string>;
  /** The places that have a mission, and those that have finished one. */
  places: Set<string>;
  placesDone: Set<string>;
  /** Rejected missions that were not done again. */
  rejectedForGood: number;
}

interface Circle {
  /** What a mission of the circle says of its readers: whoever may read this may read them all. */
  model: EntityBase;
  counts: Map<Place, number>;
  requests: number;
  stores: Map<string, number>;
  places: Map<string, number>;
  placesDone: Map<string, number>;
  rejected: Map<string, { store?: string; place: string }>;
  /** The ids of rejected missions that are done again. */
  repeated: Map<string, number>;
}

const add = <Key>(counts: Map<Key, number>, key: Key, by: 1 | -1): void => {
  const count = (counts.get(key) ?? 0) + by;
  if (count) counts.set(key, count);
  else counts.delete(key);
};

export function placeOf({ status, validated }: EntityBase): Place {
  if (status === 'finished') return typeof validated !== 'boolean' ? 'toValidate' : validated ? 'validated' : 'rejected';
  return status === 'booked' || status === 'scheduled' || status === 'archived' ? status : 'open';
}

/** Identifies the place of a mission: each store gets one, or each aisle, or each person. */
const placeFor = ({ locationRef, aisleRef, publishOnUsers, ownerRef }: EntityBase): string =>
  [locationRef, aisleRef, publishOnUsers === true && ownerRef].join();

export class MissionTally {
  private readonly circles = new Map<string, Circle>();

  /** `done`: the columns of a board whose cards are finished. */
  constructor(private readonly done: readonly unknown[]) {}

  count(mission: EntityBase, by: 1 | -1 = 1): void {
    // To-dos that follow from an answer are no part of the campaign.
    if (mission['originalMissionId']) return;
    const circle = this.circleOf(mission);
    const [place, at] = [placeOf(mission), placeFor(mission)];
    const store = mission['locationRef'] ? String(mission['locationRef']) : undefined;
    add(circle.counts, place, by);
    if (mission['republishCount']) add(circle.repeated, String(mission['originalId']), by);
    if (place === 'rejected') {
      if (by > 0) circle.rejected.set(mission._id, { store, place: at });
      else circle.rejected.delete(mission._id);
      return;
    }
    if (store) add(circle.stores, store, by);
    add(circle.places, at, by);
    if (mission['status'] === 'finished') add(circle.placesDone, at, by);
    const isOpen = place !== 'archived' && mission['status'] !== 'finished' && !this.done.includes(mission['kanbanColumnId']);
    if (isOpen && ['service', 'kanban'].includes(String(mission['type']))) circle.requests += by;
  }

  sum(mayRead: (mission: EntityBase) => boolean): Sum {
    const counts = { open: 0, booked: 0, scheduled: 0, archived: 0, toValidate: 0, validated: 0, rejected: 0 };
    const sum: Sum = { counts, requests: 0, stores: new Set(), places: new Set(), placesDone: new Set(), rejectedForGood: 0 };
    const circles = [...this.circles.values()].filter(({ model }) => mayRead(model));
    const repeated = new Set(circles.flatMap((circle) => [...circle.repeated.keys()]));
    for (const circle of circles) {
      for (const [place, count] of circle.counts) counts[place] += count;
      sum.requests += circle.requests;
      for (const store of circle.stores.keys()) sum.stores.add(store);
      for (const place of circle.places.keys()) sum.places.add(place);
      for (const place of circle.placesDone.keys()) sum.placesDone.add(place);
      // A rejected mission that is done again counts once, as the latter. The verdicts on both count.
      for (const [id, { store, place }] of circle.rejected) {
        if (repeated.has(id)) continue;
        sum.rejectedForGood++;
        if (store) sum.stores.add(store);
        sum.places.add(place);
        sum.placesDone.add(place);
      }
    }
    return sum;
  }

  private circleOf(mission: EntityBase): Circle {
    const key = [...namedIn(mission).sort(), 'of', mission['ownerRef'], mission['userRef'], Boolean(mission._acl)].join();
    const known = this.circles.get(key);
    if (known) return known;
    const circle: Circle = {
      model: modelOf(mission),
      counts: new Map(),
      requests: 0,
      stores: new Map(),
      places: new Map(),
      placesDone: new Map(),
      rejected: new Map(),
      repeated: new Map(),
    };
    this.circles.set(key, circle);
    return circle;
  }
}
