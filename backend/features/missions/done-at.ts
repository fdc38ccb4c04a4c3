import type { EntityBase } from '@contract/wire';
import type { WorkflowMission } from '@models/form-definition/workflow-place';
import type { Caller, Database } from '../../backend';
import { instantOf } from '../../query/values';

/**
 * When the caller has done what he sends now: it may have waited on his device, but not since before the work began. `subject` is the
 * mission, or the form of a new one.
 */
export function doneAt(database: Database, { sentAgo = 0 }: Caller, subject: Partial<EntityBase> = {}): Date {
  const original = database.collection('missions').get(String(subject['bookedFromRef']));
  const made = Math.min(...[subject, original].map((one) => instantOf(one?._ect) ?? Infinity));
  // Nobody does a step before the one that leads to it.
  const begun = instantOf((subject as WorkflowMission).workflowHistory?.at(-1)?.date) ?? made;
  return new Date(Math.min(Math.max(Date.now() - sentAgo, begun), Date.now()));
}
