/** Makes JPEGs of pictures that the browser can't draw: photos as iPhones keep them (HEIC), and scans (TIFF). */
import { withExif } from './exif';

export interface DecodedKind {
  kind: 'heic' | 'tiff';
  /** The address of the library for HEIC. */
  library: string;
}

interface Picture {
  pixels: ImageData;
  exif?: Uint8Array;
}
interface HeifImage {
  /** The library's own number for the picture. */
  handle: { $$: { ptr: number } };
  get_width(): number;
  get_height(): number;
  is_primary(): boolean;
  display(pixels: ImageData, done: (pixels: ImageData | null) => void): void;
}
interface Heif {
  HeifDecoder: new () => { decode(file: Uint8Array): HeifImage[] };
  HEAPU8: Uint8Array;
  _malloc(size: number): number;
  _heif_image_handle_get_list_of_metadata_block_IDs(handle: number, filter: number, ids: number, most: number): number;
  _heif_image_handle_get_metadata_size(handle: number, id: number): number;
  _heif_image_handle_get_metadata(problem: number, handle: number, id: number, target: number): void;
}

/** Larger pictures need more memory than a phone's browser has. */
const MOST_PIXELS = 64_000_000;
const QUALITY = 0.9;
/** Photos of iPhones have more colours than other pictures, and name them so. */
const WIDE = '\0D\0i\0s\0p\0l\0a\0y\0 \0P\x003';
const HEAD = 64 * 1024;

/** Answers nothing for a picture that can't be read. Fails when there is no room for it, or no library. */
export async function jpegOf(file: Blob, { kind, library }: DecodedKind): Promise<Blob | undefined> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const picture = await (kind === 'heic' ? readHeic(bytes, library) : readTiff(bytes));
  if (!picture) return undefined;
  const { pixels, exif } = picture;
  const canvas = new OffscreenCanvas(pixels.width, pixels.height);
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, pixels.width, pixels.height);
  const drawn = await createImageBitmap(pixels);
  context.drawImage(drawn, 0, 0);
  drawn.close();
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY });
  return new Blob([withExif(new Uint8Array(await jpeg.arrayBuffer()), exif)], { type: 'image/jpeg' });
}

function checkRoom(width: number, height: number): void {
  if (width * height > MOST_PIXELS) throw new Error(`${width} × ${height} pixels are too many`);
}

async function readHeic(bytes: Uint8Array, library: string): Promise<Picture | undefined> {
  const { default: start } = (await import(/* @vite-ignore */ library)) as { default(): Heif };
  const heif = start();
  // Of several pictures, as in a burst, the phone shows the primary one.
  const images = new heif.HeifDecoder().decode(bytes);
  const image = images.find((one) => one.is_primary()) ?? images[0];
  if (!image) return undefined;
  const [width, height] = [image.get_width(), image.get_height()];
  checkRoom(width, height);
  const isWide = new TextDecoder('latin1').decode(bytes.subarray(0, HEAD)).includes(WIDE);
  const empty = new ImageData(width, height, { colorSpace: isWide ? 'display-p3' : 'srgb' });
  const pixels = await new Promise<ImageData | null>((resolve) => image.display(empty, resolve));
  return pixels ? { pixels, exif: notesOf(heif, image) } : undefined;
}

function notesOf(heif: Heif, { handle }: HeifImage): Uint8Array | undefined {
  const picture = handle.$$.ptr;
  const [kind, ids, problem] = [heif._malloc(5), heif._malloc(4), heif._malloc(16)];
  heif.HEAPU8.set(new TextEncoder().encode('Exif\0'), kind);
  if (!heif._heif_image_handle_get_list_of_metadata_block_IDs(picture, kind, ids, 1)) return undefined;
  const id = new DataView(heif.HEAPU8.buffer).getUint32(ids, true);
  const size = heif._heif_image_handle_get_metadata_size(picture, id);
  const notes = heif._malloc(size);
  heif._heif_image_handle_get_metadata(problem, picture, id, notes);
  return heif.HEAPU8.slice(notes, notes + size);
}

/** The server converts turned scans, and files that the library doesn't know. */
async function readTiff({ buffer }: Uint8Array): Promise<Picture> {
  const { decode, decodeImage, toRGBA8 } = await import('utif2').catch(() => {
    throw new Error('The reader of scans does not load');
  });
  const [page] = decode(buffer as ArrayBuffer);
  const [[width = 0] = [], [height = 0] = [], [turned = 1] = []] = ['t256', 't257', 't274'].map((tag) => page?.[tag] as number[]);
  if (!page || !width || turned !== 1) throw new Error('This scan is not read here');
  checkRoom(width, height);
  decodeImage(buffer as ArrayBuffer, page);
  const pixels = new ImageData(width, height);
  pixels.data.set(toRGBA8(page));
  return { pixels };
}
