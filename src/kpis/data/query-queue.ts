/**
 * A queue for the many queries of a dashboard. Only a few run at the same time, as the backend has other work, too.
 * Visible charts come first.
 */

/** The card that waits for an answer. */
export interface Asker {
  isInSight(): boolean;
  /** Whether the card was closed, so that nobody needs the answer any more. */
  isGone(): boolean;
}

const MOST_AT_ONCE = 4;

/** The error for queries that nobody needed any more when their turn came. */
export class GivenUp extends Error {}

interface Waiting {
  asker?: Asker;
  start(): void;
  giveUp(): void;
}

export class QueryQueue {
  private readonly waiting: Waiting[] = [];
  private running = 0;

  run<T>(ask: () => Promise<T>, asker?: Asker): Promise<T> {
    return new Promise<T>((resolve, reject) => {
      const start = (): void => {
        this.running++;
        ask()
          .then(resolve, reject)
          .finally(() => {
            this.running--;
            this.next();
          });
      };
      this.waiting.push({ asker, start, giveUp: () => reject(new GivenUp('Nobody waits for this chart any more')) });
      this.next();
    });
  }

  private next(): void {
    while (this.running < MOST_AT_ONCE && this.waiting.length) {
      const seen = this.waiting.findIndex(({ asker }) => !asker || asker.isInSight());
      const [first] = this.waiting.splice(Math.max(seen, 0), 1);
      if (first.asker?.isGone()) first.giveUp();
      else first.start();
    }
  }
}
