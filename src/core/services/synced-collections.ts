/** The collections of which the device keeps a copy, so that people can work without a network. */
import { COLLECTION_RULES } from '@contract/collections';
import type { Filters } from '@models/filters';

export interface SyncedCollection {
  name: string;
  /** Which records are kept; all when absent. A list of values may contain the placeholder "currentLanguage". */
  filters?: Filters;
  /** The most records that are kept: 1000 when absent, and never more; 0 keeps none. */
  max?: number;
  /** The date field by which the newest records are kept, when there are more. */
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
