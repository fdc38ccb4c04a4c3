/**
 * Limits what people without an account can set going: so much within a time, counted for instance by address, by recipient or by store.
 */

const MOST_REMEMBERED = 50_000;

export class Limits {
  /** For each thing that is counted, when it was taken. The latest one stands last. */
  private readonly taken = new Map<string, number[]>();

  /** Counts one more for each of these limits; false, and nothing counted, when one of them is reached. */
  take(limits: readonly (readonly [what: string, most: number, withinMs: number])[], now = Date.now()): boolean {
    const counted = limits.map(([what, most, withinMs]) => {
      const recent = (this.taken.get(what) ?? []).filter((at) => at > now - withinMs);
      return { what, recent, isFull: recent.length >= most };
    });
    if (counted.some(({ isFull }) => isFull)) return false;
    for (const { what, recent } of counted) {
      this.taken.delete(what);
      this.taken.set(what, [...recent, now]);
    }
    while (this.taken.size > MOST_REMEMBERED) this.taken.delete(this.taken.keys().next().value!);
    return true;
  }
}
