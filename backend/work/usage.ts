/**
 * Who is asking, and how much he uses of what all people need: time, memory, room on the disk. All requests of one login count together. So do
 * all requests from one network without a login or with public links, since people can make as many links as they like.
 *
 * Whoever asks for much is not refused. His work takes turns with that of others (`turns.ts`), and his next request waits until his earlier ones
 * leave room in the memory. Only what can't wait in the backend has an `Allowance`: the client keeps it and tries again later.
 */
import { AsyncLocalStorage } from 'node:async_hooks';
import { setTimeout as pause } from 'node:timers/promises';
import type { Caller, PublicLink } from '../backend';
import { tooMany } from '../http/errors';
import { networkOf } from '../http/network-of';
import { noteWorkFor } from './at-work';
import { Semaphore } from './semaphore';

/** The requests of one login take at most so many bytes of memory at the same time, and its unread answers as many again. */
const MOST_BYTES = 64 * 1024 ** 2;
/** Eight of its calls are worked on at the same time, and 32 more may wait for other processes or servers. */
const [MOST_CALLS, MOST_AWAY] = [8, 32];
/** At most 16 public requests from one network start at the same time; 20,000 may wait. */
const [MOST_BEGUN, WHOLE_OFFICE] = [16, 20_000];
/** In milliseconds: after so long, the next public request starts, although the answer to this one has not left yet. */
const BEGUN_AFTER = 100;
/** Messages reach others at this speed, in bytes a millisecond. Whoever has sent more than that takes in three seconds waits. */
const WORDS_A_MS = 10_000;
const LONGEST_SPEECH = 3_000;
/** A shorter message counts as so many bytes. */
const SHORTEST = 250;
/** When there are so many, those that use nothing at the moment are deleted. */
const MANY = 10_000;

/** How much of something may be used in a time, which is in milliseconds. */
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
  /** Large queries run one at a time for each login, and one at a time for all strangers together. */
  readonly queries: Semaphore;
  private readonly beginning = new Semaphore(MOST_BEGUN, WHOLE_OFFICE);
  /** The moment at which all his messages have reached everybody, at the speed above. */
  private saidUntil = 0;
  private readonly used = new Map<string, { amount: number; until: number }>();

  /** `isOwn`: what the backend does by itself; `isOfStranger`: whoever has no login. */
  constructor(
    readonly isOwn = false,
    readonly isOfStranger = false,
    readonly name = 'itself',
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
    noteWorkFor(this.name);
    try {
      return await current.run(call, work);
    } finally {
      call.leave?.();
      call.isOver = true;
    }
  }

  /** Waits until one more public request may start. Answers a function that is to be called at its end. */
  async begin(): Promise<() => void> {
    const leave = await this.beginning.take(1);
    setTimeout(leave, BEGUN_AFTER).unref();
    return leave;
  }

  /** Counts a message. `times`: how often it is stored and passed on. */
  say(bytes: number, times = 1): void {
    this.saidUntil = Math.max(this.saidUntil, performance.now()) + (Math.max(bytes, SHORTEST) * times) / WORDS_A_MS;
  }

  /** Resolves when he may send more messages. */
  async mayTalk(): Promise<void> {
    const left = (): number => this.saidUntil - performance.now() - LONGEST_SPEECH;
    while (left() > 0) await pause(left(), undefined, { ref: false });
  }

  /** Counts `amount` against what he may use. Too much is refused, with the time to wait. Answers a function that gives the amount back. */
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

/** `address`: where the request comes from. Without it, each public link counts for itself. */
export function usageOf(caller: Asker, address = ''): Usage {
  const usage = knownUsageOf(caller, address);
  usage.isAdmin ||= caller.isAdmin === true;
  return usage;
}

/** Counts what is stored by a public link from one network. Many customers use the link in a store's window, and one of them must not stop all. */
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
  const usage = new Usage(false, isOfStranger, who);
  usages.set(who, usage);
  return usage;
}
