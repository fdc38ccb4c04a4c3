/** What the services of a store's contacts and notes share. */
import type { Filters, FormField } from '@models';

export const EVERY_STORE = 'all';

/** Filters for one store; null, which filters nothing, without an id. */
export const ofStore = (field: string, locationId?: string | null): Filters | null =>
  locationId ? [[{ field, operator: { _id: 'eq' }, value: locationId }]] : null;

/** In lists with several stores people can filter by store. */
export const storeFilterField = (hasSeveralStores?: boolean): FormField[] | null =>
  hasSeveralStores ? [{ name: 'location', filterable: true }] : null;
