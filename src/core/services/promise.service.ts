/** Helpers for promises: one after another, repeated after failures, or with a time limit. */
import { Injectable } from '@angular/core';
import { inTime } from '@core/platform/in-time';

type Step<Result> = Promise<Result> | ((previous?: Result) => Result | Promise<Result>);

@Injectable({ providedIn: 'root' })
export class PromiseService {
  /**
   * Runs each step when the one before has finished, and hands it that result. Resolves with all results in their order;
   * after the first failure no further step starts. Steps that are promises are running already and are only waited for.
   */
  async sequential<Result>(steps: Step<Result>[]): Promise<Result[]> {
    const results: Result[] = [];
    // A promise that fails before its turn is reported when its turn comes.
    for (const step of steps) if (typeof step !== 'function') step.catch(() => undefined);
    for (const step of steps) results.push(await (typeof step === 'function' ? step(results.at(-1)) : step));
    return results;
  }

  /** The same function, called again after a failure until it has had `tries` attempts. */
  retryOnFailure<Args extends unknown[], Result>(
    action: (...args: Args) => Result | Promise<Result>,
    tries = 3,
    delay = 300,
  ): (...args: Args) => Promise<Result> {
    return async (...args) => {
      for (let attempt = 1; ; attempt++) {
        try {
          return await action(...args);
        } catch (error) {
          if (attempt >= tries) throw error;
          await this.wait(delay);
        }
      }
    };
  }

  wait(ms: number): Promise<void> {
    return new Promise((resolve) => setTimeout(resolve, ms));
  }

  /** The promise's outcome, or a failure when it takes longer than `ms`. */
  promiseTimeout<Result>(ms: number, promise: Promise<Result>): Promise<Result> {
    return inTime(promise, ms);
  }
}
