/** The answer to a request may get lost, and the client sends the same again. So a mission remembers what it has taken. */
import type { EntityBase } from '@contract/wire';

/** How many submissions of a mission are remembered. */
const REMEMBERED = 20;
const takenBy = (mission: EntityBase) => (mission['submissionIds'] ?? []) as string[];

export const isTaken = (mission: EntityBase, submissionId?: string): boolean =>
  submissionId !== undefined && takenBy(mission).includes(submissionId);

/** Whether the caller, who never got an answer, corrects what he has sent: one of his earlier submissions has arrived. */
export const isCorrected = (mission: EntityBase, replaces?: readonly string[]): boolean =>
  replaces?.some((id) => takenBy(mission).includes(id)) === true;

export const remembering = (mission: EntityBase, submissionId?: string) =>
  submissionId ? { submissionIds: [...takenBy(mission), submissionId].slice(-REMEMBERED) } : {};
