/** Photos of a field over the whole screen, to look at or to draw on. */
import { hasElement } from '@design-system/element-registry';
import { openPhotoEditor, openSlidesMedia } from '@design-system/foundation/overlays/media-viewers';
import type { Photo } from './photo-answer';
import type { ZuxFormCapture } from './zux-form-capture';

const withEdits = ({ item, entry }: Photo, isStitch: boolean) => ({
  src: entry.stitch ?? item,
  annotations: entry.annotations ?? [],
  drawings: isStitch && entry.drawings === entry.stitch ? undefined : entry.drawings,
});

export async function showPhoto(field: ZuxFormCapture, index: number): Promise<void> {
  const { photos, multiple, type } = field;
  const photo = photos[index];
  if (!photo) return;
  if (type === 'photo' && !multiple && (await hasElement('zux-photo-editor'))) {
    await openPhotoEditor({ ...withEdits(photo, Boolean(field.algorithm?.stitch)), isReadonly: true });
    return;
  }
  const items = photos.map(({ item, entry }) => ({
    value: entry.stitch ?? item,
    drawings: entry.drawings,
    annotations: entry.annotations,
    type,
  }));
  await openSlidesMedia({ items, currentSlideIndex: index, isReadonly: true });
}

export async function annotatePhoto(field: ZuxFormCapture, photo: Photo): Promise<void> {
  const edits = await openPhotoEditor<Pick<Photo['entry'], 'drawings' | 'annotations'>>(
    withEdits(photo, Boolean(field.algorithm?.stitch)),
  );
  if (edits) await field.onAnnotated(photo.item, { drawings: edits.drawings, annotations: edits.annotations });
}
