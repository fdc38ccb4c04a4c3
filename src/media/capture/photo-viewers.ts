/** Opens the photos, videos and sounds of a field over the whole screen, to look at, listen to or draw on. */
import { getFileExtension } from '@helpers/file-types';
import { translateKey } from '@helpers/texts';
import { openPhotoEditor, openSlidesMedia } from '@design-system/foundation/overlays/media-viewers';
import { type Photo, editsOf } from './photo-answer';
import { pageAddress } from './thumbnails';
import type { ZuxFormCapture } from './zux-form-capture';

/**
 * Shows all photos of the field as slides, starting at the given index. The slides keep the order
 * of the photos, so one position serves for both lists. Where photos were joined, the joined
 * picture is shown in place of the photo.
 */
export async function showPhoto({ photos, type }: ZuxFormCapture, index: number): Promise<void> {
  const items = photos.map(({ item, entry }) => ({ value: pageAddress(entry.stitch ?? item), type, ...editsOf(entry) }));
  const download = async (_: Event, at: number): Promise<void> => {
    // The module for saving files is loaded when somebody downloads, not when the viewer opens.
    const { saveFileToDevice } = await import('@design-system/foundation/documents');
    // The extension comes from the photo's own item, even if a joined picture is saved, and falls
    // back to jpg if none is found. The number in the name counts from 1: position 0 with a png
    // gives a name ending in 1.png.
    const extension = getFileExtension(photos[at].item) || 'jpg';
    await saveFileToDevice(items[at].value, `${translateKey(type.toUpperCase())} ${at + 1}.${extension}`);
  };
  const secondaryActions = [{ icon: 'download', text: 'DOWNLOAD', handler: download }];
  await openSlidesMedia({ items, currentSlideIndex: index, isReadonly: true, secondaryActions });
}

/**
 * Waits for the editor and hands the result to the field under the photo's id. An index could
 * point to another photo by then, if the list changed while the editor was open.
 */
export async function annotatePhoto(field: ZuxFormCapture, { id, item, entry }: Photo): Promise<void> {
  // editsOf leaves out a drawing that equals the joined picture, which would otherwise be laid
  // over itself as a layer.
  const photo = { src: pageAddress(entry.stitch ?? item), ...editsOf(entry), isInForm: true };
  const edits = await openPhotoEditor<Pick<Photo['entry'], 'drawings' | 'annotations'>>(photo);
  // Without a result from the editor, the entry stays as it was.
  if (edits) await field.changeEntry(id, edits);
}
