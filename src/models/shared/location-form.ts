/** When the fields of a store's queue are shown. */
export const locationWaitlistConditions = {
  isQueueOn: 'activateWaitlist == 1 or activateBooking == 1',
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

/** A visit takes place where its store is. */
export function visitLocation(value: unknown, data: Place & { locationRef?: string }): void {
  const { _id, _geoloc, address } = (value ?? {}) as ChosenStore;
  Object.assign(data, { locationRef: _id, _geoloc, address });
}

/** Writes the store into a record that keeps no reference to it: its name with the address, and its number. */
export function setLocationAddress(value: unknown, data: { address?: string; locationId?: string }): void {
  const { title, address, clientid } = (value ?? {}) as ChosenStore;
  if (!address) return;
  data.address = title ? `${title} - ${address}` : address;
  data.locationId = clientid;
}
