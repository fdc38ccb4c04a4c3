/** The local database. What it holds is encrypted where the tenant asks for it. */
import { Injectable, inject } from '@angular/core';
import { keyValueStore } from '@core/platform/key-value-store';
import { SessionService } from '@core/session/session.service';
import { LogService } from './log.service';

/** Marks an encrypted value. */
const ENCRYPTED = 'ZUVEXASEC__';

@Injectable({ providedIn: 'root' })
export class LocalForageService {
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);
  private lastWrite: Promise<unknown> = Promise.resolve();

  /**
   * The value, or null without one. Encrypted values are read whatever the tenant asks for now. A value that cannot be read
   * counts as missing, so that the client can go on without it.
   */
  async get<T = unknown>(key: string): Promise<T | null> {
    try {
      const stored = await keyValueStore.get(key);
      if (typeof stored !== 'string' || !stored.startsWith(ENCRYPTED)) return (stored || null) as T | null;
      const { decryptValue } = await import('@core/platform/encrypted-value');
      return (await decryptValue(stored.slice(ENCRYPTED.length))) as T;
    } catch (error) {
      this.log.error(`The local database does not give "${key}".`, error);
      return null;
    }
  }

  /**
   * Stores a value, encrypted if the tenant asks for that. Empty values are stored as they are. False when the device does not
   * take it: then it lasts as long as the page.
   */
  async set(key: string, value: unknown): Promise<boolean> {
    return keyValueStore.keep(key, await this.inTurn(this.session.tenant?.encryptLocalDb ? encrypted(value) : value));
  }

  async remove(key: string): Promise<void> {
    await this.inTurn();
    await keyValueStore.remove(key);
  }

  async clear(): Promise<void> {
    await this.inTurn();
    await keyValueStore.clear();
  }

  getKeys(): Promise<string[]> {
    return keyValueStore.keys();
  }

  /** The kind of database that the browser offers; null before its first use. */
  getDriver(): string | null {
    return keyValueStore.driver;
  }

  /** Keeps writes in order: encrypting takes time, and a later removal that overtakes it would leave the value in place. */
  private inTurn(value?: unknown): Promise<unknown> {
    const turn = Promise.all([value, this.lastWrite]).then(([ready]) => ready);
    this.lastWrite = turn.catch(() => undefined);
    return turn;
  }
}

async function encrypted(value: unknown): Promise<string | null> {
  if (!value) return null;
  const { encryptValue } = await import('@core/platform/encrypted-value');
  return ENCRYPTED + (await encryptValue(value));
}
