/** Keeps a property's value beyond the page: `@Persist('dark-theme') isDark: boolean | null`. */
import { keyValueStore } from './key-value-store';
import { isForGuests } from './runtime';

/** The functions by which properties take over a value that another tab has stored, by the keys of the properties. */
const followers = new Map<string, () => void>();

/**
 * Stores the value as JSON in local storage or, with `useDatabase`, as it is in the local database. From there it arrives later,
 * and `onLoad` is called. All instances of the class share the value. So do all tabs, as long as `follows` returns true; a tab in
 * which it returns false keeps its changes to itself. If a value is assigned before it was ever read, it is taken for the default
 * of the class: a stored value replaces it, unless `force` is set. Undefined is never stored, and a value that can't be stored
 * lasts as long as the page. Pages for guests neither read nor store values of the session.
 */
export function Persist(
  key?: string,
  useDatabase = false,
  onLoad?: (value: unknown) => void,
  force = false,
  follows = () => true,
) {
  return (target: object, property: string): void => {
    if (typeof window === 'undefined') return;
    const name = key ?? property;
    let value: unknown = null;
    let isKnown = false;
    let isRead = false;
    const isApart = isForGuests && name.startsWith('session.');
    const read = (): void => {
      value = isApart ? null : storedValue(name);
      isKnown = true;
    };

    if (useDatabase) {
      void keyValueStore.get(name).then(
        (stored) => {
          if (!isKnown) value = stored;
          onLoad?.(value);
        },
        () => undefined,
      );
    } else if (!isApart) {
      followers.set(name, () => follows() && read());
    }

    Object.defineProperty(target, property, {
      configurable: true,
      get() {
        if (!isKnown && !useDatabase) read();
        isRead = true;
        return value;
      },
      set(next: unknown) {
        if (next === undefined) return;
        const isDefault = !isRead && !force;
        isRead = true;
        if (isDefault) return;
        isKnown = true;
        value = next;
        if (useDatabase) void keyValueStore.set(name, next).catch(() => undefined);
        else if (!isApart && follows()) store(name, next);
      },
    });
  };
}

function storedValue(name: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(name) ?? 'null');
  } catch {
    return null;
  }
}

function store(name: string, value: unknown): void {
  try {
    localStorage.setItem(name, JSON.stringify(value));
  } catch {
    // Full or forbidden: the value lasts as long as the page.
  }
}

if (typeof window !== 'undefined') {
  addEventListener('storage', ({ key, storageArea }) => {
    if (storageArea !== localStorage) return;
    for (const [name, follow] of followers) if (key === null || key === name) follow();
  });
}
