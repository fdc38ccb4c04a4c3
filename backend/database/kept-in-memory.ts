/** Small collections are kept in memory. Nobody fills it with what he writes, or has written for him, whichever way that comes. */
import type { EntityBase } from '@contract/wire';
import { sizeOf } from '../http/body-bounds';
import { currentShare } from '../work/shares';

/** By so many bytes what somebody has written may grow in a day. A value takes about twice what it weighs. */
const MOST_OF_PEOPLE = 100_000_000;
/** Administrators import whole catalogues. */
const MOST_OF_ADMINISTRATORS = 1_000_000_000;
/** Small changes go on for long after that: somebody's own settings, or what he ticks off. */
const [SMALL, IN_SMALL_CHANGES] = [16_000, 10_000_000];
const DAY_MS = 24 * 60 * 60 * 1000;

/** What is replaced by something smaller gives room back. */
export const growthOf = ({ before, after }: { before?: EntityBase | undefined; after: EntityBase }): number =>
  currentShare().isOwn ? 0 : sizeOf(after) - (before ? sizeOf(before) : 0);

/** The history keeps each record as well. */
export const writtenOf = ({ after }: { after: EntityBase }): number => (currentShare().isOwn ? 0 : 2 * sizeOf(after));

export function takeMemory(growth: number): void {
  const share = currentShare();
  if (share.isOwn) return;
  const most = share.isAdmin ? MOST_OF_ADMINISTRATORS : MOST_OF_PEOPLE;
  const later = growth < SMALL ? IN_SMALL_CHANGES : 0;
  share.take({ name: 'memory', most: most + later, every: DAY_MS }, growth);
}
