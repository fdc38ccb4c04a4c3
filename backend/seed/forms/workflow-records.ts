/** How far a process is, and who has worked on it. */
import type { EntityBase } from '@contract/wire';
import type { WorkflowStep } from '@models/form-definition/definition';
import type { SeedContext } from '../../backend';
import { organisationOf, type Person, type Store } from '../organisation';
import { daysAgo } from '../times';
import { personOf } from './form-fields';

/** The fields of a process in which so many steps (`done`) are completed: by the store, its region and head office in turn. */
export function workflowMembers(context: SeedContext, steps: WorkflowStep[], done: number, store: Store, worker: Person) {
  const { people, signIns } = organisationOf(context);
  const regional = people.find(({ job, region }) => job === 'region' && region === store.region) ?? signIns.region;
  const workers = [worker, regional, signIns.office, worker];
  const next = steps[done];
  return {
    hasWorkflow: true,
    workflowHistory: steps.slice(0, done).map((step, number) => ({
      state: 'completed',
      stepId: step._id,
      stepTitle: step.title,
      userRef: workers[number]!._id,
      user: personOf(workers[number]!),
      date: daysAgo(context.today, 2 * (steps.length - number), 10 + number, 20),
    })),
    workflowState: next
      ? {
          state: 'available',
          stepId: next._id,
          stepTitle: next.title,
          userRef: null,
          // The field of the form in which the store chooses somebody names whoever has sent the request.
          userRefs: next.assignedToField ? [worker._id] : [],
          group: next.assignedToGroups ?? [],
        }
      : null,
  } satisfies Partial<EntityBase>;
}
