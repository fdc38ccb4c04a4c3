import type { EntityBase } from '@contract/wire';

/** What the viewer shows for a chosen photo: all photos of its list, or the photo alone where a longer list has brought it. */
export function photosAround<Photo extends EntityBase>(photo: Photo, listed: Photo[]): { items: Photo[]; index: number } {
  const index = listed.findIndex(({ _id }) => _id === photo._id);
  return index < 0 ? { items: [photo], index: 0 } : { items: listed, index };
}
