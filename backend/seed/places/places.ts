import type { DemoTenant } from '../../backend';
import { marigoldPlaces } from './marigold.places';
import { quillPlaces } from './quill.places';

/** Title, street, postcode and town, longitude, latitude. */
export type Place = readonly [title: string, street: string, town: string, longitude: number, latitude: number];
export type PlaceTable = Record<string, readonly Place[]>;

export function placesOf(edition: DemoTenant['edition']): PlaceTable {
  return edition === 'tolvarin' ? marigoldPlaces : quillPlaces;
}
