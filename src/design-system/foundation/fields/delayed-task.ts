/** A task that runs after a pause, or earlier when asked. A new task replaces the one that waits. */
export class DelayedTask {
  private timer?: ReturnType<typeof setTimeout>;
  private task?: () => Promise<void>;

  get isWaiting(): boolean {
    return this.task !== undefined;
  }

  /** Without a pause, the task runs at once. */
  put(task: () => Promise<void>, wait = 0): void {
    this.drop();
    this.task = task;
    if (wait > 0) this.timer = setTimeout(() => void this.finish(), wait);
    else void this.finish();
  }

  async finish(): Promise<void> {
    const { task } = this;
    this.drop();
    await task?.();
  }

  drop(): void {
    clearTimeout(this.timer);
    this.task = undefined;
  }
}
