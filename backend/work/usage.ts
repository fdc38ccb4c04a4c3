/**
 * Who is asking, and what he has used of what everybody shares. Whatever one login asks for counts together, by whichever way it comes, and
 * so does what is asked from one network with public links, or without any: people can make as many links as they like. What may be kept in
 * a day counts for each link, since many honest customers share a network.
 *
 * Whoever asks for much is not refused: his work takes turns with that of others (`turns.ts`), and his next request is read when there is
 * room for it in his part of the memory. Only what can't wait here has an `Allowance`, and waits with him until it goes on.
 */
import { AsyncLocalStorage } from 'node:async_hooks';
import { setTimeout as pause } from 'node:timers/promises';
import type { Caller, PublicLink } from '../backend';
import { tooMany } from '../http/errors';
import { networkOf } from '../http/network-of';
import { Semaphore } from './semaphore';

/**
 * The bytes that all requests of one share take at the same time, and again its unread answers, how many of its calls are worked on here,
 * and how many elsewhere.
 */
const MOST_BYTES = 64 * 1024 ** 2;
const [MOST_CALLS, MOST_AWAY] = [8, 32];
/** So much of what everybody may read begins at the same time. The people of a large office may all wait for it in the morning. */
const [MOST_BEGUN, WHOLE_OFFICE] = [16, 20_000];
/** In milliseconds: what goes out for longer keeps nothing else from beginning. */
const BEGUN_AFTER = 100;
/** So many bytes of his words reach others in a millisecond. Only what would take longer than this is waited for. */
const WORDS_A_MS = 10_000;
const LONGEST_SPEECH = 3_000;
/** Whatever is shorter takes as much time as so many bytes. */
const SHORTEST = 250;
/** When so many are known, those who use nothing any more are forgotten. */
const MANY = 10_000;

/** So much of something may be used in a time, in milliseconds. */
export interface Allowance {
  name: string;
  most: number;
  every: number;
}

const strangersQueries = new Semaphore(1);

export class Usage {
  /** He runs a company. */
  isAdmin = false;
  /** The bytes of his requests that are read. */
  readonly memory = new Semaphore(MOST_BYTES);
  /** Those of answers that he has not read yet. */
  readonly unread = new Semaphore(MOST_BYTES);
  readonly calls = new Semaphore(MOST_CALLS);
  readonly away = new Semaphore(MOST_AWAY);
  /** For queries that make much: one at a time, and one of all strangers. */
  readonly queries: Semaphore;
  private readonly beginning = new Semaphore(MOST_BEGUN, WHOLE_OFFICE);
  /** When all that he has said has reached everybody, at the usual speed. */
  private saidUntil = 0;
  private readonly used = new Map<string, { amount: number; until: number }>();

  /** `isOwn`: what the backend does by itself; `isOfStranger`: whoever has no login. */
  constructor(
    readonly isOwn = false,
    readonly isOfStranger = false,
  ) {
    this.queries = isOfStranger ? strangersQueries : new Semaphore(1);
  }

  /** Does work that counts as his, with all that follows from it. `hasLeft` tells whether he still waits for it. */
  run<Result>(work: () => Result, hasLeft?: () => boolean): Result {
    return current.run({ usage: this, hasLeft }, work);
  }

  /** The same for one of his calls: some are worked on, and the others wait for these. `link`: see `linkOf`. */
  async answer<Result>(work: () => Promise<Result>, asking: Pick<Asking, 'link' | 'hasLeft'> = {}): Promise<Result> {
    const call: Asking = { usage: this, ...asking, leave: await this.calls.take(1) };
    try {
      return await current.run(call, work);
    } finally {
      call.leave?.();
      call.isOver = true;
    }
  }

  /** Waits until one more thing may begin that everybody may read. Answers a function that is called at its end. */
  async begin(): Promise<() => void> {
    const leave = await this.beginning.take(1);
    setTimeout(leave, BEGUN_AFTER).unref();
    return leave;
  }

  /** Counts what he says to others, as often as it is kept or passed on. */
  say(bytes: number, times = 1): void {
    this.saidUntil = Math.max(this.saidUntil, performance.now()) + (Math.max(bytes, SHORTEST) * times) / WORDS_A_MS;
  }

  /** Resolves when he may say more. */
  async mayTalk(): Promise<void> {
    const left = (): number => this.saidUntil - performance.now() - LONGEST_SPEECH;
    while (left() > 0) await pause(left(), undefined, { ref: false });
  }

  /** Takes a part of what he may use in a time, or refuses it with the time when it goes on. Answers a function that gives it back. */
  take({ name, most, every }: Allowance, amount = 1): () => void {
    const now = performance.now();
    const known = this.used.get(name);
    const used = known && now < known.until ? known : { amount: 0, until: now + every };
    if (amount > 0 && used.amount + amount > most) throw tooMany(used.until - now);
    used.amount = Math.max(0, used.amount + amount);
    this.used.set(name, used);
    return () => {
      used.amount -= amount;
    };
  }

  /** How much of it he has used so far. */
  usedOf({ name }: Allowance): number {
    const { amount, until } = this.used.get(name) ?? { amount: 0, until: 0 };
    return performance.now() < until ? amount : 0;
  }

  get isIdle(): boolean {
    const now = performance.now();
    const isOver = [...this.used.values()].every(({ until }) => until < now);
    const rooms = [this.memory, this.unread, this.calls, this.beginning, this.queries];
    return isOver && rooms.every(({ isEmpty }) => isEmpty);
  }
}

interface Asking {
  usage: Usage;
  link?: Usage | undefined;
  hasLeft?: (() => boolean) | undefined;
  /** Lets the next call begin. */
  leave?: () => void;
  /** It waits for work that is done elsewhere. */
  isAway?: boolean;
  isOver?: boolean;
}

const current = new AsyncLocalStorage<Asking>();

const own = new Usage(true);
const usages = new Map<string, Usage>();
let tidyAt = MANY;

/** Does what follows from somebody's request: that is the backend's own work, and counts for nobody. */
export const asBackend = <Result>(work: () => Result): Result => own.run(work);

/** Whose work this is. */
export const currentUsage = (): Usage => current.getStore()?.usage ?? own;
export const currentLink = (): Usage | undefined => current.getStore()?.link;

/** Whether nobody waits any more for what is being done. What somebody has sent to be kept is kept all the same. */
export const hasLeft = (): boolean => current.getStore()?.hasLeft?.() ?? false;

/** Waits for work that is done elsewhere, by another process or another server. Meanwhile the next call of the same person goes on. */
export async function elsewhere<Result>(work: () => Promise<Result>): Promise<Result> {
  const call = current.getStore();
  if (!call?.leave || call.isAway || call.isOver) return work();
  call.isAway = true;
  call.leave();
  const comeBack = await call.usage.away.take(1);
  try {
    return await work();
  } finally {
    comeBack();
    call.isAway = false;
    if (!call.isOver) call.leave = await call.usage.calls.take(1);
    // Some work goes on after the answer.
    if (call.isOver) call.leave();
  }
}

/** A backend that starts knows nobody yet: specs start many in one process. */
export const forgetUsage = (): void => usages.clear();

const ofLink = ({ collectionName, id }: PublicLink, address: string): string =>
  address ? `links ${networkOf(address)}` : `link ${collectionName} ${id}`;

type Asker = Pick<Caller, 'userId' | 'link'> & Partial<Pick<Caller, 'isAdmin'>>;

/** `address`: where a request comes from. What the bearer of a link keeps here is counted without it. */
export function usageOf(caller: Asker, address = ''): Usage {
  const usage = knownUsageOf(caller, address);
  usage.isAdmin ||= caller.isAdmin === true;
  return usage;
}

/** What is kept for the bearer of a link. Everybody in a store has the one from its window: those from other networks don't use up theirs. */
export const linkOf = ({ link }: Asker, address: string): Usage | undefined =>
  link && usageNamed(`${ofLink(link, '')} ${networkOf(address)}`, true);

function knownUsageOf({ userId, link }: Asker, address: string): Usage {
  const who = link ? ofLink(link, address) : userId ? `user ${userId}` : `network ${networkOf(address)}`;
  return usageNamed(who, !userId || link !== undefined);
}

function usageNamed(who: string, isOfStranger: boolean): Usage {
  const known = usages.get(who);
  if (known) return known;
  if (usages.size >= tidyAt) {
    for (const [name, usage] of usages) if (usage.isIdle) usages.delete(name);
    tidyAt = Math.max(MANY, 2 * usages.size);
  }
  const usage = new Usage(false, isOfStranger);
  usages.set(who, usage);
  return usage;
}
