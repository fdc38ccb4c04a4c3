/** Keeps a property's value beyond the page: `@Persist('dark-theme') isDark: boolean | null`. */
import { keyValueStore } from './key-value-store';
import { isForGuests } from './runtime';

/** The functions by which properties take over a value that another tab has stored, by the keys of the properties. */
const followers = new Map<string, () => void>();

/**
 * The value is kept as JSON in local storage, or as it is in the local database with `useDatabase`; from there it arrives
 * later and `onLoad` is told. It belongs to the class, so all instances share it, and tabs follow each other as long as
 * `follows` agrees; a tab that does not keeps its changes to itself.
 *
 * The first assignment before any reading counts as the class's own default and gives way to the stored value, unless
 * `force` is set. Undefined is never stored, and a value that cannot be stored lasts as long as the page. On pages for guests this
 * holds for all values of the session, and nothing that is stored of it is read there.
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
