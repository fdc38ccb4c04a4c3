/** What the services of a store's contacts and notes share. */
import type { Filters, FormField } from '@models';

export const EVERY_STORE = 'all';

/** Null, which is no filter at all, without an id. */
export const ofStore = (field: string, locationId?: string | null): Filters | null =>
  locationId ? [[{ field, operator: { _id: 'eq' }, value: locationId }]] : null;

/** Lists of several stores are narrowed to one. */
export const storeFilterField = (hasSeveralStores?: boolean): FormField[] | null =>
  hasSeveralStores ? [{ name: 'location', filterable: true }] : null;
