/** Small collections are kept in memory. Nobody fills it with his records, whichever way he writes them. */
import type { Caller } from '../backend';
import { parseCollectionName } from '../database/names';
import { grows } from '../database/ways';
import { shareOf } from '../work/shares';

/** By so many bytes what somebody has written may grow in a day. A value takes about twice what it weighs. */
const MOST_OF_PEOPLE = 100_000_000;
/** Administrators import whole catalogues. */
const MOST_OF_ADMINISTRATORS = 1_000_000_000;
/** Small changes go on for long after that: somebody's own settings, or what he ticks off. */
const [SMALL, IN_SMALL_CHANGES] = [16_000, 10_000_000];
const DAY_MS = 24 * 60 * 60 * 1000;

/** `growth`: by how much the records weigh more than before. What is replaced by something smaller gives room back. */
export function takeMemory(caller: Caller, collectionName: string, growth: number): void {
  if (grows(parseCollectionName(collectionName).base)) return;
  const most = caller.isAdmin ? MOST_OF_ADMINISTRATORS : MOST_OF_PEOPLE;
  const later = growth < SMALL ? IN_SMALL_CHANGES : 0;
  shareOf(caller).take({ name: 'memory', most: most + later, every: DAY_MS }, growth);
}
