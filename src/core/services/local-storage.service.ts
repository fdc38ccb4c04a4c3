/** Small values that stay when the page is closed. */
import { Injectable } from '@angular/core';

/** The key of the chosen server, which stays when all other values are removed. */
const SERVER = 'SERVER';

@Injectable({ providedIn: 'root' })
export class LocalStorageService {
  private readonly storage = findStorage();

  /** The text as it was stored, false without one. */
  get(key: string): string | false {
    return this.storage.getItem(key) ?? false;
  }

  /** Stores a text. When there is no room, it is not kept. */
  set(key: string, value: string): void {
    try {
      this.storage.setItem(key, value);
    } catch {
      // The storage is full.
    }
  }

  getObject<T = unknown>(key: string): T | null {
    return JSON.parse(this.storage.getItem(key) ?? 'null') as T | null;
  }

  setObject(key: string, value: unknown): void {
    this.set(key, JSON.stringify(value ?? null));
  }

  remove(key: string): void {
    this.storage.removeItem(key);
  }

  clear(): void {
    const server = this.get(SERVER);
    this.storage.clear();
    if (server) this.set(SERVER, server);
  }
}

function findStorage(): Storage {
  let storage: Storage | undefined;
  try {
    storage = globalThis.localStorage;
  } catch {
    // The browser forbids it.
  }
  if (!storage) throw new Error('Current browser does not support Local Storage');
  return storage;
}
