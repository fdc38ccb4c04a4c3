/*
 * Sends pictures, a film and a broken table through a real `FileStore` and checks that notes of a
 * place are blanked while other content survives. The files are built in memory, and `arrived`
 * reads back what the store has put on disk. Where lengths are compared, it is because blanking
 * overwrites bytes and must not move others.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import sharp from 'sharp';
import { FileStore } from './file-store';

const dataDir = mkdtempSync(join(tmpdir(), 'places-'));
afterAll(() => {
  rmSync(dataDir, { recursive: true });
});
const arrived = async (content: Buffer): Promise<Buffer> =>
  readFileSync((await new FileStore(dataDir).keep('garden', Readable.from([content]), 'IMG_1')).path);

const NOTES = {
  IFD0: { Make: 'Phone' },
  IFD2: { DateTimeOriginal: '2026:05:04 10:11:12' },
  IFD3: { GPSLatitudeRef: 'N', GPSLatitude: '48/1 51/1 2402/100', GPSLongitudeRef: 'E', GPSLongitude: '2/1 17/1 4002/100' },
};
const XMP = `<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
  <rdf:Description xmlns:exif="http://ns.adobe.com/exif/1.0/" exif:GPSLatitude="48,51.4N" exif:UserComment="Shelf"/></rdf:RDF></x:xmpmeta>`;

describe('where a file was taken is forgotten when it arrives', () => {
  it.each(['jpeg', 'png', 'webp', 'avif'] as const)('%s', async (format) => {
    const plain = sharp({ create: { width: 40, height: 20, channels: 3, background: '#f00' } });
    const sent = await plain.withExif(NOTES).withMetadata({ orientation: 6 }).toFormat(format).toBuffer();
    // These are the first two fractions of the latitude, 48/1 and 51/1, as little-endian numbers
    // of four bytes each. Finding them in the sent file proves that there was something to blank.
    const latitude = Buffer.from([48, 0, 0, 0, 1, 0, 0, 0, 51, 0, 0, 0, 1, 0, 0, 0]);
    const kept = await arrived(sent);
    expect([sent.includes(latitude), kept.includes(latitude), kept.length]).toEqual([true, false, sent.length]);
    const { exif, orientation } = await sharp(kept).metadata();
    const notes = exif?.toString('latin1') ?? '';
    expect([orientation, notes.includes('2026:05:04 10:11:12'), notes.includes('Phone')]).toEqual([
      (await sharp(sent).metadata()).orientation,
      true,
      true,
    ]);
    // `failOn` makes sharp reject a picture at a mere warning, so damage done by the blanking
    // would show even where the pixels still decode.
    const raw = (picture: Buffer) => sharp(picture, { failOn: 'warning' }).raw().toBuffer();
    expect((await raw(kept)).equals(await raw(sent))).toBe(true);
  });

  it('the words of a picture editor', async () => {
    const picture = sharp({ create: { width: 40, height: 20, channels: 3, background: '#f00' } });
    const kept = await arrived(await picture.withXmp(XMP).jpeg().toBuffer());
    // The value 48,51.4N has eight characters and gives way to eight blanks; its quotes and the
    // next attribute stay.
    expect([kept.includes('48,51'), kept.includes('exif:GPSLatitude="        " exif:UserComment="Shelf"')]).toEqual([
      false,
      true,
    ]);
  });

  it('a film, but no words within its pictures', async () => {
    const box = (type: string, content: Buffer): Buffer => {
      const head = Buffer.alloc(8);
      head.writeUInt32BE(8 + content.length);
      head.write(type, 4, 'latin1');
      return Buffer.concat([head, content]);
    };
    const place = Buffer.from('\0\x12\x15\xc7+48.8577+002.2950/', 'latin1');
    const film = Buffer.concat([
      box('ftyp', Buffer.from('isom\0\0\x02\0isommp41', 'latin1')),
      box('mdat', place),
      box('moov', box('udta', box('\xa9xyz', place))),
    ]);
    const kept = await arrived(film);
    const [first, last] = [kept.indexOf('+48.8577'), kept.lastIndexOf('+48.8577')];
    // The copy in `mdat` comes first and must survive; that the first and last index agree shows
    // that the copy in `moov` is gone.
    expect([first, last, kept.length]).toEqual([film.indexOf('+48.8577'), first, film.length]);
  });

  it('a table that leads behind the end of the file', async () => {
    const table = Buffer.alloc(40);
    table.write('II*\0\x08\0\0\0\x01\0\x25\x88\x04\0\x01\0\0\0\x1a\0\0\0\0\0\0\0\x01\0\x02\0\x05\0\x01\0', 'latin1');
    // The entry claims eight fractions of 8 bytes, so 64, which is short enough to be blanked, at
    // an offset close to 4 GB. Nothing can be read there, so nothing is written and the file
    // doesn't grow.
    table.writeUInt32LE(8, 32);
    table.writeUInt32LE(0xfffffff0, 36);
    const sent = Buffer.concat([Buffer.from([0xff, 0xd8, 0xff, 0xe1]), table]);
    expect(await arrived(sent)).toHaveLength(sent.length);
  });
});
