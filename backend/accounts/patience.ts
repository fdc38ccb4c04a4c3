/** Makes whoever guesses passwords wait longer and longer, and whoever mistypes one hardly at all. */
import { setTimeout as pause } from 'node:timers/promises';
import { Refusal } from '../errors';

const FREE_ATTEMPTS = 4;
const LONGEST_PAUSE = 60_000;
/** Whoever would have to wait longer is told to come back. */
const LONGEST_WAIT = 4_000;
const FORGET_AFTER = 15 * 60_000;

export class Patience {
  private readonly attempts = new Map<string, { count: number; latest: number }>();

  /** Counts an attempt before it is made, so that many at once do not slip through. */
  async wait(key: string): Promise<void> {
    const now = Date.now();
    for (const [other, { latest }] of this.attempts) if (latest + FORGET_AFTER < now) this.attempts.delete(other);
    const { count, latest } = this.attempts.get(key) ?? { count: 0, latest: 0 };
    const delay = count < FREE_ATTEMPTS ? 0 : Math.min(LONGEST_PAUSE, 500 * 2 ** (count - FREE_ATTEMPTS));
    const start = Math.max(now, latest + delay);
    if (start - now > LONGEST_WAIT) throw new Refusal(429, 'TooManyRequests', 'TooManyRequests');
    this.attempts.set(key, { count: count + 1, latest: start });
    if (start > now) await pause(start - now);
  }

  succeeded(key: string): void {
    this.attempts.delete(key);
  }
}
