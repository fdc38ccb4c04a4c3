import { currentTimeZone } from '@helpers/dates';

/** Adds the user's time zone to an address, in which the dates of a sheet are read. */
export const withTimeZone = (address: string): string =>
  `${address}${address.includes('?') ? '&' : '?'}time_zone=${encodeURIComponent(currentTimeZone())}`;
