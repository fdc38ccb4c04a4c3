/** The clocks of stores: opening hours, appointments and days go by the time zone of each store's position. */
import type { EntityBase } from '@contract/wire';
import { clockIn, momentIn } from '@helpers/time-zones';
import nameZone from '@photostructure/tz-lookup';
import { positionOf } from '../../query/places';

export interface StoreClock {
  /** Its time zone, such as "Europe/Paris". */
  zone?: string;
  /** What the clock in the store shows at that moment, as a date of this machine. */
  at(moment: Date): Date;
  /** The moment at which it shows that. */
  momentOf(shown: Date): Date;
  /** The moment at which the day of `now` begins there, or one that many days later. */
  midnight(now: Date, days?: number): Date;
}

/** Without a position, a store has the clock of this machine. */
export function clockOf(store: Partial<EntityBase> | undefined): StoreClock {
  const zone = zoneAt(store?.['_geoloc']);
  const at = (moment: Date): Date => (zone ? clockIn(zone, moment) : new Date(moment));
  const momentOf = (shown: Date): Date => (zone ? momentIn(zone, shown) : new Date(shown));
  const midnight = (now: Date, days = 0): Date => {
    const day = at(now);
    return momentOf(new Date(day.getFullYear(), day.getMonth(), day.getDate() + days));
  };
  return { zone, at, momentOf, midnight };
}

function zoneAt(place: unknown): string | undefined {
  const [longitude = NaN, latitude = NaN] = positionOf(place) ?? [];
  const isOnEarth = Math.abs(longitude) <= 180 && Math.abs(latitude) <= 90;
  return isOnEarth ? nameZone(latitude, longitude) : undefined;
}
