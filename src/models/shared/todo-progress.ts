/** The part of a task that is needed to calculate the progress of a to-do. */
export interface TodoTask {
  finished?: { value?: boolean | null };
}

/** In percent, rounded down. */
export function todoProgress(tasks: readonly TodoTask[] | null | undefined): number {
  const done = (tasks ?? []).filter(({ finished }) => finished?.value === true).length;
  return tasks?.length ? Math.floor((100 * done) / tasks.length) : 0;
}
