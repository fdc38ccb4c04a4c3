/** Runs things later, once, or one after another. */
export { once } from '@core/platform/once';

/** Tells whether a run is still the latest one. A slow run that started earlier must not replace the results of a newer one. */
export class Latest {
  private readonly runs = new WeakMap<object, object>();

  /** Starts a run for a subject; the returned function tells whether it is still the latest run for that subject. */
  start(subject: object = this): () => boolean {
    const run = {};
    this.runs.set(subject, run);
    return () => this.runs.get(subject) === run;
  }

  /** Makes all runs that are still under way outdated, when their results are not wanted any more. */
  drop(): void {
    this.runs.delete(this);
  }
}

/**
 * Delays a function until its calls have paused for `wait` milliseconds; then it runs with the arguments of the last call.
 * With `first` it runs at the first call instead, and not again until the calls have paused.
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
 * Works off a list of steps and resolves with their results; the list is empty afterwards. A promise is awaited. A
 * function is called with the result before it (0 at the start), and what it returns is the step. Any other value is a
 * result. A result of exactly false rejects the sequence unless `stop` is off.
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
