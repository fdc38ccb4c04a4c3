/** Makes pictures smaller before they are uploaded, and keeps the camera's notes in them. */
import { exifOf, withExif } from './exif';
import { replaceFileExtension } from './file-types';
import { base64ToBlob, readFileAs } from './files';

const QUALITY = 0.7;

/** A picture as a JPEG of at most the given size, both as data addresses. */
export async function resizeImageDataUrl(dataUrl: string, maxWidth: number, maxHeight: number): Promise<string> {
  const image = new Image();
  image.src = dataUrl;
  await image.decode();
  const { naturalWidth, naturalHeight } = image;
  const scale = Math.min(maxWidth / naturalWidth, maxHeight / naturalHeight, 1);
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(Math.round(naturalWidth * scale), 1);
  canvas.height = Math.max(Math.round(naturalHeight * scale), 1);
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  // JPEG has no transparency: without a white ground, transparent parts would become black.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return withExifOf(dataUrl, canvas.toDataURL('image/jpeg', QUALITY));
}

/** The same for a file; without a limit, the file stays as it is. */
export async function resizeImageFile(file: File, maxWidth?: number, maxHeight?: number): Promise<File> {
  if (!maxWidth && !maxHeight) return file;
  const resized = await resizeImageDataUrl(await readFileAs(file), maxWidth || Infinity, maxHeight || Infinity);
  const name = replaceFileExtension(file.name, 'jpg');
  return new File([base64ToBlob(resized)], name, { type: 'image/jpeg', lastModified: file.lastModified });
}

/** Copies the camera's notes. The browser has turned the picture already. */
async function withExifOf(source: string, resized: string): Promise<string> {
  const exif = exifOf(await base64ToBlob(source).arrayBuffer());
  if (!exif) return resized;
  const jpeg = new Uint8Array(await base64ToBlob(resized).arrayBuffer());
  return readFileAs(new Blob([withExif(jpeg, exif)], { type: 'image/jpeg' }));
}
