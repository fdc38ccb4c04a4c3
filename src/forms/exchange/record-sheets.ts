/** Reads spreadsheets with translations and with stores. The columns are those of the tenants' existing sheets. */
import type { SheetRow } from '@contract/sheet-rows';
import type { Location } from '@models/location.model';
import type { TranslationEntry } from '@models/form-definition/translations';
import { type Cell, isTrue, listOf } from './sheet-cells';

const LANGUAGES = [
  ...['en', 'us', 'fr', 'es', 'pl', 'nl', 'de', 'it', 'ru', 'zhs', 'zht', 'zhk', 'pt', 'kr', 'ja', 'ua', 'he', 'ar', 'cz', 'th'],
  ...['tr', 'bg', 'el', 'sl', 'sk', 'ro', 'hu', 'et', 'br', 'ca'],
];
const FLAGS = ['isPhotoAnnotation', 'isVisitType', 'isCalendarEventType'];

/** Rows without a language are skipped. */
export function convertTranslations(rows: readonly SheetRow[]): TranslationEntry[] {
  return rows
    .slice(1)
    .filter(([, language]) => language)
    .map(([_id, language, key = '', value, ...cells]) => {
      const [isReject, group, ...flags] = cells.slice(LANGUAGES.length);
      return {
        ...(_id && { _id }),
        language,
        key,
        value,
        isReject: isTrue(isReject),
        group: listOf(group),
        ...Object.fromEntries(LANGUAGES.map((name, at) => [name, cells[at]])),
        ...Object.fromEntries(FLAGS.map((name, at) => [name, isTrue(flags[at])])),
      };
    });
}

/** A store as its row describes it, before it has been looked up on the map. */
export interface StoreRow {
  store: Partial<Location> & { status?: string };
  typeName: Cell;
  /** What to look for on the map; undefined when the row contains the position. */
  search?: { address: string; search: string };
}

/** The columns, with the names that the import uses and in the order of older sheets. */
// prettier-ignore
export const STORE_COLUMNS = [
  'title', 'address', 'type', '_geoloc', 'placesearch', 'contactname', 'contactemail', 'contactphone', 'info', 'tags',
  'notificationemail', 'clientid', '_id', 'vip', 'missiondescriptionsRef', 'group',
];

/** Where a sheet has each of these columns. They are found by their names, or by their order if the header has other names. */
function placesIn(rows: readonly SheetRow[]): number[] {
  const heads = (rows[0] ?? []).map((head) => head?.trim().toLowerCase());
  const isNamed = ['title', 'address'].every((name) => heads.includes(name));
  return STORE_COLUMNS.map((name, at) => (isNamed ? heads.indexOf(name.toLowerCase()) : at));
}

/** Those of `STORE_COLUMNS` that a sheet has. */
export function storeColumnsIn(rows: readonly SheetRow[]): string[] {
  const places = placesIn(rows);
  return STORE_COLUMNS.filter((_, at) => rows.some((row) => places[at] in row));
}

/** Rows without a title or an address are skipped. */
export function readStoreRows(rows: readonly SheetRow[]): StoreRow[] {
  const places = placesIn(rows);
  return rows.slice(1).flatMap((row, at): StoreRow[] => {
    const cells = places.map((place) => row[place]);
    const [title, address, typeName, given, search, contactname, contactemail, contactphone, info, ...rest] = cells;
    const [tags, notificationemail, clientid, _id, vip, forms, group] = rest;
    if (!title || !address) return [];
    const place = placeOf(given);
    const store = {
      _id: _id ?? `mapping_${at}`,
      title,
      address,
      contactname,
      contactemail,
      contactphone,
      info,
      clientid,
      tags: listOf(tags),
      notificationemail: listOf(notificationemail),
      ...(group && { group: listOf(group) }),
      ...(vip && { vip: isTrue(vip) }),
      ...(forms && { missiondescriptionsRef: listOf(forms) }),
      ...(place && { _geoloc: place, status: 'file' }),
    };
    return [{ store, typeName, ...(!place && { search: { address, search: search ?? title } }) }];
  });
}

/** Longitude and latitude. If the cell contains no valid position, the store is looked up by its address. */
function placeOf(cell: Cell): [number, number] | undefined {
  const parts = (cell ?? '').replace(/[[\]\s]/g, '').split(',');
  const [longitude = NaN, latitude = NaN] = parts.map((part) => (part ? Number(part) : NaN));
  return parts.length === 2 && Math.abs(longitude) <= 180 && Math.abs(latitude) <= 90 ? [longitude, latitude] : undefined;
}
