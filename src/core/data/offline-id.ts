/** Marks the id of a record that was created offline and is not yet sent. */
export const OFFLINE_PREFIX = 'offline_';

export const isOfflineId = (id: unknown): id is string => typeof id === 'string' && id.startsWith(OFFLINE_PREFIX);

export const isOfflineEntity = (entity: object | null | undefined): boolean =>
  isOfflineId((entity as { _id?: unknown } | null | undefined)?._id);
