/**
 * Writes files into one ZIP archive, as they are: photos are compressed already. The usual libraries take three times as
 * long, since they work out the checksums in JavaScript.
 */
import { type FileHandle, open, readFile, rm, stat } from 'node:fs/promises';
import { crc32 } from 'node:zlib';

export interface PackedFile {
  /** The path within the archive, with its folders. */
  name: string;
  path: string;
}

/** A number, and the bytes that it takes. */
type Field = [value: number, bytes: 2 | 4 | 8];

/** How many files are held in memory at a time. */
const AT_ONCE = 4;
const NAMES_IN_UTF_8 = 0x800;
/**
 * The owner may change a file, everybody may read it. Files of Unix have such rights; some programs read names in UTF-8 only from there.
 */
const [UNIX, RIGHTS] = [3 << 8, 0o100644 * 2 ** 16];
/** Greater numbers do not fit into their fields; they stand in a further field of eight bytes. */
const [MOST_2, MOST_4] = [0xffff, 0xffffffff];

/** Called just before a file is packed. Answers nothing for one that is left out. */
type FindFile = () => Promise<PackedFile | undefined>;

/** Packs the files. When one of them cannot be read, all fails, and no archive is left. */
export async function packFiles(files: readonly FindFile[], target: string): Promise<void> {
  const archive = await open(target, 'wx');
  try {
    await new Packer(archive).pack(files);
    await archive.close();
  } catch (error) {
    await archive.close();
    await rm(target);
    throw error;
  }
}

class Packer {
  private readonly entries: Buffer[] = [];
  private end = 0;

  constructor(private readonly archive: FileHandle) {}

  async pack(files: readonly FindFile[]): Promise<void> {
    const waiting = files.values();
    const addAll = async () => {
      for (const find of waiting) {
        const file = await find();
        if (file) await this.add(file);
      }
    };
    await Promise.all(Array.from({ length: AT_ONCE }, addAll));
    const directory = Buffer.concat(this.entries);
    await this.write(directory, endOf(this.entries.length, directory.length, this.end));
  }

  private async add({ name, path }: PackedFile): Promise<void> {
    const [content, { mtime }] = await Promise.all([readFile(path), stat(path)]);
    const title = Buffer.from(name);
    const sizes: Field[] = [[content.length, 4], [content.length, 4], [title.length, 2]]; // prettier-ignore
    const about = record([20, 2], [NAMES_IN_UTF_8, 2], [0, 2], ...timeOf(mtime), [crc32(content), 4], ...sizes);
    this.entries.push(entryOf(about, title, this.end));
    await this.write(record([0x04034b50, 4]), about, record([0, 2]), title, content);
  }

  /** Takes the place in the archive before anything is written there, so that several files can be written at the same time. */
  private async write(...parts: Buffer[]): Promise<void> {
    const [start, length] = [this.end, parts.reduce((sum, part) => sum + part.length, 0)];
    this.end += length;
    const { bytesWritten } = await this.archive.writev(parts, start);
    if (bytesWritten < length) throw new Error('There is no room for the archive');
  }
}

/** The entry of a file in the directory at the end of the archive. */
function entryOf(about: Buffer, title: Buffer, start: number): Buffer {
  const far = start < MOST_4 ? Buffer.alloc(0) : record([1, 2], [8, 2], [start, 8]);
  const place = record([far.length, 2], [0, 2], [0, 2], [0, 2], [RIGHTS, 4], [Math.min(start, MOST_4), 4]);
  return Buffer.concat([record([0x02014b50, 4], [UNIX + 45, 2]), about, place, title, far]);
}

function endOf(count: number, length: number, start: number): Buffer {
  const isFar = count >= MOST_2 || start >= MOST_4;
  const counts = (most: number, bytes: 2 | 8): Field[] => [[Math.min(count, most), bytes], [Math.min(count, most), bytes]]; // prettier-ignore
  const far = [
    record([0x06064b50, 4], [44, 8], [45, 2], [45, 2], [0, 8], ...counts(Infinity, 8), [length, 8], [start, 8]),
    record([0x07064b50, 4], [0, 4], [start + length, 8], [1, 4]),
  ];
  const near = record([0x06054b50, 4], [0, 4], ...counts(MOST_2, 2), [length, 4], [Math.min(start, MOST_4), 4], [0, 2]);
  return Buffer.concat([...(isFar ? far : []), near]);
}

/** Date and time in the format of ZIP: exact to two seconds, by the clock of this machine. */
const timeOf = (date: Date): Field[] => [
  [(date.getHours() << 11) | (date.getMinutes() << 5) | (date.getSeconds() >> 1), 2],
  [((date.getFullYear() - 1980) << 9) | ((date.getMonth() + 1) << 5) | date.getDate(), 2],
];

function record(...fields: Field[]): Buffer {
  const bytes = Buffer.alloc(fields.reduce((sum, [, length]) => sum + length, 0));
  let at = 0;
  for (const [value, length] of fields) {
    if (length === 8) bytes.writeBigUInt64LE(BigInt(value), at);
    else bytes.writeUIntLE(value, at, length);
    at += length;
  }
  return bytes;
}
