/** What a device keeps a copy of, so that people can go on working without a network. */
import { COLLECTION_RULES } from '@contract/collections';
import type { Filters } from '@models/filters';

export interface SyncedCollection {
  name: string;
  /** Which records; a list may hold the placeholder "currentLanguage". All of them when absent. */
  filters?: Filters;
  /** At most 1000, which also holds when absent; 0 keeps none. */
  max?: number;
  /** The latest by this field, where not all are kept. */
  newestBy?: string;
  /** Fields with files, or addresses of files, to keep as well. */
  addToCache?: string[];
}

/** Missions, lessons and their answers are kept by their own features, since their copies hold unsent work. */
export const SYNCED_COLLECTIONS: readonly SyncedCollection[] = [...COLLECTION_RULES].flatMap(([name, { onDevice, newest }]) =>
  onDevice
    ? {
        name,
        ...(onDevice !== true && { addToCache: [...onDevice] }),
        ...(newest && { max: newest[0], newestBy: newest[1] }),
      }
    : [],
);
