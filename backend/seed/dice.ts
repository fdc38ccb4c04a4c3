/** Random numbers that are the same for the same word, so that a drawing looks alike at every start. */
export class Dice {
  private state: number;

  constructor(word: string) {
    this.state = 2166136261;
    for (const letter of word) this.state = Math.imul(this.state ^ letter.charCodeAt(0), 16777619);
  }

  /** A number from 0 to 1. */
  roll(): number {
    this.state = (this.state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  }

  between(low: number, high: number): number {
    return low + this.roll() * (high - low);
  }

  pick<T>(values: readonly T[]): T {
    return values[Math.floor(this.roll() * values.length)]!;
  }
}
