/**
 * A queue for slow work, such as passwords, pictures and sheets. People take turns in it: next comes whoever has used least of its time in the last
 * minutes, and each person has one work done at a time. All strangers together count as one person, and leave one lane to people with a login.
 * Work is left out when nobody waits for its result any more.
 */
import { Refusal, tooMany } from '../http/errors';
import { currentUsage, elsewhere, hasLeft, type Usage } from './usage';

/** In milliseconds: after so long, half of what somebody has used is forgotten. */
const HALF_LIFE = 60_000;

class Used {
  private amount = 0;
  private at = 0;

  get lately(): number {
    return this.amount * 2 ** ((this.at - performance.now()) / HALF_LIFE);
  }

  add(amount: number): void {
    this.amount = this.lately + amount;
    this.at = performance.now();
  }
}

interface FairQueueOptions {
  /** How many works of one person may wait. */
  longest?: number;
  /** All works take the same short time, so one person may use all lanes. Only failed works count, and each network of strangers counts alone. */
  isQuick?: boolean;
}

/** So many works of one person wait, unless it is said otherwise. */
const LONGEST = 100;
/** In milliseconds: by then, one of them is probably done. */
const AGAIN_AFTER = 5_000;

export class HasLeft extends Refusal {
  constructor() {
    super(400, 'ValidationError', 'Nobody waits for this any more');
  }
}

export class FairQueue {
  /** In the order in which they have come. */
  private readonly waiting = new Map<Usage, (() => void)[]>();
  private readonly served: Usage[] = [];
  private readonly used = new WeakMap<Usage, Used>();
  private readonly usedByStrangers = new Used();

  /** `lanes`: how much is done at the same time. */
  constructor(
    private readonly lanes: number,
    private readonly options: FairQueueOptions = {},
  ) {}

  run<Result>(work: () => Promise<Result>): Promise<Result> {
    return elsewhere(() => this.wait(currentUsage(), work));
  }

  private async wait<Result>(usage: Usage, work: () => Promise<Result>): Promise<Result> {
    const own = this.waiting.get(usage) ?? [];
    if (own.length >= (this.options.longest ?? LONGEST)) throw tooMany(AGAIN_AFTER);
    await new Promise<void>((begin) => {
      own.push(begin);
      this.waiting.set(usage, own);
      this.next();
    });
    const start = performance.now();
    let result: Result | undefined;
    try {
      if (hasLeft()) throw new HasLeft();
      return (result = await work());
    } finally {
      const used = this.options.isQuick ? Number(!result) : performance.now() - start;
      this.usedOf(usage).add(used);
      if (usage.isOfStranger) this.usedByStrangers.add(used);
      this.served.splice(this.served.indexOf(usage), 1);
      this.next();
    }
  }

  private next(): void {
    while (this.served.length < this.lanes) {
      let first: Usage | undefined;
      let least = Infinity;
      for (const usage of this.waiting.keys()) {
        const used = this.usedOf(usage).lately + (usage.isOfStranger && !this.options.isQuick ? this.usedByStrangers.lately : 0);
        if (used < least && this.mayBegin(usage)) [first, least] = [usage, used];
      }
      if (!first) return;
      const own = this.waiting.get(first)!;
      const begin = own.shift()!;
      this.waiting.delete(first);
      if (own.length) this.waiting.set(first, own);
      this.served.push(first);
      begin();
    }
  }

  private mayBegin(usage: Usage): boolean {
    if (this.options.isQuick) return true;
    const strangers = this.served.filter(({ isOfStranger }) => isOfStranger).length;
    return !this.served.includes(usage) && !(usage.isOfStranger && strangers > 0 && strangers >= this.lanes - 1);
  }

  private usedOf(usage: Usage): Used {
    const used = this.used.get(usage) ?? new Used();
    this.used.set(usage, used);
    return used;
  }
}
