/*
 * Tests the reading of films through the processes that really do it, with their limits of memory,
 * time and length. One sound is built by hand, byte by byte, so that its table can be made as long
 * as the test wants. A recorded clip shows that a film can be completed within its limit of bytes,
 * and is given up beyond it.
 */
import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { TookTooLong } from '../work/own-processes';
import { completeFilm, measureFilm } from './films';

const CLIP = join(import.meta.dirname, 'clip.fixture.webm');

/**
 * Each value takes four bytes, the highest first. It must lie between 0 and 2 ** 32 - 1, otherwise
 * the write throws.
 */
const numbers = (...values: number[]): Buffer => {
  const bytes = Buffer.alloc(4 * values.length);
  for (const [at, value] of values.entries()) bytes.writeUInt32BE(value, 4 * at);
  return bytes;
};
/**
 * The length counts its own four bytes and the four of the name: three numbers make a box of 8 +
 * 12 = 20 bytes. So `name` must have exactly four ASCII characters.
 */
const box = (name: string, ...parts: Buffer[]): Buffer => {
  const length = parts.reduce((sum, part) => sum + part.length, 8);
  return Buffer.concat([numbers(length), Buffer.from(name), ...parts]);
};

/** A sound of which each moment has an entry of its own. */
function soundWithTable(moments: number): Buffer {
  const matrix = numbers(65536, 0, 0, 0, 65536, 0, 0, 0, 0x40000000);
  const format = box('ulaw', numbers(0, 1, 0, 0, 0x10010, 0, 8000 * 65536));
  // `ctts` takes 8 bytes for each moment, while the other tables stay short whatever `moments` is.
  const table = box(
    'stbl',
    box('stsd', numbers(0, 1), format),
    box('stts', numbers(0, 1, moments, 1)),
    box('ctts', numbers(0, moments), Buffer.alloc(8 * moments, numbers(1, 5))),
    box('stsc', numbers(0, 1, 1, moments, 1)),
    box('stsz', numbers(0, 1, moments)),
    box('stco', numbers(0, 1, 40)),
  );
  const heads = [box('mdhd', numbers(0, 0, 0, 8000, 8000, 0x55c40000)), box('hdlr', numbers(0, 0), Buffer.from('soun'), Buffer.alloc(13))]; // prettier-ignore
  const track = box('trak', box('tkhd', numbers(1, 0, 0, 1, 0, 1000, 0, 0, 0, 0), matrix, numbers(0, 0)), box('mdia', ...heads, box('minf', table))); // prettier-ignore
  const head = box('mvhd', numbers(0, 0, 0, 1000, 1000, 65536, 0x1000000, 0, 0), matrix, Buffer.alloc(24), numbers(2));
  return Buffer.concat([box('ftyp', Buffer.from('isom'), numbers(512), Buffer.from('isommp41')), box('moov', head, track), box('mdat', Buffer.alloc(100))]); // prettier-ignore
}

it('reads no film that would fill the memory, and the next one all the same', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'films-'));
  const [film, completed] = [join(folder, 'film'), join(folder, 'completed')];
  try {
    writeFileSync(film, soundWithTable(8000));
    // 8000 moments at 8000 a second last one second.
    expect((await measureFilm(film)).duration).toBeCloseTo(1, 2);
    // The table now has 32,000,000 bytes. That is less than the reader's limit for one part, so it
    // is the memory of the process that must stop it.
    writeFileSync(film, soundWithTable(4_000_000));
    await expect(measureFilm(film)).rejects.toThrow(TookTooLong);
    await expect(completeFilm(film, completed, 1e9)).rejects.toThrow(TookTooLong);
    const { size } = statSync(CLIP);
    // Some films become longer than anybody can say before.
    await expect(completeFilm(CLIP, completed, size / 2)).rejects.toThrow(TookTooLong);
    // Works although processes ended just before: a failed film must not block the next.
    expect(await completeFilm(CLIP, completed, 2 * size)).toBe('webm');
    expect((await measureFilm(completed)).width).toBeGreaterThan(0);
  } finally {
    rmSync(folder, { recursive: true });
  }
});
