/** Adds up the missions of a campaign. */
import type { EntityBase } from '@contract/wire';
import { recordState, type StateOf } from '@helpers/record-states';
import type { Kind } from '../../records/company-census';
import type { Work } from '../../work/turns';

type State = 'open' | 'booked' | 'scheduled' | 'archived' | StateOf<'verdict'>;

/** What is left to do, which nobody does in a store that is closed. A request is open in whatever state it is. */
const LEFT: readonly State[] = ['open', 'booked', 'scheduled', 'archived'];

interface Sum {
  counts: Record<State | 'requests', number>;
  stores: Set<string>;
  /** The places that have a mission, and those that have finished one. */
  places: Set<string>;
  placesDone: Set<string>;
  /** Rejected missions that were not done again. */
  rejectedForGood: number;
}

export type Alike = Pick<Kind, 'record' | 'count'>;

interface Asked {
  isClosed: (store: string) => boolean;
  /** The columns of a board whose cards are finished. */
  done: readonly unknown[];
}

function stateOf(record: EntityBase): State {
  const { status } = record;
  if (status === 'finished') return recordState('verdict', record)!;
  return status === 'booked' || status === 'scheduled' || status === 'archived' ? status : 'open';
}

/** Identifies the place of a mission: each store gets one, or each aisle, or each person. */
const placeFor = ({ locationRef, aisleRef, publishOnUsers, ownerRef }: EntityBase): string =>
  [locationRef, aisleRef, publishOnUsers === true && ownerRef].join();

export function* sumOf(all: readonly Alike[], { isClosed, done }: Asked): Work<Sum> {
  const counts = { open: 0, booked: 0, scheduled: 0, archived: 0, requests: 0, tobevalidated: 0, validated: 0, rejected: 0 };
  const sum: Sum = { counts, stores: new Set(), places: new Set(), placesDone: new Set(), rejectedForGood: 0 };
  // To-dos that follow from an answer are no part of the campaign.
  const kinds = all.filter(({ record }) => !record['isFollowing']);
  for (const { record, count } of kinds) {
    yield;
    const [state, place, store] = [stateOf(record), placeFor(record), String(record['locationRef'] ?? '')];
    const isOver = isClosed(store);
    if (!isOver || !LEFT.includes(state)) counts[state] += count;
    if (state === 'rejected') {
      // A rejected mission that is done again counts once, as the latter. The verdicts on both count.
      if (record['isUncounted'] === true) continue;
      sum.rejectedForGood += count;
    }
    if (store) sum.stores.add(store);
    const isFinished = record['status'] === 'finished';
    if (isFinished || !isOver) sum.places.add(place);
    if (isFinished) sum.placesDone.add(place);
    const isOpen = state !== 'archived' && !isFinished && !done.includes(record['kanbanColumnId']);
    if (isOpen && ['service', 'kanban'].includes(String(record['type']))) counts.requests += count;
  }
  return sum;
}
