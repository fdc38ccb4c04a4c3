import type { EntityBase } from '@contract/wire';

/** The photos that the viewer shows for a chosen one: all photos of the list, or only this one if it is not among them. */
export function photosAround<Photo extends EntityBase>(photo: Photo, listed: Photo[]): { items: Photo[]; index: number } {
  const index = listed.findIndex(({ _id }) => _id === photo._id);
  return index < 0 ? { items: [photo], index: 0 } : { items: listed, index };
}
