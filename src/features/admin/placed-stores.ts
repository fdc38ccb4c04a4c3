/** Stores of a sheet with their places, and the sheet that takes them in. */
import { Injectable, signal } from '@angular/core';
import type { Sheet } from '@core/services/spreadsheets';
import type { Location } from '@models/location.model';

export type PlacedStore = Partial<Location> & { _id: string; status?: string };

/** The last sheet that could be read, with what was corrected since: it stays as long as the console is open. */
@Injectable()
export class PlacedSheet {
  readonly stores = signal<PlacedStore[]>([]);
}

/** In the words that the import knows, and in the order in which sheets are placed. */
// prettier-ignore
const COLUMNS = [
  'title', 'address', 'type', '_geoloc', 'placesearch', 'contactname', 'contactemail', 'contactphone', 'info', 'tags',
  'notificationemail', 'clientid', '_id', 'vip', 'missiondescriptionsRef',
];

/** Rows that name no store which is there already have ids for the list alone: the import would look for these stores. */
const isMadeUp = (id: string): boolean => id.startsWith('mapping_');

export function sheetOf(stores: readonly PlacedStore[], title: string): Sheet {
  const data = stores.map(({ _id, _geoloc, type, ...store }) => ({
    ...store,
    _id: isMadeUp(_id) ? undefined : _id,
    type: type?.name,
    _geoloc: _geoloc && `[${_geoloc.join(', ')}]`,
  }));
  return { title, columns: COLUMNS.map((name) => ({ name })), data };
}

export const isPlaced = ({ _geoloc }: Partial<PlacedStore>): boolean => _geoloc?.length === 2;

/** What can be corrected: the import takes nothing else. */
export const isCorrectable = ({ name }: { name: string }): boolean => COLUMNS.includes(name) && name !== '_id';
