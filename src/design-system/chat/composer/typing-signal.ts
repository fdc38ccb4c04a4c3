/** Milliseconds after which the others in a chat are told once more that somebody still types. */
const AGAIN = 5000;
const ENDS = 3000;

export class TypingSignal {
  private told = 0;
  private ending?: ReturnType<typeof setTimeout>;

  constructor(private readonly tell: (isTyping: boolean) => unknown) {}

  /** Called with each key. */
  go(): void {
    clearTimeout(this.ending);
    this.ending = setTimeout(() => this.end(), ENDS);
    if (Date.now() - this.told < AGAIN) return;
    this.told = Date.now();
    this.tell(true);
  }

  end(): void {
    clearTimeout(this.ending);
    if (this.told) this.tell(false);
    this.told = 0;
  }
}
