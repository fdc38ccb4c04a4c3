/** Keys of rows that stay with their items, whatever the order. */

const identities = new WeakMap<object, number>();
let count = 0;

export function itemKey(item: unknown): string {
  if (typeof item !== 'object' || item === null) return `${typeof item} ${String(item)}`;
  const { _id } = item as { _id?: unknown };
  if (typeof _id === 'string') return _id;
  if (!identities.has(item)) identities.set(item, ++count);
  return String(identities.get(item));
}

/** A record that stands several times in a list has a key for each time. */
export function itemKeys(items: readonly unknown[]): string[] {
  const times = new Map<string, number>();
  return items.map((item) => {
    const key = itemKey(item);
    const time = times.get(key) ?? 0;
    times.set(key, time + 1);
    return time ? `${key} ${time}` : key;
  });
}

/** True when these rows stand in the list as they did: one after the other. */
export function isRunOf(keys: readonly string[], run: readonly string[]): boolean {
  const start = keys.indexOf(run[0]);
  return start >= 0 && run.every((key, index) => keys[start + index] === key);
}
