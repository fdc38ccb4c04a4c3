/** How many rows a page of a list has. */
import type { GridSettings } from './grid-inputs';

const PAGE_SIZE = 20;
const FRAMED_SIZE = 3;
const TILE = 120;
const MEDIA_TILES: Record<string, number | undefined> = { medium: 140, large: 290 };

export interface Area {
  width: number;
  height: number;
}

/**
 * The size of a page: as many tiles as fit into the window, otherwise as the page sets it. `current` stays unless the number
 * of tiles changes.
 */
export function pageSizeOf(list: GridSettings, area: Area, current = 0): number {
  const { collectionName, displayType, displaySize = '', isFramed, framedPageSize, pageSize } = list;
  if (isFramed) return framedPageSize || FRAMED_SIZE;
  const isPhotos = collectionName === 'photos';
  const isCells = displayType === 'card-cell' && (isPhotos || collectionName === 'files');
  const tile = isCells ? TILE : isPhotos && displayType === 'card-media' ? (MEDIA_TILES[displaySize] ?? TILE) : 0;
  const tiles = tile && Math.round(area.width / tile) * Math.round(area.height / tile);
  return tiles || current || pageSize || PAGE_SIZE;
}
