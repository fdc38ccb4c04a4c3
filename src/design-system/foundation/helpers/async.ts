/** Things that happen later or one after another. */

/**
 * Tells the latest run of a task from slower earlier ones, which no longer count: what they found would take the place of
 * what was asked for since.
 */
export class Latest {
  private readonly runs = new WeakMap<object, object>();

  /** Begins a run, each subject having its own; the answer tells whether it is still the latest. */
  start(subject: object = this): () => boolean {
    const run = {};
    this.runs.set(subject, run);
    return () => this.runs.get(subject) === run;
  }

  /** What still runs counts no longer, either: what was there before is wanted again. */
  drop(): void {
    this.runs.delete(this);
  }
}

/**
 * Puts off a function until its calls have paused for `wait` milliseconds; the last call's arguments count.
 * With `first` it runs at the first call instead and not again until the calls have paused.
 */
export function createDebounced<This, Args extends unknown[]>(
  fn: (this: This, ...args: Args) => unknown,
  wait = 500,
  first = false,
): (this: This, ...args: Args) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return function (...args) {
    const runsNow = first && timer === undefined;
    clearTimeout(timer);
    timer = setTimeout(() => {
      timer = undefined;
      if (!first) fn.apply(this, args);
    }, wait);
    if (runsNow) fn.apply(this, args);
  };
}

/**
 * Works off a list of steps, which it empties, and resolves with their results. A promise is awaited, a function is
 * called with the result before it (0 at the start) and its answer taken as the step, any other value is a result.
 * A result of exactly false rejects the sequence unless `stop` is off.
 */
export async function runPromiseSequence<Result = unknown>(steps: unknown[], stop = true): Promise<Result[]> {
  const results: unknown[] = [];
  while (steps.length) {
    let step = steps.shift();
    while (typeof step === 'function') step = step(results.length ? results.at(-1) : 0);
    const result = await step;
    if (stop && result === false) return Promise.reject();
    results.push(result);
  }
  return results as Result[];
}
