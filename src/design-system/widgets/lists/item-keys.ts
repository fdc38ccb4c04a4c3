/** Gives each row of a list a key that stays with its item when the order changes. */

const identities = new WeakMap<object, number>();
let count = 0;

export function itemKey(item: unknown): string {
  if (typeof item !== 'object' || item === null) return `${typeof item} ${String(item)}`;
  const { _id } = item as { _id?: unknown };
  if (typeof _id === 'string') return _id;
  if (!identities.has(item)) identities.set(item, ++count);
  return String(identities.get(item));
}

/** A record that is several times in a list gets another key each time. */
export function itemKeys(items: readonly unknown[]): string[] {
  const times = new Map<string, number>();
  return items.map((item) => {
    const key = itemKey(item);
    const time = times.get(key) ?? 0;
    times.set(key, time + 1);
    return time ? `${key} ${time}` : key;
  });
}

/** Whether these rows still stand in the list one after the other. */
export function isRunOf(keys: readonly string[], run: readonly string[]): boolean {
  const start = keys.indexOf(run[0]);
  return start >= 0 && run.every((key, index) => keys[start + index] === key);
}
