/** Pictures as the camera of a device hands them over: a JPEG of the asked quality, no larger than asked. */
export interface PictureSize {
  /** 1 to 100. */
  quality?: number;
  /** Longest side in pixels. */
  maxSize?: number;
}

/** Makes a JPEG of what a camera shows now, or of a picture. */
export async function toJpeg(source: HTMLVideoElement | ImageBitmap, size: PictureSize = {}): Promise<Blob> {
  const { quality = 90, maxSize = Infinity } = size;
  const [width, height] = 'videoWidth' in source ? [source.videoWidth, source.videoHeight] : [source.width, source.height];
  const scale = Math.min(maxSize / Math.max(width, height), 1);
  if (!width || !height) throw new Error('The camera gave no picture.');
  // A canvas element would convert the picture only when the page is idle.
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
  canvas.getContext('2d')?.drawImage(source, 0, 0, canvas.width, canvas.height);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: quality / 100 });
}

/**
 * Brings a photo from the library to the asked size. Other kinds of pictures stay as they are, as they may be transparent or
 * animated.
 */
export async function fitPhoto(file: File, size: PictureSize): Promise<File> {
  if (file.type !== 'image/jpeg' || (!size.quality && !size.maxSize)) return file;
  const picture = await createImageBitmap(file);
  const fits = Math.max(picture.width, picture.height) <= (size.maxSize ?? Infinity);
  const content = fits && (size.quality ?? 100) >= 100 ? file : await toJpeg(picture, size);
  picture.close();
  return new File([content], file.name, { type: file.type });
}
