/**
 * Counts the missions of one campaign, and goes on counting when one of them changes. They are counted apart for each circle of readers, so
 * that everybody gets the numbers of those that he may read.
 */
import type { EntityBase } from '@contract/wire';
import { namedIn, readersOf } from '../../database/named-readers';
import { modelOf } from '../../rights/listed-readers';

export type Place = 'open' | 'booked' | 'scheduled' | 'archived' | 'toValidate' | 'validated' | 'rejected';

/** What is left to do, which nobody does in a store that is closed. A request is open in whatever place it is. */
const LEFT = ['open', 'booked', 'scheduled', 'archived', 'requests'] as const;
type Count = Place | 'requests';

/** The numbers of some missions. */
export interface Sum {
  counts: Record<Count, number>;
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
  /** The numbers of each store; those of missions without a store stand under an empty name. */
  counts: Map<string, Map<Count, number>>;
  places: Map<string, number>;
  placesDone: Map<string, number>;
  rejected: Map<string, { store: string; place: string }>;
  /** The ids of rejected missions that are done again. */
  repeated: Map<string, number>;
}

interface Asked {
  mayRead: (mission: EntityBase) => boolean;
  /** As whom the reader finds all missions that he may read; nothing where he reads others as well. */
  readers?: readonly string[];
  isClosed: (store: string) => boolean;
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

/** The store in which a place is. */
const storeAt = (place: string): string => place.slice(0, place.indexOf(','));

export class MissionTally {
  private readonly circles = new Map<string, Circle>();
  private readonly byReader = new Map<string, Circle[]>();

  /** `done`: the columns of a board whose cards are finished. */
  constructor(private readonly done: readonly unknown[]) {}

  count(mission: EntityBase, by: 1 | -1 = 1): void {
    // To-dos that follow from an answer are no part of the campaign.
    if (mission['originalMissionId']) return;
    const circle = this.circleOf(mission);
    const [place, at] = [placeOf(mission), placeFor(mission)];
    const store = String(mission['locationRef'] ?? '');
    const counts = circle.counts.get(store) ?? new Map<Count, number>();
    circle.counts.set(store, counts);
    add(counts, place, by);
    if (mission['republishCount']) add(circle.repeated, String(mission['originalId']), by);
    if (place === 'rejected') {
      if (by > 0) circle.rejected.set(mission._id, { store, place: at });
      else circle.rejected.delete(mission._id);
      return;
    }
    add(circle.places, at, by);
    if (mission['status'] === 'finished') add(circle.placesDone, at, by);
    const isOpen = place !== 'archived' && mission['status'] !== 'finished' && !this.done.includes(mission['kanbanColumnId']);
    if (isOpen && ['service', 'kanban'].includes(String(mission['type']))) add(counts, 'requests', by);
  }

  sum({ mayRead, readers, isClosed }: Asked): Sum {
    const counts = { open: 0, booked: 0, scheduled: 0, archived: 0, requests: 0, toValidate: 0, validated: 0, rejected: 0 };
    const sum: Sum = { counts, stores: new Set(), places: new Set(), placesDone: new Set(), rejectedForGood: 0 };
    const found = readers ? new Set(readers.flatMap((reader) => this.byReader.get(reader) ?? [])) : this.circles.values();
    const circles = [...found].filter(({ model }) => mayRead(model));
    const repeated = new Set(circles.flatMap((circle) => [...circle.repeated.keys()]));
    for (const circle of circles) {
      for (const [store, ofStore] of circle.counts) {
        const isOver = isClosed(store);
        for (const [name, count] of ofStore) {
          if (!isOver || !(LEFT as readonly Count[]).includes(name)) counts[name] += count;
          if (store && name !== 'rejected') sum.stores.add(store);
        }
      }
      for (const place of circle.places.keys()) if (!isClosed(storeAt(place))) sum.places.add(place);
      for (const place of circle.placesDone.keys()) sum.placesDone.add(place);
      // A rejected mission that is done again counts once, as the latter. The verdicts on both count.
      for (const [id, { store, place }] of circle.rejected) {
        if (repeated.has(id)) continue;
        sum.rejectedForGood++;
        if (store) sum.stores.add(store);
        sum.placesDone.add(place);
      }
    }
    for (const place of sum.placesDone) sum.places.add(place);
    return sum;
  }

  private circleOf(mission: EntityBase): Circle {
    const key = [...namedIn(mission).sort(), 'of', mission['ownerRef'], mission['userRef'], Boolean(mission._acl)].join();
    const known = this.circles.get(key);
    if (known) return known;
    const circle: Circle = {
      model: modelOf(mission),
      counts: new Map(),
      places: new Map(),
      placesDone: new Map(),
      rejected: new Map(),
      repeated: new Map(),
    };
    this.circles.set(key, circle);
    for (const reader of new Set(readersOf(mission))) {
      const others = this.byReader.get(reader);
      if (others) others.push(circle);
      else this.byReader.set(reader, [circle]);
    }
    return circle;
  }
}
