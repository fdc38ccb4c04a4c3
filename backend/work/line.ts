/**
 * A line for slow work, apart from what everybody needs at once, such as logins and files. Those who have asked take turns, and each of
 * them has one thing done at a time: whoever wants much waits for himself.
 */
import { Refusal } from '../http/errors';
import { elsewhere } from './shares';

export class Line {
  private readonly waiting = new Map<string, (() => void)[]>();
  private readonly served = new Set<string>();

  /** `lanes`: how much is done at the same time; `longest`: how many works of one person may wait. */
  constructor(
    private readonly lanes: number,
    private readonly longest = 100,
  ) {}

  run<Result>(who: string, work: () => Promise<Result>): Promise<Result> {
    return elsewhere(() => this.wait(who, work));
  }

  private async wait<Result>(who: string, work: () => Promise<Result>): Promise<Result> {
    const own = this.waiting.get(who) ?? [];
    if (own.length >= this.longest) throw new Refusal(429, 'TooManyRequests', 'Too much of this is under way already');
    await new Promise<void>((begin) => {
      this.waiting.set(who, [...own, begin]);
      this.next();
    });
    try {
      return await work();
    } finally {
      this.served.delete(who);
      this.next();
    }
  }

  private next(): void {
    for (const [who, [begin, ...later]] of this.waiting) {
      if (this.served.size >= this.lanes) return;
      if (this.served.has(who)) continue;
      this.served.add(who);
      // Whoever was served goes to the end of the line with the rest of his work.
      this.waiting.delete(who);
      if (later.length) this.waiting.set(who, later);
      begin?.();
    }
  }
}
