/** Whether the device keeps a copy of a collection. Offline, an empty answer of another one only means that it has none. */
import { SYNCED_COLLECTIONS } from '@core/services/synced-collections';
import { ModelRegistry } from '@models';

/** The features of missions and courses keep copies of their own. */
const KEPT = ['missions', 'plans', 'courses', 'lessons', 'lessondatas', ...SYNCED_COLLECTIONS.map(({ name }) => name)];

export const isKeptOnDevice = (collectionName: string): boolean =>
  KEPT.some((name) => name === collectionName || ModelRegistry.fixCollectionName(name) === collectionName);
