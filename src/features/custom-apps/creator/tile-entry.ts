/*
 * Turns a tile into the row that the creator's list shows, with texts translated and the photo
 * reduced to an address.
 */
import type { Tile } from '@models/tile.model';
import type { Entry } from './entry-list.component';
import { isPlain } from '../tile-settings';

export const photoOf = ({ photo }: Partial<Tile>): string | undefined =>
  typeof photo === 'string' ? photo : (photo?._downloadURL ?? undefined);

/** How the list in the creator shows a tile. */
export function entryOf(tile: Tile, icons: ReadonlyMap<string, string | undefined>, translate: (key: string) => string): Entry {
  // A missing layout counts as layout12x12, so a plain tile always has a note. Tiles that are not
  // plain show their type there, and no photo.
  const { _id: id, type, title, layout = 'layout12x12', icon, flow, aclRolesRef } = tile;
  const kind = translate(type.toUpperCase());
  return {
    id,
    title: title ? translate(title) : kind,
    note: isPlain(tile) ? translate(layout.toUpperCase()) : kind,
    icon: icon || icons.get(type),
    photo: isPlain(tile) ? photoOf(tile) : undefined,
    isLocked: !!aclRolesRef?.length,
    hasFlow: !!flow,
  };
}
