/** Answers get lost on the way, and whoever misses one sends the same again: a mission remembers what it has taken. */
import type { EntityBase } from '@contract/wire';

/** So many submissions of a mission are remembered. */
const REMEMBERED = 20;
const idsOf = (mission: EntityBase) => (mission['submissionIds'] ?? []) as string[];

export const isTaken = (mission: EntityBase, submissionId?: string): boolean =>
  submissionId !== undefined && idsOf(mission).includes(submissionId);

export const remembering = (mission: EntityBase, submissionId?: string) =>
  submissionId ? { submissionIds: [...idsOf(mission), submissionId].slice(-REMEMBERED) } : {};
