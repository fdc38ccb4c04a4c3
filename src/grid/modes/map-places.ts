/** Finds the places of a list's records, for its map. */
import { FormFieldType } from '@helpers/field-types';
import { getAtPath } from '@helpers/objects';
import type { MapMarker, MapPosition } from '@media/maps/map-entry';
import type { FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';

const PLACES: unknown[] = [FormFieldType.address, FormFieldType.location];
export const isPlaceField = ({ type }: FormField): boolean => PLACES.includes(type);

/** The position of a store or, for other records, the one in an answer. */
function placeOf(item: GridItem, path: string): readonly number[] | undefined {
  const place = (item?._geoloc ?? (path && getAtPath(item, `${path}._geoloc`))) as readonly number[] | undefined;
  return place?.length === 2 && place.every(Number.isFinite) ? place : undefined;
}

/** A marker for each record with a place. `chosen` is the id of the selected record. */
export function markersOf(items: readonly GridItem[], path = '', chosen?: string): MapMarker[] {
  const isThere = items.some(({ _id }) => _id === chosen);
  return items.flatMap((item, index) => {
    const place = placeOf(item, path);
    if (!place) return [];
    const [longitude, latitude] = place;
    const { _id, title = '', address = '' } = item as Record<string, string>;
    const selected = isThere ? _id === chosen : index === 0;
    return [{ _id, title, address, longitude, latitude, selected }];
  });
}

/** In degrees; about ten metres. No map can show places that are closer together separately. */
const APART = 0.0001;

export function isOnePlace(markers: readonly MapMarker[]): boolean {
  const [first] = markers;
  return markers.every(
    ({ latitude, longitude }) => Math.abs(latitude - first.latitude) < APART && Math.abs(longitude - first.longitude) < APART,
  );
}

/** The middle and the zoom at which all markers are visible on a map with this width in pixels. */
export function viewOf(markers: readonly MapMarker[], width: number): Required<MapPosition> {
  const [longitudes, latitudes] = [markers.map(({ longitude }) => longitude), markers.map(({ latitude }) => latitude)];
  const [west, east] = [Math.min(...longitudes), Math.max(...longitudes)];
  const [south, north] = [Math.min(...latitudes), Math.max(...latitudes)];
  // North and south count more, since a degree of latitude is longer than one of longitude, and maps are wider than high.
  const span = Math.max(east - west, (north - south) * 2.5, 0.001);
  const zoom = Math.min(16, Math.log2((width * 360) / (512 * span)) - 0.5);
  return { longitude: (west + east) / 2, latitude: (south + north) / 2, zoom };
}
