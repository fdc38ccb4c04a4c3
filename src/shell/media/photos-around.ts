import type { EntityBase } from '@contract/wire';
import type { Photo } from '@models/photo.model';
import type { AppGridComponent } from '../lists/app-grid.component';

/**
 * The photos that the viewer shows for a chosen one: all photos of the list, or only this one if it is not among them. It may
 * have been chosen in the full list, which is open in a dialog.
 */
export function photosAround(photo: EntityBase | Photo, list?: AppGridComponent): { items: EntityBase[]; index: number } {
  const items = (list?.modal?.componentInstance?.grid?.() ?? list)?.getData() ?? [];
  const index = items.findIndex(({ _id }) => _id === photo._id);
  return index < 0 ? { items: [photo as EntityBase], index: 0 } : { items, index };
}
