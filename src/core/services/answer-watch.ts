/**
 * Notices that the backend does not answer although the device has a network: in a lift, in a store room, or where the Wi-Fi
 * has no internet or wants a login first. One short question decides, as a long report or upload alone says nothing: it is
 * sent as soon as a request fails, or when nothing was answered for some seconds while something was asked.
 */

/** Seconds without any answer before the short question is sent, and again before the silence counts. */
const PATIENCE = 5;
/** The same until the first answer: at the start people see only the logo, though the device may have all that they need. */
const PATIENCE_AT_START = 3;
const LONGEST_PATIENCE = 40;
/** During a silence the question is asked again after these seconds. */
const AGAIN_AFTER = 5;
/**
 * If the backend answers within these seconds after the silence was noticed, the network was only slow. The client then waits
 * longer before it notices a silence again.
 */
const BRIEF = 3;

export class AnswerWatch {
  isSilent = false;
  private patience: number;
  /** Requests that wait for an answer. */
  private open = 0;
  /** Requests that have failed and wait for what the short question tells. */
  private failed: (() => void)[] = [];
  /** The short question was refused at once, which may have been a short disturbance. */
  private isRefused = false;
  private seconds = 0;
  private clock?: ReturnType<typeof setInterval>;
  private question?: AbortController;

  /** `ask` sends the short question. `onChange` is called when a silence begins and when it ends. */
  constructor(
    private readonly ask: (signal: AbortSignal) => Promise<unknown>,
    private readonly onChange: () => void,
    canWaitLess: boolean,
  ) {
    this.patience = canWaitLess ? PATIENCE_AT_START : PATIENCE;
  }

  begin(): void {
    this.open++;
    // Seconds are counted one by one: those in which the device slept, or was too busy to read answers, don't count.
    this.clock ??= setInterval(() => this.tick(), 1000);
  }

  end(): void {
    this.open--;
  }

  /** A request got no answer. Resolves when the backend is there all the same; otherwise the silence begins. */
  fail(): Promise<void> {
    return new Promise((resolve) => {
      this.failed.push(resolve);
      if (this.failed.length > 1) return;
      this.seconds = this.patience;
      this.inquire();
    });
  }

  hear(): void {
    const { isSilent, patience } = this;
    const isBrief = isSilent && !this.isRefused && this.seconds < BRIEF;
    // An answer that arrives now may have been sent before the network broke. Only the short question can tell.
    if (!this.failed.length) this.question?.abort();
    this.patience = isBrief ? Math.min(patience * 2, LONGEST_PATIENCE) : isSilent ? PATIENCE : Math.max(patience, PATIENCE);
    this.seconds = 0;
    if (isSilent) this.change(false);
  }

  /** Forgets a silence, as the device itself says that it has no network. */
  reset(): void {
    this.stop();
    this.isSilent = false;
  }

  /** Sends the short question, which ends a silence when it is answered, and begins one when it is refused. */
  inquire(): void {
    this.question?.abort();
    const question = (this.question = new AbortController());
    this.ask(question.signal).then(
      () => question.signal.aborted || this.settle(),
      () => question.signal.aborted || this.isSilent || this.change(true, true),
    );
  }

  private tick(): void {
    if (!this.isSilent && !this.open && !this.failed.length) return this.stop();
    this.seconds++;
    if (this.isSilent) {
      if (this.seconds % AGAIN_AFTER === 0 || (this.isRefused && this.seconds < BRIEF)) this.inquire();
    } else if (this.seconds === this.patience) {
      this.inquire();
    } else if (this.seconds >= 2 * this.patience) {
      this.change(true);
      this.inquire();
    }
  }

  /** The short question was answered. */
  private settle(): void {
    const { failed } = this;
    this.failed = [];
    this.hear();
    for (const goOn of failed) goOn();
  }

  private stop(): void {
    clearInterval(this.clock);
    this.clock = undefined;
    this.question?.abort();
    this.seconds = 0;
    for (const goOn of this.failed.splice(0)) goOn();
  }

  private change(isSilent: boolean, isRefused = false): void {
    this.isSilent = isSilent;
    this.isRefused = isRefused;
    this.seconds = 0;
    if (isSilent) this.failed = [];
    this.onChange();
  }
}
