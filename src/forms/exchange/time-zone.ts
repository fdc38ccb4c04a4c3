import { currentTimeZone } from '@design-system/foundation/helpers/dates';

/** Days of a sheet begin where its reader is. */
export const withTimeZone = (address: string): string =>
  `${address}${address.includes('?') ? '&' : '?'}time_zone=${encodeURIComponent(currentTimeZone())}`;
