/**
 * The countdown of a timed quiz. The time goes on while the form is removed from the page, but `onTick` and `onEnd` are only
 * called while it is there.
 */
const SECOND = 1000;

export class TimeLimit {
  /** The remaining seconds. */
  left?: number;
  private timer?: ReturnType<typeof setInterval>;
  private pausedAt = 0;

  constructor(
    private readonly onTick: () => void,
    private readonly onEnd: () => void,
  ) {}

  start(seconds: number): void {
    this.left = seconds;
    this.pausedAt = Date.now();
    this.resume();
  }

  resume(): void {
    if (this.left === undefined || this.timer) return;
    const missed = Math.floor((Date.now() - this.pausedAt) / SECOND);
    this.left = Math.max(this.left - missed, -1);
    this.timer = setInterval(() => this.tick(), SECOND);
  }

  pause(): void {
    if (!this.timer) return;
    clearInterval(this.timer);
    this.timer = undefined;
    this.pausedAt = Date.now();
  }

  private tick(): void {
    this.left = (this.left ?? 0) - 1;
    // The countdown ends one second after it has shown 0.
    if (this.left >= -1) {
      this.onTick();
      return;
    }
    this.pause();
    this.left = undefined;
    this.onEnd();
  }
}
