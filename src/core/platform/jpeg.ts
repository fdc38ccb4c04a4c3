/** Pictures as the camera of a device hands them over: a JPEG of the asked quality, no larger than asked. */
export interface PictureSize {
  /** 1 to 100. */
  quality?: number;
  /** Longest side in pixels. */
  maxSize?: number;
}

/** What a camera shows now, or a picture. */
export async function toJpeg(source: HTMLVideoElement | ImageBitmap, size: PictureSize = {}): Promise<Blob> {
  const { quality = 90, maxSize = Infinity } = size;
  const [width, height] = 'videoWidth' in source ? [source.videoWidth, source.videoHeight] : [source.width, source.height];
  const scale = Math.min(maxSize / Math.max(width, height), 1);
  if (!width || !height) throw new Error('The camera gave no picture.');
  // A canvas of the page would wait with its work until the page has nothing else to do.
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
  canvas.getContext('2d')?.drawImage(source, 0, 0, canvas.width, canvas.height);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: quality / 100 });
}

/** A photo of the library at the asked size; other kinds of pictures may be transparent or move, so they stay. */
export async function fitPhoto(file: File, size: PictureSize): Promise<File> {
  if (file.type !== 'image/jpeg' || (!size.quality && !size.maxSize)) return file;
  const picture = await createImageBitmap(file);
  const fits = Math.max(picture.width, picture.height) <= (size.maxSize ?? Infinity);
  const content = fits && (size.quality ?? 100) >= 100 ? file : await toJpeg(picture, size);
  picture.close();
  return new File([content], file.name, { type: file.type });
}
