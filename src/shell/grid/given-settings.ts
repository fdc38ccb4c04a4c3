/**
 * What a page has set on its list. Pages make equal filters anew whenever they draw, so only what differs by content counts
 * as a change.
 */
import type { SimpleChanges } from '@angular/core';
import { isDeepEqual } from '@design-system/foundation/helpers/objects';

export class GivenSettings {
  private readonly values = new Map<string, unknown>();

  /** Answers what changed, by name; `settings` holds many at once, and what is gone from there is undefined. */
  take({ settings, ...changes }: SimpleChanges): Record<string, unknown> {
    const given = Object.fromEntries(Object.entries(changes).map(([name, { currentValue }]) => [name, currentValue]));
    const before = Object.fromEntries(Object.keys(settings?.previousValue ?? {}).map((name) => [name, undefined]));
    const all: Record<string, unknown> = { ...given, ...before, ...settings?.currentValue };
    return Object.fromEntries(Object.entries(all).filter(([name, value]) => this.isNew(name, value)));
  }

  of(name: string): unknown {
    return this.values.get(name);
  }

  /** The user has changed these, and the page may hand the same back. */
  keep(settings: object): void {
    for (const [name, value] of Object.entries(settings)) this.values.set(name, value);
  }

  private isNew(name: string, value: unknown): boolean {
    const before = this.values.get(name);
    this.values.set(name, value);
    return !(name === 'items' ? hasSameEntries(before, value) : isDeepEqual(before, value));
  }
}

/** Rows may be many, and come as new objects when they change. */
function hasSameEntries(a: unknown, b: unknown): boolean {
  if (!Array.isArray(a) || !Array.isArray(b)) return a === b;
  return a.length === b.length && a.every((entry, index) => entry === b[index]);
}
