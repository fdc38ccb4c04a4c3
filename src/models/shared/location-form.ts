/** Conditions for the fields about a store's queue. */
export const locationWaitlistConditions = {
  isQueueOn: 'activateWaitlist == 1 or activateBooking == 1 or activateCallAndCollect == 1 or activateBookingCallAndCollect == 1',
  isForVisits: 'activateWaitlist == 1 or activateBooking == 1',
  isBookingOn: 'activateBooking == 1 or activateBookingCallAndCollect == 1',
  isCallOn: 'activateCallAndCollect == 1 or activateBookingCallAndCollect == 1',
  isServingLimited: 'maxServingActive == 1',
};

interface Place {
  _geoloc?: [number, number];
  isPlacedByTown?: boolean;
  address?: string;
}

/**
 * Stores the position of an address that was chosen from the suggestions, also in the field itself, for its map. A typed
 * address has no position.
 */
export function copyLocationGeoloc(value: unknown, data: Place, field: Place): void {
  const place = value as Place | string | null;
  if (!place || typeof place === 'string' || !place._geoloc) return;
  data._geoloc = place._geoloc;
  data.isPlacedByTown = place.isPlacedByTown;
  field._geoloc = place._geoloc;
  data.address = place.address;
}

interface ChosenStore extends Place {
  _id?: string;
  title?: string;
  clientid?: string;
}

/** The name of the store before its address. Lists show only this text, and people know their stores by the names. */
export const storeAddress = ({ title, address }: ChosenStore): string | undefined =>
  title && address ? `${title} - ${address}` : address;

/** Gives a visit the address and position of the chosen store. */
export function visitLocation(value: unknown, data: Place & { locationRef?: string }): void {
  const store = (value ?? {}) as ChosenStore;
  Object.assign(data, { locationRef: store._id, _geoloc: store._geoloc, address: storeAddress(store) });
}

/** For records without a reference to the store: stores its name and address, and its number. */
export function setLocationAddress(value: unknown, data: { address?: string; locationId?: string }): void {
  const store = (value ?? {}) as ChosenStore;
  if (!store.address) return;
  data.address = storeAddress(store);
  data.locationId = store.clientid;
}
