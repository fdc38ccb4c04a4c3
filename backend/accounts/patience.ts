/** Makes whoever guesses passwords wait longer and longer, and whoever mistypes one hardly at all. */
import { setTimeout as pause } from 'node:timers/promises';
import { Refusal } from '../errors';

const FREE_ATTEMPTS = 4;
const LONGEST_PAUSE = 60_000;
/** Whoever would have to wait longer is told to come back. */
const LONGEST_WAIT = 4_000;
const FORGET_AFTER = 15 * 60_000;

export class Patience {
  private readonly failures = new Map<string, { count: number; until: number }>();

  async wait(attempt: string): Promise<void> {
    const left = (this.failures.get(attempt)?.until ?? 0) - Date.now();
    if (left > LONGEST_WAIT) throw new Refusal(429, 'TooManyRequests', 'TooManyRequests');
    if (left > 0) await pause(left);
  }

  failed(attempt: string): void {
    const now = Date.now();
    for (const [key, { until }] of this.failures) if (until + FORGET_AFTER < now) this.failures.delete(key);
    const count = (this.failures.get(attempt)?.count ?? 0) + 1;
    const delay = count < FREE_ATTEMPTS ? 0 : Math.min(LONGEST_PAUSE, 500 * 2 ** (count - FREE_ATTEMPTS));
    this.failures.set(attempt, { count, until: now + delay });
  }

  succeeded(attempt: string): void {
    this.failures.delete(attempt);
  }
}
