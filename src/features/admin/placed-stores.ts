/** Stores from a sheet with their places, and the sheet that the import takes. */
import { Injectable, signal } from '@angular/core';
import type { Sheet } from '@core/services/spreadsheets';
import { STORE_COLUMNS } from '@forms/exchange/record-sheets';
import type { Location } from '@models/location.model';

export type PlacedStore = Partial<Location> & { _id: string; status?: string };

/** The stores of the last sheet that could be read, with later corrections. They stay as long as the console is open. */
@Injectable()
export class PlacedSheet {
  readonly stores = signal<PlacedStore[]>([]);
  /** The columns that the sheet had. */
  readonly columns = signal<readonly string[]>([]);
}

/** New stores have made-up ids, only for this list: the import would look for stores with these ids. */
const isMadeUp = (id: string): boolean => id.startsWith('mapping_');

/** Has the columns of the sheet that was read, and the places: the import empties what has an empty cell. */
export function sheetOf(stores: readonly PlacedStore[], read: readonly string[], title: string): Sheet {
  const data = stores.map(({ _id, _geoloc, type, ...store }) => ({
    ...store,
    _id: isMadeUp(_id) ? undefined : _id,
    type: type?.name,
    _geoloc: _geoloc && `[${_geoloc.join(', ')}]`,
  }));
  const columns = STORE_COLUMNS.filter((name) => name === '_geoloc' || read.includes(name));
  return { title, columns: columns.map((name) => ({ name })), data };
}

export const isPlaced = ({ _geoloc }: Partial<PlacedStore>): boolean => _geoloc?.length === 2;

/** Whether a column can be corrected: only those that the sheet has. */
export const isCorrectable = ({ name }: { name: string }, read: readonly string[]): boolean =>
  read.includes(name) && !['_id', 'group'].includes(name);
