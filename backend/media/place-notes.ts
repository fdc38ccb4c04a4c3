/**
 * Cameras write into photos and films where somebody stood, and files open for whoever knows their address. Such notes are blanked when a
 * file arrives; all other bytes stay as they are, and so do the notes that say how to turn a photo, and when it was taken.
 */
import { type FileHandle, open } from 'node:fs/promises';
import { crc32 } from 'node:zlib';
import { rest } from '../work/turns';

const PICTURES = ['jpg', 'png', 'webp', 'heic', 'avif', 'tif'];
const FILMS = ['mp4', 'mov', 'm4a', '3gp'];

/** How a camera's notes begin, in either order of bytes, and what stands before a place in words: of a picture editor, and of a film. */
const STARTS = ['II*\0', 'MM\0*', 'GPSL', '\xa9xyz'].map((start) => Buffer.from(start, 'latin1'));
const IN_FILMS = /[+-]\d\d\.\d{3,9}[+-]\d{3}\.\d{3,9}/g;
const IN_WORDS = /^GPSL(?:atitude|ongitude)(?:=["']|>)([^"'<]{1,40})|^(?:\xa9xyz.{4})?([+-]\d\d\.\d+[+-]\d{3}\.\d+)/s;
const LONGEST_NOTE = 100;
const CHUNK = 1024 * 1024;
/** A file that holds more is made to take long. */
const [MOST_NOTES, MOST_BOXES, MOST_ENTRIES] = [200, 1000, 200];

const [PLACE, ENTRY] = [0x8825, 12];
/** Bytes of a value, by the number of its type. */
const SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8];

export async function forgetPlace(path: string, ending: string): Promise<void> {
  const isFilm = FILMS.includes(ending);
  if (!isFilm && !PICTURES.includes(ending)) return;
  const file = await open(path, 'r+');
  try {
    const { size } = await file.stat();
    const parts = isFilm ? await partsWithNotes(file, size) : [[0, size] as const];
    let left = MOST_NOTES;
    for (const [start, end] of parts) left = await blankIn(file, start, end, isFilm, left);
  } finally {
    await file.close();
  }
}

async function read(file: FileHandle, start: number, length: number): Promise<Buffer> {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, start);
  return buffer.subarray(0, bytesRead);
}

function* notesIn(part: Buffer, isFilm: boolean): Generator<number> {
  for (const start of STARTS) for (let at = part.indexOf(start); at >= 0; at = part.indexOf(start, at + 1)) yield at;
  if (isFilm) for (const { index } of part.toString('latin1').matchAll(IN_FILMS)) yield index;
}

async function blankIn(file: FileHandle, start: number, end: number, isFilm: boolean, most: number): Promise<number> {
  let left = most;
  for (let from = start; from < end && left > 0; from += CHUNK) {
    await rest();
    const part = await read(file, from, Math.min(CHUNK + LONGEST_NOTE, end - from));
    for (const at of notesIn(part, isFilm)) {
      if (left-- <= 0) break;
      const text = part.toString('latin1', at, at + LONGEST_NOTE);
      const [found = '', edited, filmed] = IN_WORDS.exec(text) ?? [];
      const { length } = edited ?? filmed ?? '';
      if (length) await file.write(Buffer.alloc(length, ' '), 0, length, from + at + found.length - length);
      else if (/^(?:II|MM)/.test(text)) await blankTable(file, from + at, text.startsWith('I'));
    }
  }
  return left;
}

/** Empties the table of the place, to which the first table of a camera's notes leads. */
async function blankTable(file: FileHandle, start: number, isLittle: boolean): Promise<void> {
  const number = (bytes: Buffer, at: number, length: 2 | 4): number =>
    bytes.length < at + length ? 0 : isLittle ? bytes.readUIntLE(at, length) : bytes.readUIntBE(at, length);
  const entriesAt = async (offset: number): Promise<Buffer[]> => {
    const count = number(await read(file, start + offset, 2), 0, 2);
    if (count > MOST_ENTRIES) return [];
    const table = await read(file, start + offset + 2, count * ENTRY);
    return Array.from({ length: Math.floor(table.length / ENTRY) }, (_, at) => table.subarray(at * ENTRY, (at + 1) * ENTRY));
  };
  const first = await entriesAt(number(await read(file, start + 4, 4), 0, 4));
  const leading = first.find((entry) => number(entry, 0, 2) === PLACE && number(entry, 4, 4) === 1);
  if (!leading) return;
  const offset = number(leading, 8, 4);
  const entries = await entriesAt(offset);
  const blank = async (at: number, length: number): Promise<void> => {
    // A wrong table leads behind the end of the file, which must not grow.
    const { length: there } = await read(file, start + at, length);
    if (there) await file.write(Buffer.alloc(there), 0, there, start + at);
  };
  for (const entry of entries) {
    const length = (SIZES[number(entry, 2, 2)] ?? 0) * number(entry, 4, 4);
    if (length > 4 && length <= LONGEST_NOTE) await blank(number(entry, 8, 4), length);
  }
  if (entries.length) await blank(offset, 2 + entries.length * ENTRY);
  await signPart(file, start);
}

/** A PNG says after each of its parts which bytes this has, and programs refuse a part that has others. */
async function signPart(file: FileHandle, start: number): Promise<void> {
  const head = start < 8 ? Buffer.alloc(0) : await read(file, start - 8, 8);
  if (head.toString('latin1', 4) !== 'eXIf') return;
  const length = head.readUInt32BE();
  const part = await read(file, start - 4, Math.min(length, CHUNK) + 4);
  const sum = Buffer.alloc(4);
  sum.writeUInt32BE(crc32(part));
  if (part.length === length + 4) await file.write(sum, 0, 4, start + length);
}

/** All of a film but its pictures and sounds. */
async function partsWithNotes(file: FileHandle, size: number): Promise<(readonly [start: number, end: number])[]> {
  const parts: (readonly [number, number])[] = [];
  for (let at = 0, count = 0; at < size && count < MOST_BOXES; count++) {
    const head = await read(file, at, 16);
    if (head.length < 8) break;
    const given = head.readUInt32BE();
    const length = given === 1 && head.length === 16 ? Number(head.readBigUInt64BE(8)) : given || size - at;
    const end = Math.min(at + Math.max(length, 8), size);
    if (head.toString('latin1', 4, 8) !== 'mdat') parts.push([at, end]);
    at = end;
  }
  return parts;
}
