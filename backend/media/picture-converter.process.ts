/**
 * Makes JPEGs of pictures that most browsers can't draw, such as the photos of iPhones. It runs in a process of its own, since a photo
 * takes seconds and hundreds of megabytes.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { withExif } from '@helpers/exif';
import decoder from 'heic-decode';
import sharp, { type Metadata, type Sharp } from 'sharp';

export interface Conversion {
  source: string;
  target: string;
}

/**
 * As many as the longest panoramas of phones have. A small file may ask for far more than there is memory for. Scans are read line by line,
 * so that they may be larger.
 */
const MOST_PIXELS = 64_000_000;

// The decoder writes on its own what is wrong with a file, in lines that no log can read.
console.log = () => undefined;

process.on('message', (conversion: Conversion) => {
  convert(conversion).then(
    (isMade) => process.send!({ result: isMade }),
    (error: unknown) => process.send!({ error: String(error) }),
  );
});

/** Answers whether the picture could be read. What goes wrong with the disk is an error. */
async function convert({ source, target }: Conversion): Promise<boolean> {
  const jpeg = await jpegOf(source).catch((error: Error) => {
    if ('code' in error) throw error;
  });
  if (jpeg) await writeFile(target, jpeg);
  return jpeg !== undefined;
}

async function jpegOf(source: string): Promise<Uint8Array> {
  const known = await sharp(source).metadata();
  const { width, height, compression } = known;
  if (compression !== 'hevc') return toJpeg(sharp(source).autoOrient().keepExif());
  if (width * height > MOST_PIXELS) throw new Error(`${width} × ${height} pixels are too many`);
  return fromHeic(source, known);
}

const toJpeg = (picture: Sharp): Promise<Buffer> => picture.flatten({ background: '#fff' }).jpeg({ quality: 90 }).toBuffer();

/** sharp reads all of such a file but the picture itself. Of several pictures, as in a burst, the phone shows the primary one. */
async function fromHeic(source: string, { pagePrimary = 0, exif, icc }: Metadata): Promise<Uint8Array> {
  const pictures = await decoder.all({ buffer: await readFile(source) });
  const { data, width, height } = await pictures[pagePrimary]!.decode();
  const jpeg = await toJpeg(sharp(data, { raw: { width, height, channels: 4 } }));
  return withExif(jpeg, exif, icc);
}
