/** Answers get lost on the way, and whoever misses one sends the same again: a mission remembers what it has taken. */
import type { EntityBase } from '@contract/wire';

/** So many submissions of a mission are remembered. */
const REMEMBERED = 20;
const idsOf = (mission: EntityBase) => (mission['submissionIds'] ?? []) as string[];

export const isTaken = (mission: EntityBase, submissionId?: string): boolean =>
  submissionId !== undefined && idsOf(mission).includes(submissionId);

/** Whoever missed an answer may have changed his own since: one of those that he has sent before has arrived. */
export const isCorrected = (mission: EntityBase, replaces?: readonly string[]): boolean =>
  replaces?.some((id) => idsOf(mission).includes(id)) === true;

export const remembering = (mission: EntityBase, submissionId?: string) =>
  submissionId ? { submissionIds: [...idsOf(mission), submissionId].slice(-REMEMBERED) } : {};
