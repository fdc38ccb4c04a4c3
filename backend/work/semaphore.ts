import { tooMany } from '../http/errors';

/** So many may wait, unless the constructor says otherwise. They take little memory, since their bodies are not read yet. */
const MOST_WAITING = 1_000;
/** In milliseconds: whoever is refused because too many wait may try again after this time. */
const AGAIN_AFTER = 5_000;

/** Bounds how much is under way at the same time. What finds no room waits until something else is done, in the order of arrival. */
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

  /** Counts what is in use already, even if there is no room for it. */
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

  /** What is larger than all the room runs alone. */
  private fits(size: number): boolean {
    return !this.taken || this.taken + size <= this.most;
  }
}
