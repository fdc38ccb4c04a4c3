/** Shows the list as a map. The search looks for places there, and not for records. */
import { nothing } from 'lit';
import { lateElement } from '@design-system/cards/late-element';
import { isAppOffline, sendHostRequest } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import type { MapPosition } from '@media/maps/map-entry';
import { renderEntity } from '../rows/row';
import type { GridItem } from '../state/grid-types';
import type { ZuxGridComponent } from '../zux-grid';
import { chosenField } from './field-choosers';
import type { Taker } from '@helpers/taker';

/**
 * A place as the search field hands it over and as `findTowns` returns it. One without `_geoloc`
 * can be listed, but choosing it doesn't move the map.
 */
export interface Address {
  _id: string;
  title?: string;
  address?: string;
  /** [longitude, latitude] */
  _geoloc?: readonly number[];
}

/**
 * Only the methods that are called here, so that this module needs no import of the element
 * itself.
 */
interface AddressField extends HTMLElement {
  updateValues(values: readonly unknown[], opens?: boolean, total?: number): Promise<void>;
  failLoading(): Promise<void>;
}

type GridMap = HTMLElement & {
  showPlace(position: MapPosition): Promise<void>;
  findTowns(search: string): Promise<Address[]>;
};

export const isMap = ({ displayType, isFramed }: ZuxGridComponent): boolean => displayType === 'card-map' && !isFramed;

/**
 * Looked up on each call and not kept. It is null as long as no map is rendered, so callers use
 * `?.`.
 */
const mapOf = (grid: ZuxGridComponent): GridMap | null => grid.renderRoot.querySelector('zux-grid-map');
/**
 * The class comes from `renderAddressSearch`. It is needed because the field chooser is a
 * `zux-form-autocomplete` too.
 */
export const addressFieldOf = (grid: ZuxGridComponent): AddressField | null =>
  grid.renderRoot.querySelector('zux-form-autocomplete.map-locations');

export function renderMap(grid: ZuxGridComponent) {
  const { shown: items, markersOnly, currentPosition, suffix = '' } = grid;
  const field = chosenField(grid, 'mapGeolocField');
  // `placePath` has the form that `markersOf` takes: the field 'site' with the suffix '.value'
  // gives 'site.value', below which `_geoloc` is looked up. When it is empty, only a record's own
  // `_geoloc` counts. Moving the map loads records only for locations that don't come from a local
  // list.
  const properties = {
    items,
    markersOnly,
    currentPosition,
    placePath: field ? `${field}${suffix}` : '',
    loadsByMoving: grid.entityType === 'locations' && !grid.isLocal,
    renderCard: (item: GridItem, index: number) => renderEntity(grid, item, index, 'card-map'),
  };
  const stopped = (act: Taker<[detail: unknown]>) => (event: CustomEvent) => {
    event.stopPropagation();
    act(event.detail);
  };
  const listeners = {
    opened: stopped((item: GridItem) => grid.onItemSelect(item)),
    currentPositionChanged: stopped((position: MapPosition) => moveTo(grid, position)),
    // Without a network no further records can be loaded.
    placeNeeded: stopped(() => !isAppOffline() && grid.paging.load()),
    collapsed: stopped((detail: unknown) => grid.emit('entityCollapsed', detail)),
  };
  return lateElement('zux-grid-map', properties, { listeners });
}

/**
 * Sets the position before telling the page, so a listener that reads it from the grid finds the
 * new one. The next `renderMap` passes the same position back to the map.
 */
function moveTo(grid: ZuxGridComponent, position: MapPosition): void {
  grid.currentPosition = position;
  grid.emit('currentPositionChanged', position);
}

/**
 * Does nothing when the grid shows no map.
 */
export async function flyToPosition(grid: ZuxGridComponent, position: MapPosition): Promise<void> {
  await mapOf(grid)?.showPlace(position);
}

export function renderAddressSearch(grid: ZuxGridComponent) {
  // Only an explicit `false` hides the search; an undefined `showSearch` leaves it visible.
  if (grid.showSearch === false || grid.forceHideSearch) return nothing;
  const properties = {
    className: 'search map-locations',
    size: 'medium',
    iconPrefix: 'map',
    entityType: 'googlemaps',
    isLocal: false,
    clearable: false,
    placeholder: translateKey('SEARCHPLACE'),
  };
  // Typing arrives as `fetchData` and a choice as `inputChanged`. Both events end here, and
  // neither handler waits for the work it starts.
  const listeners = {
    fetchData: (event: CustomEvent<{ search?: string | null }>) => {
      event.stopPropagation();
      void findAddresses(grid, event.detail.search ?? '');
    },
    inputChanged: (event: CustomEvent<Address | null>) => {
      event.stopPropagation();
      void showAddress(grid, event.detail);
    },
  };
  return lateElement('zux-form-autocomplete', properties, { listeners });
}

/** The last search of each list, as the answer to an earlier one may arrive later. */
const searches = new WeakMap<ZuxGridComponent, string>();

/** Without a network, the search finds only towns on the client's own map. */
async function findAddresses(grid: ZuxGridComponent, search: string): Promise<void> {
  // The empty list still answers the field when there is no map to ask.
  if (isAppOffline()) return void (await addressFieldOf(grid)?.updateValues((await mapOf(grid)?.findTowns(search)) ?? []));
  searches.set(grid, search);
  // If the user types "Ly" and then "Lyon", the map holds "Lyon" when the answer for "Ly" arrives,
  // and that answer is dropped. The same goes for its failure.
  const isWanted = (): boolean => searches.get(grid) === search;
  const field = { type: 'address', name: 'address' };
  // This request usually comes from a form, so it needs the shape of one.
  const form = {
    slides: [],
    currentData: {},
    answers: { valueOf: () => undefined },
    // Returns the same object whatever code is asked for. Found values go through the grid's
    // `updateFieldValues`, while a failure goes straight to the search field.
    getFieldByCode: () => ({
      updateValues: async (tmpValues: unknown[]) => isWanted() && grid.updateFieldValues({ ...field, tmpValues }),
      failLoading: async () => isWanted() && addressFieldOf(grid)?.failLoading(),
    }),
  };
  // The result is taken through the callbacks of `form`, so the returned promise is not used.
  void sendHostRequest({ type: 'field-fetch-data', params: { field, search, form } });
}

async function showAddress(grid: ZuxGridComponent, address: Address | null): Promise<void> {
  // A cleared field sends null, which leaves both numbers undefined and ends here without moving
  // the map.
  const [longitude, latitude] = address?._geoloc ?? [];
  if (typeof longitude !== 'number' || typeof latitude !== 'number') return;
  // Records are requested only once `showPlace` has settled. Offline, the map moves but nothing is
  // loaded.
  await flyToPosition(grid, { longitude, latitude });
  if (!isAppOffline()) grid.paging.load();
}
