/*
 * Picks the table of places by the tenant's edition: tolvarin gets marigoldPlaces, any other
 * edition quillPlaces.
 */
import type { DemoTenant } from '../../backend';
import { marigoldPlaces } from './marigold.places';
import type { PlaceTable } from './place-table';
import { quillPlaces } from './quill.places';

export function placesOf(edition: DemoTenant['edition']): PlaceTable {
  return edition === 'tolvarin' ? marigoldPlaces : quillPlaces;
}
