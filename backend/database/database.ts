/** Every collection of every tenant. Nothing is checked here: `records/` does that for callers from outside. */
import type { EntityBase } from '@contract/wire';
import type { Change, Database } from '../backend';
import { StoredCollection } from './collection';
import { parseCollectionName } from './names';
import { Storage } from './storage';

type Listener = (change: Change) => void;

export class LocalDatabase implements Database {
  private readonly collections = new Map<string, StoredCollection>();
  private readonly listeners = new Map<string, Listener[]>();
  private readonly storage: Storage;

  constructor(
    dataDir: string,
    private readonly onListenerError: (error: unknown) => void,
    options: { fresh?: boolean } = {},
  ) {
    this.storage = new Storage(dataDir, options);
    for (const { collection, record } of this.storage.all()) this.collection(collection).load([record]);
  }

  collection(given: string): StoredCollection {
    const { name } = parseCollectionName(given);
    let collection = this.collections.get(name);
    if (!collection) {
      collection = new StoredCollection(name, this.storage, (changes) => {
        this.notify(name, changes);
      });
      this.collections.set(name, collection);
    }
    return collection;
  }

  collectionNames(): string[] {
    return [...this.collections.keys()].filter((name) => this.collection(name).size > 0).sort();
  }

  onChange(collectionName: string, listener: Listener): void {
    const { name } = parseCollectionName(collectionName);
    this.listeners.set(name, [...(this.listeners.get(name) ?? []), listener]);
  }

  /** Writes many records as they are, without history and without telling anybody: for demo data. */
  async seed(records: Record<string, EntityBase[]>): Promise<void> {
    const writes = Object.entries(records).flatMap(([given, list]) => {
      const collection = this.collection(given);
      collection.load(list);
      return list.map((record) => ({ collection: collection.name, id: record._id, record }));
    });
    await this.storage.write(writes);
  }

  close(): Promise<void> {
    return this.storage.close();
  }

  private notify(name: string, changes: Change[]): void {
    for (const listener of this.listeners.get(name) ?? []) {
      for (const change of changes) {
        try {
          listener(change);
        } catch (error) {
          this.onListenerError(error);
        }
      }
    }
  }
}
