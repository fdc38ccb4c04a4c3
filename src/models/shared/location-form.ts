/** When the fields of a store's queue are shown. */
export const locationWaitlistConditions = {
  isQueueOn: 'activateWaitlist == 1 or activateBooking == 1 or activateCallAndCollect == 1 or activateBookingCallAndCollect == 1',
  isForVisits: 'activateWaitlist == 1 or activateBooking == 1',
  isBookingOn: 'activateBooking == 1 or activateBookingCallAndCollect == 1',
  isCallOn: 'activateCallAndCollect == 1 or activateBookingCallAndCollect == 1',
  isServingLimited: 'maxServingActive == 1',
};

interface Place {
  _geoloc?: [number, number];
  address?: string;
}

/** A place chosen for the address brings its position, which the field keeps for its map; a typed text has none. */
export function copyLocationGeoloc(value: unknown, data: Place, field: Place): void {
  const place = value as Place | string | null;
  if (!place || typeof place === 'string' || !place._geoloc) return;
  data._geoloc = place._geoloc;
  field._geoloc = place._geoloc;
  data.address = place.address;
}

interface ChosenStore extends Place {
  _id?: string;
  title?: string;
  clientid?: string;
}

/** Lists show the address alone, and whoever looks after several stores knows them by their names. */
export const storeAddress = ({ title, address }: ChosenStore): string | undefined =>
  title && address ? `${title} - ${address}` : address;

/** A visit takes place where its store is. */
export function visitLocation(value: unknown, data: Place & { locationRef?: string }): void {
  const store = (value ?? {}) as ChosenStore;
  Object.assign(data, { locationRef: store._id, _geoloc: store._geoloc, address: storeAddress(store) });
}

/** Writes the store into a record that keeps no reference to it: its name with the address, and its number. */
export function setLocationAddress(value: unknown, data: { address?: string; locationId?: string }): void {
  const store = (value ?? {}) as ChosenStore;
  if (!store.address) return;
  data.address = storeAddress(store);
  data.locationId = store.clientid;
}
