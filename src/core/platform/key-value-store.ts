/** Large values by key: the device's database, opened at the first use. */
import { inTime } from './in-time';
import { endTransactionsWhenLeft } from './left-transactions';
import { once } from './once';
import { isForGuests } from './runtime';

const OPENING_TIMEOUT = 10_000;

export class KeyValueStore {
  private driverName: string | null = null;
  /** Values that the device could not store, for as long as the page is open. */
  readonly held = new Map<string, unknown>();

  /** Stores of different names share nothing. The one without a name is the client's local database. */
  constructor(private readonly name?: string) {}

  /** The kind of database that was found; null until the store is open. */
  get driver(): string | null {
    return this.driverName;
  }

  /** Null when there is no value. */
  async get<T = unknown>(key: string): Promise<T | null> {
    if (this.held.has(key)) return this.held.get(key) as T;
    return (await this.open()).getItem<T>(key);
  }

  async set(key: string, value: unknown): Promise<void> {
    await (await this.open()).setItem(key, value);
    this.held.delete(key);
  }

  /**
   * Like `set`, but never fails. False when the device can't store the value: it is then kept in memory until the page is closed.
   */
  async keep(key: string, value: unknown): Promise<boolean> {
    try {
      await this.set(key, value);
      return true;
    } catch {
      this.held.set(key, structuredClone(value));
      return false;
    }
  }

  async remove(key: string): Promise<void> {
    this.held.delete(key);
    await (await this.open()).removeItem(key);
  }

  async clear(): Promise<void> {
    this.held.clear();
    await (await this.open()).clear();
  }

  async keys(): Promise<string[]> {
    return [...new Set([...(await (await this.open()).keys()), ...this.held.keys()])];
  }

  /** A database that another page holds open may never open here, so waiting ends after a while. The next call tries again. */
  readonly open = once(() => inTime(this.start(), OPENING_TIMEOUT, 'The local database does not open.'));

  private async start(): Promise<LocalForage> {
    endTransactionsWhenLeft();
    const { default: engine } = await import('localforage');
    const store = this.name ? engine.createInstance({ name: this.name }) : engine;
    await store.ready();
    this.driverName = store.driver();
    return store;
  }
}

/** Pages for guests have one of their own, as they may bring the texts of another company. */
export const keyValueStore = new KeyValueStore(isForGuests ? 'guests' : undefined);
