/** How much nameless people may set going: so much of a kind within a time, from one address, to one recipient, in one store. */

const MOST_REMEMBERED = 50_000;

export class Limits {
  /** When each was taken, by what is counted. The one that was taken last stands last. */
  private readonly taken = new Map<string, number[]>();

  /** Takes one for each of these, or none when one of them has had its share. */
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
