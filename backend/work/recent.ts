/**
 * Remembers what is set for a time at least, and for twice that time at most; without a time, as long as there is room. There is room for so
 * many, or twice as many: the oldest are forgotten together, as a map in which the first one is deleted again and again becomes slow.
 */
export class Recent<Value> {
  private latest = new Map<string, Value>();
  private former = new Map<string, Value>();
  private since = performance.now();

  constructor(
    private readonly most: number,
    private readonly ms = Infinity,
  ) {}

  get(key: string): Value | undefined {
    this.forget();
    return this.latest.get(key) ?? this.former.get(key);
  }

  set(key: string, value: Value): void {
    this.forget();
    this.latest.set(key, value);
  }

  delete(key: string): void {
    this.latest.delete(key);
    this.former.delete(key);
  }

  private forget(): void {
    const age = performance.now() - this.since;
    if (age < this.ms && this.latest.size < this.most) return;
    this.former = age < 2 * this.ms ? this.latest : new Map<string, Value>();
    this.latest = new Map();
    this.since = performance.now();
  }
}
