/** What kind of tile a tile of a custom app is, and what the list in it shows. */
import { asTitle } from '@helpers/texts';
import { ModelRegistry } from '@models';
import type { Tile } from '@models/tile.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { namesOfPage } from '@shell/menus/menu-pages';

/** An entry of the menu. `name` is the page that it opens. */
export interface TilePage {
  name: string;
}

/** Stored tiles also have settings for their lists that no form offers. */
type StoredTile = Tile & Record<string, unknown>;

/** Settings of the tile that its list takes over unchanged. */
// prettier-ignore
const LIST_FIELDS = [
  'filters', 'sorts', 'displayType', 'isFramed', 'showSearch', 'showFilters', 'showCreate', 'editable', 'forceSelect',
  'keepSelection', 'forceHeading', 'hideTotal', 'entityType', 'hideIfEmpty', 'showSeeAll', 'emptyState', 'formReadonlyTitle',
  'advancedFiltersFields', 'showReadOnlyForm', 'fields', 'mapTransformAsync', 'hideTags', 'aggregateOptions', 'progressCss',
];

/** The title that somebody has given to a tile. Without one, a tile has the text key of its kind. */
export const titleOf = ({ title, type }: Tile): string | undefined => (title === type.toUpperCase() ? title : asTitle(title));

/** About so many tiles fit on a screen. */
export const SEEN = 6;

export const isList = ({ type, forceAsTile }: Tile): boolean => ['grid', 'dataset'].includes(type) && !forceAsTile;

/** After a reload a page may be drawn before the datasets are known. */
export const isUnknown = ({ type, customModel }: Tile): boolean =>
  type === 'dataset' && !ModelRegistry.getModelByCollectionName(customModel?.name ?? '');

/** Whether the tile is only a button that opens something. */
export const isPlain = ({ type, useIFrame, forceAsTile, showFirstKpi }: Tile): boolean =>
  type === 'page' || (type === 'url' && !useIFrame) || (type === 'entity' && !showFirstKpi) || forceAsTile === true;

export const isOfDashboard = (tile: Tile): tile is Tile & { entityId: string } =>
  tile.type === 'entity' && tile.collectionName === 'dashboards' && Boolean(tile.entityId);

/** Whether a press on the tile can begin steps. */
export const takesPress = (tile: Tile): boolean => isPlain(tile) || tile.type === 'button' || tile.type === 'dataset';

/** Whether the page consists of one list, which then fills it. */
export const isWholePage = (tiles: readonly Tile[]): boolean => tiles.length === 1 && isList(tiles[0]) && !tiles[0].isFramed;

/** The entry in the user's own menu for the page that a tile opens. */
export const menuEntryOf = ({ page }: Tile, items: readonly TilePage[]): TilePage | undefined =>
  namesOfPage(page?.name ?? '').flatMap((wanted) => items.find(({ name }) => name === wanted) ?? [])[0];

export function listOf(tile: Tile, userId: string): GridSettings {
  const stored = tile as StoredTile;
  const isDataset = tile.type === 'dataset';
  return {
    // Pages show the first rows only: people look for the one that they have just saved.
    sorts: [{ colId: '_lmt', sort: 'desc' }],
    ...Object.fromEntries(LIST_FIELDS.flatMap((name) => (stored[name] === undefined ? [] : [[name, stored[name]]]))),
    collectionName: isDataset ? tile.customModel?.name : tile.collectionName,
    sortsAndFilters: tile.query as GridSettings['sortsAndFilters'],
    heading: titleOf(tile),
    ...(tile.isFramed && { forceHeading: true }),
    ...(tile.isHorizontal && { direction: 'horizontal' }),
    ...(tile.limitByCreator && { customFilter: { '_acl.creator': userId } }),
  };
}
