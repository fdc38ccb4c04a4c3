/** Makes whoever guesses passwords wait longer and longer, and whoever mistypes one hardly at all. */
import { setTimeout as pause } from 'node:timers/promises';
import { Refusal } from '../http/errors';
import { FairQueue } from '../work/fair-queue';
import { Recent } from '../work/recent';
import { networkOf } from '../http/network-of';

/**
 * So many attempts need no wait. `own`: for one name from one network. `doubted`: the same while that network is in doubt. `name`: for one
 * name from anywhere. `network`: for any names from one network.
 */
const FREE_ATTEMPTS = { own: 4, doubted: 1, name: 20, network: 60 };
const LONGEST_PAUSE = { own: 60_000, doubted: 15 * 60_000, name: 60_000, network: 60_000 };
/** If the wait would be longer than this, the request is refused instead. */
const LONGEST_WAIT = 4_000;
/** In milliseconds: failures are told so late where somebody guesses. */
const TOLD_AFTER = 1_000;
const FORGET_AFTER = 60 * 60_000;
/** Some of a company's people never find their password: every so often an attempt from their network is forgotten. */
const FORGET_ONE_AFTER = 15_000;
const MOST_REMEMBERED = 50_000;

type Scope = keyof typeof FREE_ATTEMPTS;
/** `isMadeUp`: nobody has the name. */
type Key = [scope: Scope, who: string, isMadeUp?: boolean];
interface Attempts {
  count: number;
  latest: number;
}

interface SignIn {
  username: string;
  address: string;
  /** How many people have this name. */
  people: number;
  /** The device, if somebody of this name has signed in there before. */
  knownDevice?: string;
}

export class Patience {
  /**
   * The attempts for each key, such as a user name. Names that somebody makes up are remembered apart: however many they are, they push out
   * none that has been guessed at.
   */
  private readonly attempts: Record<'own' | 'name' | 'network' | 'madeUp', Recent<Attempts>>;
  /** Passwords from networks in doubt are checked apart, so that many at once keep nobody else waiting. */
  private readonly doubted = new FairQueue(2, { isQuick: true, longest: 5_000 });

  constructor(mostRemembered = MOST_REMEMBERED) {
    const memory = () => new Recent<Attempts>(mostRemembered, FORGET_AFTER);
    this.attempts = { own: memory(), name: memory(), network: memory(), madeUp: memory() };
  }

  /** Counts an attempt before it is made, so that many at once do not slip through. */
  async wait(who: string): Promise<void> {
    await this.waitFor([['own', who]]);
  }

  succeeded(who: string): void {
    this.delete(['own', who]);
  }

  /**
   * Tries a password: `check` answers whose it is. On a device where this name has signed in before, only the attempts made there count.
   *
   * A company's people, its guests and whoever guesses share a network. When many names fail there, it is in doubt: each name has one
   * attempt left before it waits, and all who fail are told to wait. A right password is never refused for what was tried for other names.
   */
  async signIn<Person>(
    { username, address, people, knownDevice }: SignIn,
    check: () => Promise<Person | undefined>,
  ): Promise<Person | undefined> {
    const name = nameOf(username);
    const network = networkOf(address);
    const isInDoubt = !knownDevice && this.countOf(['network', network]) >= FREE_ATTEMPTS.network;
    const own: Key = [isInDoubt ? 'doubted' : 'own', `${name} ${knownDevice ?? network}`, !people];
    const attempt = async (): Promise<Person | undefined> => {
      await this.waitFor(knownDevice ? [own] : [own, ['name', name, !people]], knownDevice ? [] : [['network', network]]);
      if (!isInDoubt) return check();
      return people ? this.doubted.run(check) : undefined;
    };
    const found = await (isInDoubt ? toldLate(attempt) : attempt());
    if (found) this.forgive(name, own, knownDevice ? undefined : network, people > 1);
    return found;
  }

  /**
   * For forms that ask for a name alone: waits before the name is looked up. The answer can forgive the attempt altogether, or only for the
   * network. With `isToldAlike` nobody waits for others in his network; then the caller must not tell which names exist while the network is
   * in doubt.
   */
  async waitForName(username: string, address: string, isToldAlike = false) {
    const [name, network] = [nameOf(username), networkOf(address)];
    const own: Key = ['own', `${name} ${network}`];
    const all: Key = ['network', network];
    const isInDoubt = this.countOf(all) >= FREE_ATTEMPTS.network;
    await (isToldAlike ? this.waitFor([own, ['name', name]], [all]) : this.waitFor([own, ['name', name], all]));
    return {
      isInDoubt,
      forgive: () => {
        this.forgive(name, own, network);
      },
      forgiveNetwork: () => {
        this.count(['network', network], -1);
      },
    };
  }

  private forgive(name: string, own: Key, network?: string, isShared = false): void {
    const mistakes = isShared ? 1 : this.countOf(own);
    // Where several people share a name, the right password of one says nothing of those that were tried for the others.
    for (const key of [own, ['name', name]] satisfies Key[]) {
      if (isShared) this.count(key, -1);
      else this.delete(key);
    }
    if (network) this.count(['network', network], -mistakes);
  }

  /** Waits as long as the attempts for these keys demand. This attempt counts for them, and for `others`. */
  private async waitFor(keys: Key[], others: Key[] = []): Promise<void> {
    const now = performance.now();
    const start = Math.max(...keys.map((key) => this.startOf(key, now)));
    if (start - now > LONGEST_WAIT) throw tooMany();
    for (const key of [...keys, ...others]) this.count(key, 1, start);
    if (start > now) await pause(start - now);
  }

  private count(key: Key, by = 1, latest = performance.now()): void {
    // A network that has tried a million names is not in doubt for a year.
    const count = Math.min(Math.max(0, this.countOf(key) + by), key[0] === 'network' ? 2 * FREE_ATTEMPTS.network : Infinity);
    this.memoryOf(key).set(idOf(key), { count, latest });
  }

  private countOf(key: Key): number {
    const [scope] = key;
    const { count, latest } = this.memoryOf(key).get(idOf(key)) ?? { count: 0, latest: 0 };
    return scope === 'network' ? Math.max(0, count - Math.max(0, performance.now() - latest) / FORGET_ONE_AFTER) : count;
  }

  private startOf(key: Key, now: number): number {
    const [scope] = key;
    const over = this.countOf(key) - FREE_ATTEMPTS[scope];
    const delay = over < 0 ? 0 : Math.min(LONGEST_PAUSE[scope], 500 * 2 ** over);
    return Math.max(now, (this.memoryOf(key).get(idOf(key))?.latest ?? 0) + delay);
  }

  private delete(key: Key): void {
    this.memoryOf(key).delete(idOf(key));
  }

  private memoryOf([scope, , isMadeUp]: Key): Recent<Attempts> {
    return this.attempts[isMadeUp ? 'madeUp' : scope === 'doubted' ? 'own' : scope];
  }
}

/** Whoever fails is told so late, and the same whatever was wrong: that slows him down, and says nothing of the name. */
async function toldLate<Found>(attempt: () => Promise<Found | undefined>): Promise<Found> {
  const late = pause(TOLD_AFTER, undefined, { ref: false });
  const found = await attempt().catch((error: unknown) => {
    if (!(error instanceof Refusal)) throw error;
  });
  if (found) return found;
  await late;
  throw tooMany();
}

const nameOf = (username: string): string => username.trim().toLowerCase();
/** `own` and `doubted` count the same attempts. */
const idOf = ([scope, who]: Key): string => `${scope === 'doubted' ? 'own' : scope} ${who}`;
/** The message is the key of a text. */
export const tooMany = (message = 'TooManyRequests'): Refusal => new Refusal(429, 'TooManyRequests', message);
