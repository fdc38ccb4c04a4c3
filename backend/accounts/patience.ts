/** Makes whoever guesses passwords wait longer and longer, and whoever mistypes one hardly at all. */
import { setTimeout as pause } from 'node:timers/promises';
import { Refusal } from '../errors';

/**
 * How many attempts are free before anybody waits: for one name from one address, for a name from anywhere, for any names from one address.
 */
const FREE_ATTEMPTS = { own: 4, name: 20, address: 60 };
const LONGEST_PAUSE = 60_000;
/** If the wait would be longer than this, the request is refused instead. */
const LONGEST_WAIT = 4_000;
const FORGET_AFTER = 15 * 60_000;
const MOST_REMEMBERED = 50_000;

type Scope = keyof typeof FREE_ATTEMPTS;
type Key = [scope: Scope, who: string];

export class Patience {
  /** The attempts for each key, such as a user name. The latest is last in the map, so that the oldest can be forgotten first. */
  private readonly attempts = new Map<string, { count: number; latest: number }>();

  /** Counts an attempt before it is made, so that many at once do not slip through. */
  async wait(who: string): Promise<void> {
    await this.waitFor([['own', who]]);
  }

  /**
   * Answers a function that forgives the attempt once the password was right. On a device where this name has signed in before, only the
   * attempts made there count. Where several people share a name, the right password of one says nothing of those that were tried for the
   * others.
   */
  async waitForSignIn(
    username: string,
    address: string,
    { knownDevice, isShared = false }: { knownDevice?: string; isShared?: boolean } = {},
  ): Promise<() => void> {
    const name = username.trim().toLowerCase();
    const own: Key = ['own', `${name} ${knownDevice ?? address}`];
    const keys: Key[] = knownDevice ? [own] : [own, ['name', name], ['address', address]];
    await this.waitFor(keys);
    return () => {
      for (const [scope, who] of keys) {
        const key = `${scope} ${who}`;
        const attempts = this.attempts.get(key);
        if (!isShared && scope !== 'address') this.attempts.delete(key);
        else if (attempts) attempts.count--;
      }
    };
  }

  succeeded(who: string): void {
    this.attempts.delete(`own ${who}`);
  }

  private async waitFor(keys: Key[]): Promise<void> {
    const now = Date.now();
    this.forget(now);
    const start = Math.max(...keys.map((key) => this.startOf(key, now)));
    if (start - now > LONGEST_WAIT) throw new Refusal(429, 'TooManyRequests', 'TooManyRequests');
    for (const [scope, who] of keys) {
      const key = `${scope} ${who}`;
      const { count } = this.attempts.get(key) ?? { count: 0 };
      this.attempts.delete(key);
      this.attempts.set(key, { count: count + 1, latest: start });
    }
    if (start > now) await pause(start - now);
  }

  private startOf([scope, who]: Key, now: number): number {
    const { count, latest } = this.attempts.get(`${scope} ${who}`) ?? { count: 0, latest: 0 };
    const free = FREE_ATTEMPTS[scope];
    const delay = count < free ? 0 : Math.min(LONGEST_PAUSE, 500 * 2 ** (count - free));
    return Math.max(now, latest + delay);
  }

  private forget(now: number): void {
    for (const [key, { latest }] of this.attempts) {
      if (latest + FORGET_AFTER >= now && this.attempts.size <= MOST_REMEMBERED) return;
      this.attempts.delete(key);
    }
  }
}
