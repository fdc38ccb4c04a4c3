/*
 * Turns loosely typed records into coloured map markers in their given order; a missing list gives
 * an empty one.
 */
import type { MapMarker } from './broker-options';

const COLORS = new Map(Object.entries({ place: 'app-color', file: 'info', error: 'danger', prediction: 'stable' }));

interface Located {
  _id: string;
  _geoloc?: number[];
  address?: string;
  title?: string;
  status?: string;
}

/** Markers of the records that have a position. */
export function markersOf(entities: readonly object[] | null | undefined): MapMarker[] {
  return ((entities ?? []) as Located[]).flatMap(({ _id, address, title, status = '', _geoloc }) => {
    // Longitude comes first in `_geoloc`. The types are tested because 0 is a valid coordinate.
    const [longitude, latitude] = _geoloc ?? [];
    if (typeof longitude !== 'number' || typeof latitude !== 'number') return [];
    // An unknown or missing status gives "dark".
    return { _id, address, latitude, longitude, title, color: COLORS.get(status) ?? 'dark' };
  });
}
