/**
 * The settings that a page has given to its list. Pages often create equal filters anew when they are drawn, so only a
 * different content counts as a change.
 */
import type { SimpleChanges } from '@angular/core';
import { isDeepEqual } from '@helpers/objects';

export class GivenSettings {
  private readonly values = new Map<string, unknown>();
  private readonly chosen = new Map<string, unknown>();

  /** Answers the settings that have changed, by name. `settings` contains many; those that are missing in it now are undefined. */
  take({ settings, ...changes }: SimpleChanges): Record<string, unknown> {
    const given = Object.fromEntries(Object.entries(changes).map(([name, { currentValue }]) => [name, currentValue]));
    const before = Object.fromEntries(Object.keys(settings?.previousValue ?? {}).map((name) => [name, undefined]));
    const all: Record<string, unknown> = { ...given, ...before, ...settings?.currentValue };
    const taken = Object.fromEntries(Object.entries(all).filter(([name, value]) => this.isNew(name, value)));
    const { displayTypes: offered } = taken as { displayTypes?: readonly unknown[] };
    const isGone = 'displayTypes' in taken && !offered?.includes(this.chosen.get('displayType'));
    // What the user has chosen goes when it is no longer offered.
    return isGone && this.chosen.delete('displayType') ? { ...taken, displayType: this.of('displayType') } : taken;
  }

  of(name: string): unknown {
    return this.values.get(name);
  }

  /** Notes settings that the user has changed. They stay when the page gives its former values again, or gives these back. */
  keep(settings: object): void {
    for (const [name, value] of Object.entries(settings)) this.chosen.set(name, value);
  }

  private isNew(name: string, value: unknown): boolean {
    const known = [this.values.get(name), ...(this.chosen.has(name) ? [this.chosen.get(name)] : [])];
    this.values.set(name, value);
    const isNew = !known.some((before) => (name === 'items' ? hasSameEntries(before, value) : isDeepEqual(before, value)));
    if (isNew) this.chosen.delete(name);
    return isNew;
  }
}

/** Compares rows only by identity, as there may be many. Changed rows are new objects. */
function hasSameEntries(a: unknown, b: unknown): boolean {
  if (!Array.isArray(a) || !Array.isArray(b)) return a === b;
  return a.length === b.length && a.every((entry, index) => entry === b[index]);
}
