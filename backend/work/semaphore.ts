import { tooMany } from '../http/errors';

/** So many wait for room, unless it is said otherwise. Each of them is small, since nothing of it is read yet. */
const MOST_WAITING = 1_000;
/** In milliseconds, for those who come when so many wait. */
const AGAIN_AFTER = 5_000;

/** Semaphore for what is under way. Whatever finds none waits until something else gives its own back. */
export class Semaphore {
  private taken = 0;
  private readonly waiting: { size: number; begin: () => void }[] = [];

  constructor(
    private readonly most: number,
    private readonly mostWaiting = MOST_WAITING,
  ) {}

  get isEmpty(): boolean {
    return !this.taken;
  }

  get isFull(): boolean {
    return this.taken >= this.most;
  }

  /** Answers a function that gives the room back. */
  async take(size: number): Promise<() => void> {
    if (this.waiting.length >= this.mostWaiting) throw tooMany(AGAIN_AFTER);
    if (this.waiting.length || !this.fits(size)) await new Promise<void>((begin) => this.waiting.push({ size, begin }));
    else this.taken += size;
    return this.backOnce(size);
  }

  /** Takes what is used already, whether or not there is room for it. */
  add(size: number): () => void {
    this.taken += size;
    return this.backOnce(size);
  }

  private backOnce(size: number): () => void {
    let isTaken = true;
    return () => {
      if (!isTaken) return;
      isTaken = false;
      this.taken -= size;
      for (let [next] = this.waiting; next && this.fits(next.size); [next] = this.waiting) {
        this.taken += next.size;
        this.waiting.shift();
        next.begin();
      }
    };
  }

  /** What is larger than the whole room has it for itself. */
  private fits(size: number): boolean {
    return !this.taken || this.taken + size <= this.most;
  }
}
